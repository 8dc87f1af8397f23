#pragma once
#include <map>
#include <string>

#include "engine/scene/asset.h"

// Texts of tables by address, used instead of the game's content.
inline std::map<std::string, std::string, std::less<>> givenTables;
inline int tableReads = 0;

inline void GiveTables(std::map<std::string, std::string, std::less<>> tables) {
  givenTables = std::move(tables);
  tableReads = 0;
  engine::SetAssetReader([](std::string_view, std::string_view address, std::string& bytes) {
    auto at = std::find_if(givenTables.begin(), givenTables.end(), [&](auto& t) {
      return t.first.size() == address.size() &&
             std::equal(address.begin(), address.end(), t.first.begin(),
                        [](char a, char b) { return std::tolower(a) == std::tolower(b); });
    });
    if (at == givenTables.end()) return false;
    ++tableReads;
    bytes = at->second;
    return true;
  });
}
