#pragma once
#include <string>
#include <string_view>

namespace engine {

std::string Gzip(std::string_view data);
// Returns false if the data isn't gzip, is incomplete, or becomes longer than the limit.
bool Gunzip(std::string_view packed, size_t limit, std::string& out);

}  // namespace engine
