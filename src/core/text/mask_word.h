#pragma once
#include <string>
#include <string_view>
#include <vector>

// Finds listed words in a text, also inside other words and in any letter case. The list is the whole game's and only
// grows.
namespace MaskWord {

void SetWord(std::string_view word);
void SetWords(const std::vector<std::string>& words);
bool Check(std::string_view text);  // false: it holds a listed word
// Each of their characters becomes the mask; one beyond the basic plane becomes two.
std::string Format(std::string_view text, char mask = '*');

}  // namespace MaskWord
