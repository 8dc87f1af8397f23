#pragma once
#include <string>
#include <string_view>

namespace engine {

// Reads a file that is installed with the app and so can be read before there are any bundles, such as
// "Settings/ConfigurationController" or "versionfile/Version". Returns false if there is no such file.
bool ReadBuiltIn(std::string_view address, std::string& bytes);

}  // namespace engine
