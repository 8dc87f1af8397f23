#pragma once
#include <string>
#include "engine/motion/skeleton.h"

// A figure on a screen that is loaded when it is made, or when code asks for it.
class PathSkeletalImage : public engine::SkeletonGraphic {
 public:
  engine::Setting<std::string> dataPath;  // "Prefabs/UI/UIStory/Talker"
  engine::Setting<std::string> matPath;   // a material, as templates write it; empty: drawn plainly
  engine::Setting<bool> immediate{true};
  void StartExecute();
  void OnCreated() override;
};
