#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "core/manager.h"
#include "engine/data/fields.h"
#include "engine/data/type_name.h"

// Reads tables by the class of their rows: TableFestivalTheme is "festivaltheme" in the tables' folder. Nothing is
// kept: who needs the rows again keeps them.
class TableManager : public Singleton<TableManager> {
 public:
  void InitLocation(std::string folder) { tableLocation_ = std::move(folder); }
  static bool CheckDebugConfigDirExists();  // where those who work on tables try them out

  static std::string GetTextAsset(std::string_view row, std::string_view folder);  // by the name of the rows' class

  template <class T>
  std::vector<T> GetTable() {
    return GetTable<T>(tableLocation_);
  }
  template <class T>  // empty when there is no such table
  std::vector<T> GetTable(std::string_view folder) {
    return DeSerialize<T>(GetTextAsset(engine::detail::TypeName<T>(), folder));
  }
  template <class T>  // none when no row has the id
  std::optional<T> GetTableByID(int32_t id) {
    for (auto& row : GetTable<T>())
      if (row.GetID() == id) return row;
    return {};
  }
  // A list of rows, or an object whose member "v" is that list.
  template <class T>
  static std::vector<T> DeSerialize(std::string json) {
    std::vector<T> rows;
    if (json.empty()) return rows;
    engine::JsonReader in(std::move(json));
    if (FindRows(in)) rows = engine::ReadRows<T>(in);
    Check(in, engine::detail::TypeName<T>());
    return rows;
  }

 private:
  static bool FindRows(engine::JsonReader& in);
  static void Check(const engine::JsonReader& in, std::string_view table);
  std::string tableLocation_;
};
