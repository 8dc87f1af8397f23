#include "launch/player_session.h"

#include "analytics/segmentation/user_segmentation.h"
#include "economy/purchase/iap_controller.h"
#include "launch/account/choose_progress.h"
#include "ui/view_system.h"

void PlayerSession::ChooseProgress(const StorageProfile& server) { ChooseProgressController::Open(server); }
// The window with the choice may have opened below the notice that closes now.
void PlayerSession::SetChoosing(bool choosing) {
  ChooseProgressController::IsOpenWindow = choosing || UIViewSystem::Instance()->Get<ChooseProgressController>();
}
void PlayerSession::DeliverPurchase(const std::string&) { IAPController::Instance()->DeliverLate(); }
void PlayerSession::RefreshMarketing() { UserSegmentationManager::Instance()->GetMarketingInfo(); }
