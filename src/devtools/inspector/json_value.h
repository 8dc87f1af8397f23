#pragma once
#include <string>
#include <vector>
#include "engine/data/json.h"

// A value as its JSON tells it, to be looked at and changed.
struct JsonValue {
  engine::JsonKind kind = engine::JsonKind::Null;
  std::string text;                // of numbers as they were written; "true" and "false"
  std::vector<std::string> names;  // of an object's members, or the places in an array
  std::vector<JsonValue> members;

  static JsonValue Read(engine::JsonReader& in);
  void Write(engine::JsonWriter& out) const;
  bool HasChildren() const { return kind == engine::JsonKind::Object || kind == engine::JsonKind::Array; }
};
