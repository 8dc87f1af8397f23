/*
 * Finds the JSON text of a table and moves a reader to its rows, which DeSerialize then reads
 * before Check logs any parse error.
 */
#include "core/table_manager.h"

#include <filesystem>

#include "engine/data/text.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "engine/scene/asset.h"

using namespace engine;

bool TableManager::FindRows(JsonReader& in) {
  // A list is accepted where it stands. In an object, the loop below stops with the reader at the
  // value of "v".
  if (in.Next() != JsonKind::Object) return in.Next() == JsonKind::Array;
  in.BeginObject();
  std::string_view name;
  while (in.NextMember(name)) {
    if (name == "v") return true;
    in.Skip();
  }
  return false;
}
void TableManager::Check(const JsonReader& in, std::string_view table) {
  if (!in.Error().empty()) LogFault(Format("the table of {0}: {1}", table, in.Error()));
}

static std::string TestFolder() { return Platform::Get().dataFolder + "/TestConfig"; }

bool TableManager::CheckDebugConfigDirExists() { return std::filesystem::is_directory(TestFolder()); }
std::string TableManager::GetTextAsset(std::string_view row, std::string_view folder) {
  // Lower-casing comes first, because the search is for a lower-case "table".
  const std::string name = Replace(LowerAscii(row), "table", "");
#ifdef GAME_DEVTOOLS
  std::string tried;
  // A file in the test folder takes precedence over the asset, whatever `folder` says.
  if (ReadFile(TestFolder() + "/" + name + ".json", tried) == FileResult::Done) return tried;
#endif
  std::string text;
  return ReadAssetBytes("text", std::string(folder) + "/" + name, text) ? text : "";
}
