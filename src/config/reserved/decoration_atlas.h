#pragma once
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

// How the pictures of the home world are spread over atlases: by world, area and group.

struct DecorationAtlas {
  std::set<int32_t> IntZSet;  // z depths whose pictures are in this atlas
  std::set<std::string> SpriteSet, TileSet;
  std::map<std::string, std::string> SpriteDict, TileDict;
};

struct DecorationAtlasGroup {
  std::string GroupName;
  std::vector<DecorationAtlas> AtlasList;

  // Finds the first atlas for this depth. If there is none, returns false and sets the index to -1.
  bool TryFindAtlasIndex(int32_t z, int32_t& index) const;
};

struct DecorationAtlasArea {
  std::string AreaName;
  DecorationAtlasGroup SpriteRendererAtlasGroup, TileMapAtlasGroup;
  DecorationAtlasGroup InInitiaSpriteRendererAtlasGroup, InInitiaTileMapAtlasGroup;  // before anything is built

  int32_t CalculateAtlasCount() const;
};

struct DecorationAtlasWorld {
  DecorationAtlasArea Surface;
  std::map<int32_t, DecorationAtlasArea> AreaDict;

  // Counts the atlases of the surface and of all areas or, if isAll is false, only those of the areas that are true in
  // areaDict.
  int32_t CalculateAtlasCount(bool isAll, const std::map<int32_t, bool>& areaDict) const;
};

// One atlas of an area, as the home world looks it up.
struct DecorationAtlasConfig {
  int32_t AreaId = 0;
  bool IsHD = false;          // unused
  int32_t AtlasIndex = 0;     // unused
  int32_t AllAtlasIndex = 0;  // unused
  float MinZ = 0, MaxZ = 0;
  std::set<std::string> Sprites;
};
