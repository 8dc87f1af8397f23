#include "engine/data/fields.h"

#include <algorithm>

#include "engine/data/text.h"

namespace engine {

void detail::AddField(Fields& fields, const char* name, const void* object, const void* member, const Codec& codec) {
  fields.push_back({name, size_t(static_cast<const char*>(member) - static_cast<const char*>(object)), &codec});
}

const Field* FindField(const Fields& fields, std::string_view name, size_t& next) {
  if (next < fields.size() && fields[next].name == name) return &fields[next++];
  auto at = std::find_if(fields.begin(), fields.end(), [&](auto& f) { return f.name == name; });
  if (at == fields.end())
    at = std::find_if(fields.begin(), fields.end(), [&](auto& f) { return EqualNoCase(f.name, name); });
  if (at == fields.end()) return nullptr;
  next = size_t(at - fields.begin()) + 1;
  return &*at;
}

void ReadFields(void* object, const Fields& fields, JsonReader& in) {
  if (!in.BeginObject()) return;
  std::string_view name;
  size_t next = 0;
  while (in.NextMember(name)) {
    const Field* f = FindField(fields, name, next);
    if (!f)
      in.Skip();
    else if (!in.Null())
      f->codec->read(static_cast<char*>(object) + f->offset, in);
  }
}
void WriteFields(const void* object, const Fields& fields, JsonWriter& out) {
  out.BeginObject();
  for (auto& f : fields) {
    out.Key(f.name);
    f.codec->write(static_cast<const char*>(object) + f.offset, out);
  }
  out.EndObject();
}

}  // namespace engine
