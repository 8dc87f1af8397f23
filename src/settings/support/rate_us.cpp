#include "settings/support/rate_us.h"

#include "config/game_config_manager.h"
#include "core/join_lobby.h"
#include "core/services/away_service.h"
#include "core/time/units.h"
#include "engine/platform/platform.h"
#include "progress/match_model.h"
#include "progress/new_player.h"
#include "sdk/plugins/small_plugins.h"
#include "settings/support/chat.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(RateUsController);

namespace {

constexpr int64_t kDaysBetween = 3;

StorageRateUs& Record() { return GetStorage<StorageGlobal>().rateUs; }

// Only asks players who have just won a level, because they are in a good mood.
const bool checked =
    JoinLobby({.name = "RateUs", .invites = [](LobbyTurn turn) {
                 auto& model = RateUsModel::Instance();
                 return IsJustWinInTMatch() && model.ShouldPopUpRateUs() && model.PopUpRateUs(std::move(turn));
               }});

}  // namespace

bool RateUsModel::IsRateUsIgnore() const { return !IsNewPlayer(); }
bool RateUsModel::ShouldPopUpRateUs() const {
  if (TMatchModel::GetMainLevel() < GameConfigManager::Instance()->GlobalConfig().RateUsUnlock) return false;
  if (IsRateUsIgnore() || Record().finished) return false;
  // Counts calendar days, whatever the time of day.
  return Platform::Get().NowMs() / kDayMs - Record().lastPopUpTime / kDayMs >= kDaysBetween;
}
bool RateUsModel::PopUpRateUs(LobbyTurn turn) { return OpenInTurn<RateUsController>(std::move(turn)); }

void RateUsController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  Record().lastPopUpTime = Platform::Get().NowMs();
  GooglePlayReviewManager::Instance().Prepare().Detach();
}
void RateUsController::OnSupportButtonClick() {
  closeShowContactUs_ = true;
  DoViewClose();
}
void RateUsController::OnButtonFirstButtonClick() {
  Record().finished = true;
  Away::Get().RegisterPauseReason(PauseReasonMask::RateUs);
  GooglePlayReviewManager::Instance().OpenReview().Detach();
  DoViewClose();
}
void RateUsController::OnViewDestroy() {
  UIPopup::OnViewDestroy();
  if (closeShowContactUs_)
    UIViewSystem::Instance()->Open<ContactUsController>(std::make_shared<UIViewParam>(std::move(turn_)));
}
