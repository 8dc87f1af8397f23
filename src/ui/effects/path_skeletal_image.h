#pragma once
#include <string>
#include "engine/motion/skeleton.h"

// A skeletal figure on a screen. It is loaded when it is created or, without `immediate`, by StartExecute().
class PathSkeletalImage : public engine::SkeletonGraphic {
 public:
  engine::Setting<std::string> dataPath;  // "Prefabs/UI/UIStory/Talker"
  engine::Setting<std::string> matPath;   // a material, written as in templates; empty: the default one
  engine::Setting<bool> immediate{true};
  void StartExecute();
  void OnCreated() override;
};
