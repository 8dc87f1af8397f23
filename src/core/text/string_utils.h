#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Parse numbers in all usual notations, such as " 1,000", "42-" or "3.0". Return 0 if the text is not a number or
// doesn't fit the type.
namespace StringExtension {

uint8_t ToByte(std::string_view text);
int8_t ToSbyte(std::string_view text);
int16_t ToShort(std::string_view text);
uint16_t ToUShort(std::string_view text);
int32_t ToInt(std::string_view text);
uint32_t ToUInt(std::string_view text);
int64_t ToLong(std::string_view text);
uint64_t ToULong(std::string_view text);
double ToDouble(std::string_view text);  // also accepts "$1,200.50", and "(3)" for -3
inline double ToDecimal(std::string_view text) { return ToDouble(text); }

}  // namespace StringExtension

// Hints that are shown while something loads.
namespace GameTextUtils {
void PickupLocale();         // call this once the texts are loaded
std::string GetRandomTip();  // in the current language; empty before PickupLocale
}  // namespace GameTextUtils
