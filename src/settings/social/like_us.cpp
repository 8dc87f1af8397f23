#include "config/game_config_manager.h"
#include "config/rewards.h"
#include "core/device/native_bridge.h"
#include "core/event_dispatcher.h"
#include "core/events/told.h"
#include "core/join_lobby.h"
#include "core/services/away_service.h"
#include "core/settings/configuration_controller.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "items/rewards.h"
#include "progress/clock.h"
#include "progress/match_model.h"
#include "progress/new_player.h"
#include "settings/social/fb_model.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/notices/waiting_view.h"
#include "ui/popup.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr float kAtThePage = 2;  // seconds

StorageLikeUs& Record() { return GetStorage<StorageGlobal>().likeUs; }
const Game::Global& Rules() { return GameConfigManager::Instance()->GlobalConfig(); }
std::vector<ItemData> Gift() {
  auto row = GameConfigManager::Instance()->GetGlobalReward("FBLikeUs");
  return row ? Rewards(row->RewardID, row->RewardCnt) : std::vector<ItemData>();
}

// Asks the player to like the game's page, and shows the reward for it.
class FBLikeUsController : public UIPopup {
 public:
  static constexpr Address<FBLikeUsController> kAddress{"UILikeUs/FBLikeUs"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    for (auto& item : Gift())
      if (item.id == kCoinItem) coinText_->SetText("x" + std::to_string(item.cnt));
    BiUtil::SendGameEvent(BiUtil::GameEventFbLike);
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &FBLikeUsController::OnLaterClick}; }

 private:
  void OnLaterClick() {
    FBModel::Instance().Later();
    DoViewClose();
  }
  void OnLikeUsClick() { Like().Detach(); }
  // The player is on the page in the meantime. If this window is closed before they return, the lobby grants the gift.
  Task<> Like() {
    Guard waits = WaittingView::Hold(kAtThePage);
    FBModel::Instance().LikeUs();
    EventDispatcher::Instance().DispatchEvent(EventName::ClickFBLikeUs);
    co_await Seconds{kAtThePage};
    FBModel::Instance().TryAutoOpenFBLikeReward(std::move(turn_));
    DoViewClose();
  }
  Bound<Button> close_{this, "Root/CloseButton", &FBLikeUsController::OnLaterClick};
  Bound<Button> later_{this, "Root/ButtonGroup/LaterButton", &FBLikeUsController::OnLaterClick};
  Bound<Button> like_{this, "Root/ButtonGroup/LikeUsButton", &FBLikeUsController::OnLikeUsClick};
  Bound<Label> coinText_{this, "NumberText"};
};
GAME_VIEW(FBLikeUsController);

const bool asked =
    JoinLobby({.name = "LikeUs",
               .prize = [](LobbyTurn turn) { return FBModel::Instance().TryAutoOpenFBLikeReward(std::move(turn)); },
               .invites = [](LobbyTurn turn) { return FBModel::Instance().TryAutoOpenFBLike(std::move(turn)); }});

}  // namespace

bool FBModel::IsLikeUsUnLock() const { return TMatchModel::GetMainLevel() >= Rules().FBLikeUsUnlock; }
bool FBModel::CanShowFBLikeButton() const { return IsLikeUsUnLock() && !Record().isLiked; }
bool FBModel::TryAutoOpenFBLike(LobbyTurn turn) {
  return CanShowFBLikeButton() && IsNewPlayer() && HasCooledDown(Record().dt, Rules().FBLikeUsPopCd) &&
         OpenInTurn<FBLikeUsController>(std::move(turn)) && NoteNow(Record().dt);
}
void FBModel::LikeUs() {
  Record().isLiked = true;
  Away::Get().SetUrlOpening();
  TavikNativeBridge::OpenFacebookAndroid(
      ConfigurationController::Instance().AddressOf(Rules().FacebookLikeUsURLAndroid), Rules().FacebookPageId);
}
void FBModel::Later() { Record().isClickedLater = true; }
bool FBModel::TryAutoOpenFBLikeReward(LobbyTurn turn) {
  if (!IsLikeUsUnLock() || !Record().isLiked || Record().isPopedReward) return false;
  Record().isPopedReward = true;
  const BiUtil::ItemChangeReasonArgs reason{.reason = BiUtil::ItemChangeReason::FbLike};
  ShowGranted<UIGetRewardView>(CommonUtils::AddRewards(Gift(), reason), reason, std::move(turn));
  return true;
}
void FBModel::Reset() { Clear(Record()); }
