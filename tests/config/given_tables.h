#pragma once
#include <map>
#include <string>

#include "engine/scene/asset.h"

// Texts of tables by address, used instead of the game's content.
inline std::map<std::string, std::string, std::less<>> given_tables;
inline int tableReads = 0;

inline void GiveTables(std::map<std::string, std::string, std::less<>> tables) {
  given_tables = std::move(tables);
  tableReads = 0;
  engine::SetAssetReader([](std::string_view, std::string_view address, std::string& bytes) {
    auto at = std::find_if(given_tables.begin(), given_tables.end(), [&](auto& t) {
      return t.first.size() == address.size() &&
             std::equal(address.begin(), address.end(), t.first.begin(),
                        [](char a, char b) { return std::tolower(a) == std::tolower(b); });
    });
    if (at == given_tables.end()) return false;
    ++tableReads;
    bytes = at->second;
    return true;
  });
}
