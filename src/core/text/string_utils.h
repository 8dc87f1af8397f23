#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Numbers written in any usual way, such as " 1,000", "42-" or "3.0"; 0 for what is none or doesn't fit.
namespace StringExtension {

uint8_t ToByte(std::string_view text);
int8_t ToSbyte(std::string_view text);
int16_t ToShort(std::string_view text);
uint16_t ToUShort(std::string_view text);
int32_t ToInt(std::string_view text);
uint32_t ToUInt(std::string_view text);
int64_t ToLong(std::string_view text);
uint64_t ToULong(std::string_view text);
double ToDouble(std::string_view text);  // "$1,200.50" and "(3)", which is -3, too
inline double ToDecimal(std::string_view text) { return ToDouble(text); }

}  // namespace StringExtension

// The hints that a player reads while something loads.
namespace GameTextUtils {
void PickupLocale();         // the texts have been read
std::string GetRandomTip();  // in the present language; empty before there are texts
}  // namespace GameTextUtils
