#include "devtools/inspector/inspector.h"

#include <algorithm>
#include <numeric>

#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "storage/record.h"

using engine::JsonKind;

namespace {

struct Indent {
  GUITools& tools;
  explicit Indent(GUITools& t) : tools(t) { ++tools.indentLevel; }
  ~Indent() { --tools.indentLevel; }
};

// A text that is no number leaves 0, as clearing the field does.
std::string AsNumber(const std::string& text) {
  double number = 0;
  return engine::ParseNumber(text, number) ? std::string(engine::Trim(text)) : "0";
}

}  // namespace

std::string CutName(std::string_view key) {
  constexpr size_t kLong = 28, kKept = 12;
  std::string name(key);
  std::erase(name, '\n');
  return name.size() < kLong ? name : name.substr(0, kKept) + "..." + name.substr(name.size() - kKept);
}

bool Inspector::Unfold(const std::string& name, const std::string& path) {
  bool& open = isFoldout[path];
  return open = tools_.Foldout(open, name);
}

bool Inspector::Inspect(const std::string& name, const std::string& path, void* value, const engine::Codec& codec) {
  tools_.labelWidth = options.labelWidth;
  engine::JsonWriter now;
  codec.write(value, now);
  engine::JsonReader in{std::string(now.Text())};
  JsonValue tree = JsonValue::Read(in);
  if (!InspectValue(name, path, tree)) return false;
  engine::JsonWriter changed;
  tree.Write(changed);
  engine::JsonReader back{std::string(changed.Text())};
  codec.read(value, back);
  storageChanges.Count(Save::Later);
  return true;
}
bool Inspector::Inspect(const std::string& name, const std::string& path, void* object, const engine::Fields& fields) {
  if (!Unfold(name, path)) return false;
  Indent deeper(tools_);
  bool changed = false;
  for (auto& field : fields) {
    std::string own(field.name);
    changed |= Inspect(own, path + "." + own, static_cast<char*>(object) + field.offset, *field.codec);
  }
  return changed;
}

bool Inspector::InspectValue(const std::string& name, const std::string& path, JsonValue& value) {
  if (value.HasChildren()) {
    if (!Unfold(engine::Format("{0} ({1})", name, value.members.size()), path)) return false;
    Indent deeper(tools_);
    return EditDict(path, value);
  }
  if (value.kind == JsonKind::Null) return tools_.LabelField(name, "null"), false;
  std::string before = value.text;
  if (value.kind == JsonKind::Bool)
    value.text = tools_.Toggle(name, before == "true") ? "true" : "false";
  else
    value.text = tools_.TextField(name, before);
  if (value.text == before) return false;
  if (value.kind == JsonKind::Number) value.text = AsNumber(value.text);
  return true;
}

bool Inspector::EditDict(const std::string& path, JsonValue& value) {
  std::vector<size_t> shown(value.members.size());
  std::iota(shown.begin(), shown.end(), size_t(0));
  if (int32_t(shown.size()) >= options.showSearchAtSize) {
    Indent deeper(tools_);
    std::string& search = searches_[path];
    search = tools_.TextField("Search: ", search);
    std::erase_if(shown, [&](size_t i) { return value.names[i].find(search) == std::string::npos; });
  }
  if (options.sortFields && value.kind == JsonKind::Object)
    engine::StableSort(shown, [&](size_t a, size_t b) { return value.names[a] < value.names[b]; });
  return Traversal(path, value, shown, 0, shown.size());
}

// Groups hold at most as many groups as one of them holds elements.
bool Inspector::Traversal(const std::string& path, JsonValue& value, const std::vector<size_t>& shown, size_t start,
                          size_t end) {
  const auto most = size_t(std::max(options.listBucketSize, 2));
  bool changed = false;
  if (end - start <= most) {
    for (size_t i = start; i < end; ++i) {
      const std::string& key = value.names[shown[i]];
      changed |= InspectValue(CutName(key), path + "." + key, value.members[shown[i]]);
    }
    return changed;
  }
  size_t size = most;
  while (size * most < end - start) size *= most;
  for (size_t from = start; from < end; from += size) {
    const size_t to = std::min(from + size, end);
    const std::string &first = value.names[shown[from]], &last = value.names[shown[to - 1]];
    if (!Unfold(CutName(first) + ", ...", engine::Format("{0}[{1}~{2}]", path, first, last))) continue;
    Indent deeper(tools_);
    changed |= Traversal(path, value, shown, from, to);
  }
  return changed;
}
