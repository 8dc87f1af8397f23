/*
 * Reads JSON into a tree that can be edited and writes such a tree back, both by recursion. In
 * objects and arrays, `names` and `members` run in parallel; other kinds keep their content in
 * `text`.
 */
#include "devtools/inspector/json_value.h"

using engine::JsonKind;

JsonValue JsonValue::Read(engine::JsonReader& in) {
  JsonValue value{.kind = in.Next()};
  auto add = [&](std::string name) {
    value.names.push_back(std::move(name));
    value.members.push_back(Read(in));
  };
  bool flag = false;
  switch (value.kind) {
    case JsonKind::Object:
      in.BeginObject();
      for (std::string_view name; in.NextMember(name);) add(std::string(name));
      break;
    case JsonKind::Array:
      // The index is the number of elements read so far: "0", "1" and so on.
      in.BeginArray();
      while (in.NextItem()) add(std::to_string(value.members.size()));
      break;
    case JsonKind::Number:
      value.text = in.ReadNumberText();
      break;
    case JsonKind::Bool:
      in.Read(flag);
      value.text = flag ? "true" : "false";
      break;
    case JsonKind::Text:
      in.Read(value.text);
      break;
    default:
      // Moves the reader past the value, so that the next member can be read. Write puts null in
      // its place.
      in.Skip();
  }
  return value;
}

void JsonValue::Write(engine::JsonWriter& out) const {
  const bool object = kind == JsonKind::Object;
  switch (kind) {
    case JsonKind::Object:
    case JsonKind::Array:
      object ? out.BeginObject() : out.BeginArray();
      for (size_t i = 0; i < members.size(); ++i) {
        // Arrays are written without looking at `names`, so their members can be resized alone.
        if (object) out.Key(names[i]);
        members[i].Write(out);
      }
      object ? out.EndObject() : out.EndArray();
      break;
    case JsonKind::Number:
      out.WriteNumberText(text);
      break;
    case JsonKind::Bool:
      out.Write(text == "true");
      break;
    case JsonKind::Text:
      out.Write(text);
      break;
    default:
      out.WriteNull();
  }
}
