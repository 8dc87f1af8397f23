#include "core/join_lobby.h"
#include "items/avatar_model.h"
#include "items/unseen.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {

// Shows the portraits and frames that the player has won in levels and mini-games.
class UIPortraitRewardView : public UIGetRewardNoLimitView {
 public:
  static constexpr Address<UIPortraitRewardView> kAddress{"UIPortrait/UIPortraitReward"};
  static ViewParam Sample() {
    auto param = std::make_shared<UIGetRewardParam>();
    param->itemDatas = {{1007, 1}, {1008, 1}, {1103, 1}};
    return param;
  }
};
GAME_VIEW(UIPortraitRewardView);

const bool shown = JoinLobby({.name = "Portraits", .pages = kEveryPage, .news = [](LobbyTurn turn) {
                                auto items = Unseen{AvatarModel::kUnseen}.Take();
                                if (items.empty()) return false;
                                ShowGranted<UIPortraitRewardView>(std::move(items), {}, std::move(turn));
                                return true;
                              }});

}  // namespace
