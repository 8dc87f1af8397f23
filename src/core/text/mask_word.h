#pragma once
#include <string>
#include <string_view>
#include <vector>

// Finds forbidden words in a text, ignoring case, also inside other words. The whole game shares one list, which can
// only grow.
namespace MaskWord {

void SetWord(std::string_view word);
void SetWords(const std::vector<std::string>& words);
bool Check(std::string_view text);  // false: contains a forbidden word
// Replaces each character of a forbidden word by the mask, or by two masks if it is outside the Basic Multilingual
// Plane.
std::string Format(std::string_view text, char mask = '*');

}  // namespace MaskWord
