#pragma once
#include <cstdint>
#include <string>

// Which settings of a module these are.
struct MetaData {
  int32_t VersionIOS = 0;
  int32_t VersionAndroid = 0;
  int32_t GroupId = 0;
  std::string ToString() const;
};
