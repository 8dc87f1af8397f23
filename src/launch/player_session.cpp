#include "launch/player_session.h"

#include "analytics/segmentation/user_segmentation.h"
#include "economy/purchase/iap_controller.h"
#include "launch/account/choose_progress.h"

void PlayerSession::ChooseProgress(const StorageProfile& server) { ChooseProgressController::Open(server); }
void PlayerSession::SetChoosing(bool choosing) { ChooseProgressController::IsOpenWindow = choosing; }
void PlayerSession::DeliverPurchase(const std::string&) { IAPController::Instance()->DeliverLate(); }
void PlayerSession::RefreshMarketing() { UserSegmentationManager::Instance()->GetMarketingInfo(); }
