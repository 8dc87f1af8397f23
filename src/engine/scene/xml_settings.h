#pragma once
#include <pugixml.hpp>
#include "engine/scene/setting.h"

namespace engine {

// Reads an attribute as a setting. If it is missing or damaged, the value stays as it is.
template <class T>
void ReadAttribute(pugi::xml_node xml, const char* name, T& value) {
  T read{};
  if (auto a = xml.attribute(name); a && ParseSetting(a.value(), read)) value = read;
}
inline float ReadNumber(pugi::xml_node xml, const char* name, float otherwise = 0) {
  ReadAttribute(xml, name, otherwise);
  return otherwise;
}

}  // namespace engine
