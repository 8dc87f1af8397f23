/*
 * Turns a value into a JSON tree, draws its visible rows, and writes the tree back through the
 * codec if a widget returned something different. Inspect for an object calls Inspect for each
 * field. From there InspectValue, EditDict and Traversal call each other down through the open
 * rows, and "something changed" travels back up as a bool. What must survive between frames, the
 * open rows and the searches, is stored by path. The tree itself is built anew in each call.
 */
#include "devtools/inspector/inspector.h"

#include <algorithm>
#include <numeric>

#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/object/loop.h"
#include "storage/record.h"

using engine::JsonKind;

namespace {

// Restores the level on every way out of a scope, including the early returns below.
struct Indent {
  GUITools& tools;
  explicit Indent(GUITools& t) : tools(t) { ++tools.indentLevel; }
  ~Indent() { --tools.indentLevel; }
};

// Returns a number as JSON writes it, because "007" would make the whole value invalid. Returns `otherwise` if the text
// isn't a number, for example because the field was cleared.
std::string AsNumber(const std::string& text, const std::string& otherwise) {
  int64_t whole = 0;
  uint64_t large = 0;
  double number = 0;
  engine::JsonWriter out;
  // Signed, then unsigned, then floating point: 9223372036854775808 no longer fits the first, and
  // a double would lose digits of long whole numbers.
  if (engine::ParseNumber(text, whole))
    out.Write(whole);
  else if (engine::ParseNumber(text, large))
    out.Write(large);
  else if (engine::ParseNumber(text, number))
    out.Write(number);
  else
    return otherwise;
  return std::string(out.Text());
}

// Sorts numbers, which are the keys of many tables, by value, and everything else alphabetically.
bool ComesBefore(const std::string& a, const std::string& b) {
  // Two numbers compare by value, so 9 comes before 10. A number comes before any other text,
  // which keeps the order consistent for mixed keys.
  int64_t first = 0, second = 0;
  const bool number = engine::ParseNumber(a, first), other = engine::ParseNumber(b, second);
  return number && other ? first < second : number != other ? number : a < b;
}

}  // namespace

std::string CutName(std::string_view key) {
  constexpr size_t kLong = 28, kKept = 12;
  std::string name(key);
  std::erase(name, '\n');
  // Counts bytes: 28 or more become 12 + 3 + 12 = 27.
  return name.size() < kLong ? name : name.substr(0, kKept) + "..." + name.substr(name.size() - kKept);
}

bool Inspector::Unfold(const std::string& name, const std::string& path) {
  // A path seen for the first time is inserted as false, so its row starts closed.
  bool& open = isFoldout[path];
  return open = tools_.Foldout(open, name);
}

bool Inspector::Inspect(const std::string& name, const std::string& path, void* value, const engine::Codec& codec) {
  // Set again for each value, because the options can themselves be edited through the inspector.
  tools_.labelWidth = options.labelWidth;
  engine::JsonWriter now;
  codec.write(value, now);
  engine::JsonReader in{std::string(now.Text())};
  JsonValue tree = JsonValue::Read(in);
  // Without an edit the running value isn't written at all.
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
  // A copy, so that sorting doesn't reorder the caller's fields.
  engine::Fields shown = fields;
  if (options.sortFields) engine::StableSort(shown, [](auto& a, auto& b) { return a.name < b.name; });
  bool changed = false;
  for (auto& field : shown) {
    std::string own(field.name);
    // With `||` instead of `|=`, the rows after a changed one would not be drawn in that frame.
    changed |= Inspect(own, path + "." + own, static_cast<char*>(object) + field.offset, *field.codec);
  }
  return changed;
}

bool Inspector::InspectValue(const std::string& name, const std::string& path, JsonValue& value) {
  if (value.HasChildren()) {
    // The number of elements is in the title but not in the path, so a row stays open when its
    // size changes.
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
  // Rejected input comes back as `before`, so the comparison below reports no change.
  if (value.text != before && value.kind == JsonKind::Number) value.text = AsNumber(value.text, before);
  return value.text != before;
}

// New elements get the default value of their type, because any type reads that from an empty text.
bool Inspector::Resize(JsonValue& list) {
  const std::string before = std::to_string(list.members.size()), typed = tools_.TextField("Size", before);
  if (typed == before) return false;
  int32_t size = 0;
  engine::ParseNumber(typed, size);
  // Shrinks from the end; negative sizes count as 0. `names` keeps its old length here.
  list.members.resize(size_t(std::max(size, 0)), {.kind = JsonKind::Text});
  return true;
}

const std::string& Inspector::Filter(const std::string& path, size_t count) {
  constexpr double kPause = 0.5, kLongest = 1;
  Search& search = searches_[path];
  // Small lists lose their search text too, since a filter without a visible field could not be
  // removed.
  if (int32_t(count) < options.showSearchAtSize) return search = {}, search.filter;
  Indent deeper(tools_);
  const double now = engine::Time().realNow;
  if (std::string typed = tools_.SearchField("Search: ", search.text); typed != search.text) {
    // Set only when text and filter start to differ, not at each key press.
    if (search.text == search.filter) search.differs = now;
    search.text = std::move(typed);
    search.changed = now;
  }
  // With a key press every 0.3 seconds there is no pause above 0.5, but after 1 second the filter
  // is updated anyway.
  if (now - search.changed > kPause || now - search.differs > kLongest) search.filter = search.text;
  return search.filter;
}

bool Inspector::EditDict(const std::string& path, JsonValue& value) {
  // After a resize `names` and `members` no longer match, so nothing more is drawn until the value
  // has been read again.
  if (value.kind == JsonKind::Array && Resize(value)) return true;
  std::vector<size_t> shown(value.members.size());
  // Sorting and filtering work on positions, so the order in the written JSON stays the same.
  std::iota(shown.begin(), shown.end(), size_t(0));
  const std::string& filter = Filter(path, shown.size());
  std::erase_if(shown, [&](size_t i) { return value.names[i].find(filter) == std::string::npos; });
  // Only dictionaries have numbers as names.
  const bool numbers = std::ranges::all_of(value.names, [](auto& name) {
    int64_t number = 0;
    return engine::ParseNumber(name, number);
  });
  if ((options.sortFields || numbers) && value.kind == JsonKind::Object)
    engine::StableSort(shown, [&](size_t a, size_t b) { return ComesBefore(value.names[a], value.names[b]); });
  return Traversal(path, value, shown, 0, shown.size());
}

// Shows long lists as groups, and these in larger groups if necessary, so that each has at most listBucketSize entries.
bool Inspector::Traversal(const std::string& path, JsonValue& value, const std::vector<size_t>& shown, size_t start,
                          size_t end) {
  // With 1 the loop below would never end, because `size` would not grow.
  const auto most = size_t(std::max(options.listBucketSize, 2));
  bool changed = false;
  if (end - start <= most) {
    for (size_t i = start; i < end; ++i) {
      const std::string& key = value.names[shown[i]];
      changed |= InspectValue(CutName(key), path + "." + key, value.members[shown[i]]);
    }
    return changed;
  }
  // For 1000 entries and a limit of 30, `size` becomes 900: one group of 900, shown as 30 groups
  // of 30, and one of 100, shown as 30, 30, 30 and 10.
  size_t size = most;
  while (size * most < end - start) size *= most;
  for (size_t from = start; from < end; from += size) {
    const size_t to = std::min(from + size, end);
    const std::string &first = value.names[shown[from]], &last = value.names[shown[to - 1]];
    if (!Unfold(CutName(first) + ", ...", engine::Format("{0}[{1}~{2}]", path, first, last))) continue;
    Indent deeper(tools_);
    // Passes on the list's own path, so an element stays open even if it moves to another group.
    changed |= Traversal(path, value, shown, from, to);
  }
  return changed;
}
