#pragma once
#include <string>
#include <vector>
#include "engine/data/json.h"

// A JSON value that can be viewed and changed.
struct JsonValue {
  engine::JsonKind kind = engine::JsonKind::Null;
  std::string text;                // numbers as they were written; "true" or "false"
  std::vector<std::string> names;  // of an object's members, or the indexes of an array
  std::vector<JsonValue> members;

  static JsonValue Read(engine::JsonReader& in);
  void Write(engine::JsonWriter& out) const;
  bool HasChildren() const { return kind == engine::JsonKind::Object || kind == engine::JsonKind::Array; }
};
