#include "engine/data/fields.h"
#include <strings.h>

namespace engine {

void detail::AddField(Fields& fields, const char* name, const void* object, const void* member, const Codec& codec) {
  fields.push_back({name, size_t(static_cast<const char*>(member) - static_cast<const char*>(object)), &codec});
}

static const Field* Find(const Fields& fields, std::string_view name, size_t& next) {
  for (size_t i = 0; i < fields.size(); ++i) {
    auto& f = fields[(next + i) % fields.size()];
    if (name == f.name) return next = (next + i + 1) % fields.size(), &f;
  }
  for (auto& f : fields)
    if (strncasecmp(name.data(), f.name, name.size()) == 0 && !f.name[name.size()]) return &f;
  return nullptr;
}
void ReadFields(void* object, const Fields& fields, JsonReader& in) {
  if (!in.BeginObject()) return;
  std::string_view name;
  size_t next = 0;
  while (in.NextMember(name)) {
    const Field* f = Find(fields, name, next);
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
