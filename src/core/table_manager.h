#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "core/manager.h"
#include "engine/data/fields.h"
#include "engine/data/type_name.h"

// Reads tables by the name of their row class: the rows of TableFestivalTheme come from "festivaltheme" in the tables'
// folder. Nothing is cached, so callers should keep the rows that they need again.
class TableManager : public Singleton<TableManager> {
 public:
  void InitLocation(std::string folder) { tableLocation_ = std::move(folder); }
  static bool CheckDebugConfigDirExists();  // a folder in which developers can try out changed tables

  static std::string GetTextAsset(std::string_view row, std::string_view folder);  // `row`: name of the row class

  template <class T>
  std::vector<T> GetTable() {
    return GetTable<T>(tableLocation_);
  }
  template <class T>  // empty if there is no such table
  std::vector<T> GetTable(std::string_view folder) {
    return DeSerialize<T>(GetTextAsset(engine::detail::TypeName<T>(), folder));
  }
  template <class T>  // nullopt if no row has the id
  std::optional<T> GetTableByID(int32_t id) {
    for (auto& row : GetTable<T>())
      if (row.GetID() == id) return row;
    return {};
  }
  // Accepts a list of rows, or an object whose member "v" is that list.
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
