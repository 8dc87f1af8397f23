/*
 * Stores named values of four floats for a shader and builds materials from text. Equal texts get
 * the same material from a table that lasts as long as the program, so a change through one holder
 * shows in all.
 */
#include "engine/draw/material.h"

#include <map>

#include "engine/data/text.h"

namespace engine {

void Material::Set(std::string_view name, float x, float y, float z, float w) {
  for (auto& v : values_)
    if (v.name == name) return void(v.value = {x, y, z, w});
  values_.push_back({std::string(name), {x, y, z, w}});
}
std::array<float, 4> Material::Get(std::string_view name) const {
  for (auto& v : values_)
    if (v.name == name) return v.value;
  return {};
}

bool ParseSetting(std::string_view text, std::shared_ptr<Material>& material) {
  static auto* shared = new std::map<std::string, std::shared_ptr<Material>, std::less<>>;
  material = nullptr;
  auto words = Split(text, ' ', false);
  if (words.empty()) return true;
  // The key is the whole text, so another order of values makes another material. A failed parse
  // leaves a null entry, and the text is parsed again next time.
  auto& known = (*shared)[std::string(text)];
  if (!known) {
    auto made = std::make_shared<Material>(std::string(words[0]));
    for (size_t i = 1; i < words.size(); ++i) {
      auto equals = words[i].find('=');
      float value = 0;
      if (equals == text.npos || !ParseNumber(words[i].substr(equals + 1), value)) return false;
      made->Set(words[i].substr(0, equals), value);
    }
    known = std::move(made);
  }
  material = known;
  return true;
}

}  // namespace engine
