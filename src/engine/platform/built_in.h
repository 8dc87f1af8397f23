#pragma once
#include <string>
#include <string_view>

namespace engine {

// A file that came with the app and is there before any bundle is: "Settings/ConfigurationController",
// "versionfile/Version". False: there is none.
bool ReadBuiltIn(std::string_view address, std::string& bytes);

}  // namespace engine
