#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/fields.h"

// The paths of an atlas in its two resolutions.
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
  // Finds an atlas by the last part of the name. Returns null if there is none.
  const AtlasPathNode* GetAtlasPath(std::string_view name) const;

  // For tools that create the table: adds all atlas files in a folder and below it, or a single one by its path inside
  // the export folder, without extension. The two resolutions of an atlas are in folders named "Hd" and "Sd", or in the
  // same folder, where the name of the smaller one ends with ".SD".
  void ParseAtlasPath(const std::string& folder);
  void AddAtlasPathNode(const std::string& name, const std::string& path);
  // Adds the atlas that the build made from a folder, such as "SpriteAtlas/Common01Atlas".
  void AddAtlasFolder(const std::string& folder);
};
