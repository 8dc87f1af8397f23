#include "assets/helpers/bad_word_filter.h"

#include <string>
#include <vector>

#include "assets/resources.h"
#include "core/text/mask_word.h"
#include "engine/data/text.h"

BadWordFilterManager::BadWordFilterManager() {
  auto table = LoadResource<engine::TextAsset>("Configs/CensorConfig/censor_global");
  if (!table) return;
  const std::string text = engine::Replace(table->Text(), "\r", "\n");
  std::vector<std::string> words;
  for (auto word : engine::Split(text, '\n', false)) words.emplace_back(word);
  MaskWord::SetWords(words);
}
bool BadWordFilterManager::CensorText(std::string_view text) const { return !MaskWord::Check(text); }
