#pragma once
#include <map>
#include <string>
#include <vector>
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/scene/node.h"

// Finds the bones of a rig by name, each bone being a node. If two have the same name, the first one counts.
class Skeleton {
 public:
  explicit Skeleton(const std::vector<engine::Ref<engine::Node>>& bones) {
    for (auto& bone : bones)
      if (bone && !bones_.emplace(bone->Name(), bone).second)
        engine::LogFault(
            engine::Format("Skeleton Add Bone, a bone has already been collected with same name : {0}", bone->Name()));
  }
  engine::Ref<engine::Node> GetBone(std::string_view name) const {
    auto known = bones_.find(name);
    return known == bones_.end() ? nullptr : known->second;
  }

 private:
  std::map<std::string, engine::Ref<engine::Node>, std::less<>> bones_;
};
