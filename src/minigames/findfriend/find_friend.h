#pragma once
#include "config/hub/modules/find_friend.h"
#include "config/mini_game_config_managers.h"
#include "engine/ui/graphic.h"
#include "minigames/hub/mini_game_model.h"

namespace FindFriend {

using Model = PuzzleModel<StorageFindFriend, Config::FindFriendConfigManager, FindFriendConfig::Model>;
extern const MiniGame kGame;

// Marks an object that the player has to find. The picture contains it twice: in night colours, and in its own, which
// appear when it is found.
class FindFriendTarget : public engine::Component {
 public:
  void Show(bool colored);  // without a fade
  void FadeOnColor(float seconds);

 private:
  engine::Ref<engine::Image> Look(const char* name) const { return node()->Find<engine::Image>(name); }
};

// On the root of a level whose targets look different: the picture that shows what to look for.
class FindFriendLevel : public engine::Component {
 public:
  engine::Setting<std::shared_ptr<const engine::Sprite>> icon;
};

// A picture full of objects, some of which the player has to find.
class FindFriendGame {
 public:
  explicit FindFriendGame(engine::Node& level);

  // Handles a tap at a place of the world. The topmost object there counts, even if it isn't a target; if there is
  // none, a target close by does.
  FindFriendTargetResult FindTarget(engine::Vec3 at, engine::Ref<FindFriendTarget>& target);
  engine::Ref<FindFriendTarget> TargetAt(engine::Vec3 at) const;
  const std::vector<engine::Ref<FindFriendTarget>>& GetAllTargets() const { return targets_; }
  size_t GetCurrentFoundTargetCount() const { return found_.size(); }
  bool IsComplete() const { return found_.size() == targets_.size(); }

 private:
  engine::Ref<engine::Image> ThingAt(engine::Vec3 at) const;
  engine::Ref<engine::Node> level_;
  std::vector<engine::Ref<engine::Image>> things_;  // the topmost first
  std::vector<engine::Ref<FindFriendTarget>> targets_, found_;
};

}  // namespace FindFriend
