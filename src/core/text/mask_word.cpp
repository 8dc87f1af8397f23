#include "core/text/mask_word.h"

#include <unicode/uchar.h>

#include <unordered_map>

#include "engine/data/text.h"

namespace {

// Contains every word with the value true, and every other prefix of a word with the value false.
std::unordered_map<std::u32string, bool>& Words() {
  static std::unordered_map<std::u32string, bool> words;
  return words;
}
struct Character {
  size_t begin, end;  // byte positions in the text
  char32_t lower;
};
std::vector<Character> Characters(std::string_view text) {
  std::vector<Character> all;
  for (std::string_view rest = text; !rest.empty();) {
    size_t begin = text.size() - rest.size();
    char32_t c = engine::NextCharacter(rest);
    all.push_back({begin, text.size() - rest.size(), char32_t(u_tolower(UChar32(c)))});
  }
  return all;
}
// Returns the length in characters of the longest forbidden word that starts here, or 0.
size_t WordAt(const std::vector<Character>& text, size_t start) {
  std::u32string piece;
  size_t longest = 0;
  for (size_t i = start; i < text.size(); ++i) {
    auto known = Words().find(piece += text[i].lower);
    if (known == Words().end()) break;
    if (known->second) longest = i + 1 - start;
  }
  return longest;
}

}  // namespace

namespace MaskWord {

void SetWord(std::string_view word) {
  std::u32string piece;
  for (auto& c : Characters(word)) Words().emplace(piece += c.lower, false);
  if (!piece.empty()) Words()[piece] = true;
}
void SetWords(const std::vector<std::string>& words) {
  for (auto& word : words) SetWord(word);
}
bool Check(std::string_view text) {
  auto all = Characters(text);
  for (size_t i = 0; i < all.size(); ++i)
    if (WordAt(all, i)) return false;
  return true;
}
std::string Format(std::string_view text, char mask) {
  auto all = Characters(text);
  std::string masked;
  for (size_t i = 0; i < all.size();) {
    size_t count = WordAt(all, i), first = all[i].begin, last = all[i + (count ? count - 1 : 0)].end;
    if (count)
      masked.append(engine::Utf16Length(text.substr(first, last - first)), mask);
    else
      masked += text.substr(first, last - first);
    i += count ? count : 1;
  }
  return masked;
}

}  // namespace MaskWord
