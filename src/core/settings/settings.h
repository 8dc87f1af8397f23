#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/fields.h"

// The build's settings of one class, a plain struct whose members are the names in "Settings/<Class>", a JSON object
// among what came with the app. Read once; what it doesn't say keeps the class's own value.
template <class T>
T& SettingsOf(std::string_view name) {
  void ReadSettings(std::string_view name, void* settings, const engine::Fields& fields);
  static T settings;
  [[maybe_unused]] static const bool read = (ReadSettings(name, &settings, engine::FieldsOf<T>()), true);
  return settings;
}

struct SettingsFile {
  std::string name;
  void* settings;
  const engine::Fields* fields;
};
std::vector<SettingsFile> SettingsInUse();  // those read by now; for developers, who may change them
