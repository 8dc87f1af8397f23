#include "config/reserved/decoration_atlas.h"

bool DecorationAtlasGroup::TryFindAtlasIndex(int32_t z, int32_t& index) const {
  for (size_t i = 0; i < AtlasList.size(); ++i)
    if (AtlasList[i].IntZSet.contains(z)) return index = int32_t(i), true;
  return index = -1, false;
}

int32_t DecorationAtlasArea::CalculateAtlasCount() const {
  return int32_t(SpriteRendererAtlasGroup.AtlasList.size() + TileMapAtlasGroup.AtlasList.size() +
                 InInitiaSpriteRendererAtlasGroup.AtlasList.size() + InInitiaTileMapAtlasGroup.AtlasList.size());
}

int32_t DecorationAtlasWorld::CalculateAtlasCount(bool isAll, const std::map<int32_t, bool>& areaDict) const {
  int32_t count = isAll ? Surface.CalculateAtlasCount() : 0;
  for (auto& [id, area] : AreaDict) {
    auto marked = areaDict.find(id);
    if (isAll || (marked != areaDict.end() && marked->second)) count += area.CalculateAtlasCount();
  }
  return count;
}
