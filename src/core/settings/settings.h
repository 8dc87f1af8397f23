#pragma once
#include <string_view>

#include "engine/data/fields.h"

// The build's settings of one class, a plain struct whose members are the names in "Settings/<Class>", a JSON object
// among what came with the app. Read once; what it doesn't say keeps the class's own value.
template <class T>
T& SettingsOf(std::string_view name) {
  void ReadSettings(std::string_view name, void* settings, const engine::Fields& fields);
  static T settings = [&] {
    T read;
    ReadSettings(name, &read, engine::FieldsOf<T>());
    return read;
  }();
  return settings;
}
