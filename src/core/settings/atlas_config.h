#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/fields.h"

// Where the two resolutions of an atlas lie.
struct AtlasPathNode {
  std::string AtlasName;
  std::string HdPath;
  std::string SdPath;
};
template <>
inline constexpr bool engine::kIsRecord<AtlasPathNode> = true;

struct AtlasConfigController {
  std::vector<AtlasPathNode> AtlasPathNodeList;

  static AtlasConfigController& Instance();
  // By the name's last part. None: no atlas is called so.
  const AtlasPathNode* GetAtlasPath(std::string_view name) const;

  // For tools that write the table: all atlas files of a folder and below, or one by its path from the export folder,
  // without its ending. Of the two resolutions one lies in a folder "Hd", the other in "Sd".
  void ParseAtlasPath(const std::string& folder);
  void AddAtlasPathNode(const std::string& name, const std::string& path);
};
