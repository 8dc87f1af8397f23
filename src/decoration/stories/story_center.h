#pragma once
#include <string>
#include <vector>
#include "engine/scene/component.h"
#include "engine/scene/node.h"

class DecorationStoryAction;

// The parent of a story's characters. Their depth on the map is based on its area.
class DecorationStoryComponent : public engine::Component {
 public:
  engine::Setting<int32_t> AreaId{100};
  engine::Vec3 FindAreaBaseAnchor() const;  // (0, 0, 0) if there is no such area
  // Uses another map than the visible one.
  void BindContentRoot(engine::Ref<engine::Node> content) { content_ = content; }

 private:
  engine::Ref<engine::Node> content_;
};

// How a character celebrates, written as "name#animation,seconds#animation,seconds". DecorationStoryCenter lists this
// for the characters below its node.
struct NpcHappyData {
  std::string NpcName;
  std::vector<std::string> AnimationNameList;
  std::vector<float> DurationList;
};
class DecorationStoryCenter : public engine::Component {
 public:
  engine::Setting<std::string> NpcHappyDataList;  // separated by spaces
  std::vector<NpcHappyData> GetHappyDataList() const;
};

// Called for steps of stories that no character does. They don't do anything yet.
struct DecorationStoryControlCenter {
  static void PlayBuildingAnimation(const DecorationStoryAction&) {}
  static void PlayBuildingPointAnimation(const DecorationStoryAction&) {}
  static void PlayEffect(const DecorationStoryAction&) {}
};
