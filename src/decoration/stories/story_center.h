#pragma once
#include <string>
#include <vector>
#include "engine/scene/component.h"
#include "engine/scene/node.h"

class DecorationStoryAction;

// Holds a story's characters: those on its children stand as deep as its area.
class DecorationStoryComponent : public engine::Component {
 public:
  engine::Setting<int32_t> AreaId{100};
  engine::Vec3 FindAreaBaseAnchor() const;  // 0, 0, 0 while there is no such area
  // Another map than the one that shows.
  void BindContentRoot(engine::Ref<engine::Node> content) { content_ = content; }

 private:
  engine::Ref<engine::Node> content_;
};

// What those below its node do for joy, each as "name#animation,seconds#animation,seconds".
struct NpcHappyData {
  std::string NpcName;
  std::vector<std::string> AnimationNameList;
  std::vector<float> DurationList;
};
class DecorationStoryCenter : public engine::Component {
 public:
  engine::Setting<std::string> NpcHappyDataList;  // separated by blanks
  std::vector<NpcHappyData> GetHappyDataList() const;
};

// What stories tell of steps that are no character's. Nothing follows from it yet.
struct DecorationStoryControlCenter {
  static void PlayBuildingAnimation(const DecorationStoryAction&) {}
  static void PlayBuildingPointAnimation(const DecorationStoryAction&) {}
  static void PlayEffect(const DecorationStoryAction&) {}
};
