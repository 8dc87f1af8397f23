#pragma once
#include <string>
#include <string_view>

namespace engine {

std::string Gzip(std::string_view data);
// False: not gzip, cut short, or more than the limit when unpacked.
bool Gunzip(std::string_view packed, size_t limit, std::string& out);

}  // namespace engine
