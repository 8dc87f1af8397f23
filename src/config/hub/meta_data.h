#pragma once
#include <cstdint>
#include <string>

// Identifies the settings of a module by their version and group.
struct MetaData {
  int32_t VersionIOS = 0;
  int32_t VersionAndroid = 0;
  int32_t GroupId = 0;
  std::string ToString() const;
};
