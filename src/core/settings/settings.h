#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/fields.h"

// Returns the build's settings of type T, a plain struct. They come from the JSON object "Settings/<name>" in the app's
// built-in files, whose keys are named like the members. Read once; missing keys keep the defaults of the struct.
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
std::vector<SettingsFile> SettingsInUse();  // all settings read so far, for developers, who can change them
