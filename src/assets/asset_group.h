#pragma once
#include <string>

// A bundle that a feature needs, such as "decoration/areas/1.ab", and its group in the manifest.
struct AssetGroup {
  std::string groupName;
  std::string resPath;
};
