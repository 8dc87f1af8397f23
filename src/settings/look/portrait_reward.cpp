#include "core/lobby_checks.h"
#include "items/avatar_model.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {

// Which portraits and frames the last level has brought.
class UIPortraitRewardView : public UIGetRewardNoLimitView {
 public:
  static constexpr Address<UIPortraitRewardView> kAddress{"UIPortrait/UIPortraitReward"};
  static ViewParam Sample() {
    auto param = std::make_shared<UIGetRewardParam>();
    param->itemDatas = {{1007, 1}, {1008, 1}, {1103, 1}};
    param->autoAddReward = false;
    return param;
  }
};
GAME_VIEW(UIPortraitRewardView);

const bool shown = RegisterLobbyCheck("CheckAvatar", [](LobbyTurn turn) {
  auto& looks = *AvatarModel::Instance();
  std::vector<ItemData> items;
  for (int32_t id : looks.PendingRewards()) items.push_back({id, 1});
  if (items.empty()) return false;
  looks.ClearPendingRewards();
  ShowGranted<UIPortraitRewardView>(std::move(items), {}, std::move(turn));
  return true;
});

}  // namespace
