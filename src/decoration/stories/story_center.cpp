#include "decoration/stories/story_center.h"

#include "decoration/map/deco_map.h"
#include "engine/data/text.h"

using namespace engine;

GAME_COMPONENT(DecorationStoryComponent);
GAME_COMPONENT(DecorationStoryCenter);

Vec3 DecorationStoryComponent::FindAreaBaseAnchor() const {
  auto map = DecoMap::Instance();
  auto content = content_ || !map ? content_ : Ref<Node>(map->node());
  auto anchor = content ? content->Find(Format("Areas/{0}/BaseAnchor", *AreaId)) : nullptr;
  return anchor ? anchor->WorldPosition() : Vec3();
}

std::vector<NpcHappyData> DecorationStoryCenter::GetHappyDataList() const {
  std::vector<NpcHappyData> all;
  for (auto text : Split(*NpcHappyDataList, ' ', false)) {
    auto parts = Split(text, '#', false);
    auto& data = all.emplace_back();
    if (!parts.empty()) data.NpcName = parts.front();
    for (size_t i = 1; i < parts.size(); ++i) {
      auto words = Split(parts[i], ',', false);
      float seconds = 0;
      if (words.size() < 2 || !ParseNumber(words[1], seconds)) continue;
      data.AnimationNameList.emplace_back(words[0]);
      data.DurationList.push_back(seconds);
    }
  }
  return all;
}
