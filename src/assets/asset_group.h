#pragma once
#include <string>

// A bundle that somebody needs, "decoration/areas/1.ab", and the group of the manifest that it belongs to.
struct AssetGroup {
  std::string groupName;
  std::string resPath;
};
