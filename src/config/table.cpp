/*
 * Reads a table's JSON text into rows and finds rows by an integer column. Read gets the text and
 * has a RowReader fill each row that add supplies. If the text as a whole can't be parsed,
 * WholeRows cuts out its complete objects, and these are read one by one. FindRow sorts an index
 * when a column is first searched and uses it from then on.
 */
#include "config/table.h"

#include <algorithm>
#include <cstring>

#include "core/table_manager.h"
#include "engine/object/log.h"
#include "engine/scene/asset.h"

using namespace engine;

namespace {
// Finds the objects in a damaged text that are still complete.
std::vector<std::string_view> WholeRows(std::string_view text) {
  std::vector<std::string_view> rows;
  int depth = 0;
  size_t start = 0;
  bool quoted = false;
  for (size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    if (quoted) {
      if (c == '\\')
        ++i;
      else if (c == '"' || c == '\n')  // no string spans two lines, so a missing quote costs only its own row
        quoted = false;
      if (c == '\n') depth = 0;
    } else if (c == '"') {
      quoted = true;
    } else if (c == '{' && depth++ == 0) {
      start = i;
    } else if (c == '}' && depth > 0 && --depth == 0) {
      rows.push_back(text.substr(start, i + 1 - start));
    }
  }
  return rows;
}

struct RowReader {
  const std::string& address;
  const Fields& fields;
  size_t row = 0;

  void Complain(std::string_view column, std::string_view fault) {
    std::string text = "table " + address + ", row " + std::to_string(row);
    if (!column.empty()) text.append(", column ").append(column);
    LogFault(text.append(": ").append(fault));
  }
  void Read(void* into, JsonReader& in) {
    std::string_view name;
    size_t next = 0;
    if (in.BeginObject())
      while (in.NextMember(name)) {
        const Field* field = FindField(fields, name, next);
        if (!field)
          in.Skip();
        else if (!in.Null())
          field->codec->read(static_cast<char*>(into) + field->offset, in);
        // Taken after each member, so that the message can name the column.
        if (!in.Error().empty()) Complain(name, in.TakeError());
      }
    if (!in.Error().empty()) Complain("", in.TakeError());
  }
};
}  // namespace

bool TableBase::Read(const Fields& fields, void* rows, AddRow add) {
  std::string text;
  if (address_.starts_with("Configs/Decoration/"))  // in developers' builds, their own version comes first
    text = TableManager::GetTextAsset(address_.substr(address_.rfind('/') + 1), "Configs/Decoration");
  else if (!ReadAssetBytes("text", address_, text) && !fallbackAddress_.empty())
    ReadAssetBytes("text", fallbackAddress_, text);
  // An empty text counts as missing, and repeated attempts log this only once.
  if (text.empty()) {
    if (!missingLogged_) LogFault("Load " + address_ + " error!");
    missingLogged_ = true;
    return false;
  }
  RowReader reader{address_, fields};
  JsonReader in(text);
  if (in.Error().empty()) {
    std::string_view member;
    if (in.Next() == JsonKind::Object && in.BeginObject())  // some tools wrap the list: {"v": [...]}
      while (in.NextMember(member) && member != "v") in.Skip();
    if (!in.BeginArray()) LogFault("table " + address_ + ": not a list of rows");
    while (in.NextItem()) {
      // Numbers start at 1 and include items that are not rows.
      ++reader.row;
      if (in.Next() == JsonKind::Object) {
        reader.Read(add(rows), in);
      } else {
        reader.Complain("", "not a row");
        in.Skip();
      }
    }
    return true;
  }
  LogFault("table " + address_ + ": " + in.TakeError() + "; only its complete rows are used");
  // Each piece has its own reader, so a bad one costs only itself and adds no row. Row numbers
  // count the pieces found here, not positions in the whole list.
  for (std::string_view piece : WholeRows(text)) {
    ++reader.row;
    JsonReader one{std::string(piece)};
    if (one.Error().empty())
      reader.Read(add(rows), one);
    else
      reader.Complain("", one.TakeError());
  }
  return true;
}

// The column is the byte offset of an int32_t within the row. An index isn't refreshed here, so it
// holds only while the rows stay unchanged.
const void* TableBase::FindRow(const Rows& rows, ptrdiff_t column, int32_t key) {
  auto index = std::find_if(indexes_.begin(), indexes_.end(), [&](auto& i) { return i.column == column; });
  if (index == indexes_.end()) {
    index = indexes_.insert(index, {column, {}});
    for (size_t i = 0; i < rows.count; ++i) {
      int32_t value;
      std::memcpy(&value, rows.first + i * rows.size + column, sizeof value);
      index->places.emplace_back(value, uint32_t(i));
    }
    std::sort(index->places.begin(), index->places.end());
  }
  // Pairs are sorted by value, then by place, so the first of several equal rows wins. Values 7,
  // 3, 7 become (3,1), (7,0), (7,2): key 7 gives row 0, while key 5 also lands on (7,0) but
  // doesn't match, so the result is null.
  auto at = std::lower_bound(index->places.begin(), index->places.end(), std::pair(key, uint32_t(0)));
  return at != index->places.end() && at->first == key ? rows.first + at->second * rows.size : nullptr;
}
