#include "settings/mail/mail_back.h"

#include <algorithm>

#include "config/game_system_config_manager.h"
#include "config/rewards.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/match.h"
#include "core/join_lobby.h"
#include "core/services/account_service.h"
#include "items/rewards.h"
#include "progress/match_model.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_SYSTEM(MailBackController);

namespace {

StorageMailBack& Record() { return GetStorage<StorageGlobal>().mailBack; }
RowRef<MailSubscription> Row() { return GameSystemConfigManager::Instance()->GetMailSubscriptCfg(); }
bool HasAddress() { return !GetStorage<StorageCommon>().email->empty(); }

const bool joined =
    JoinLobby({.name = "MailBack",
               .prize = [](LobbyTurn turn) { return MailBackController::Instance()->ShowGift(std::move(turn)); },
               .invites = [](LobbyTurn turn) { return MailBackController::Instance()->TryPop(std::move(turn)); }});

}  // namespace

void MailBackController::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::TMATCH_GAME_WIN, this, &MailBackController::OnGameWin);
  bus.AddEventListener(EventName::LOGIN_SUCCESS, this, &MailBackController::OnLogin);
}
MailBackController::ESubscriptState MailBackController::SubscriptState() const {
  return ESubscriptState(*Record().subscriptState);
}
void MailBackController::SetSubscriptState(ESubscriptState state) {
  Record().subscriptState = int32_t(state);
  OnSubscriptStateChange();
}

bool MailBackController::MayAsk() const {
  return !HasAddress() && SubscriptState() <= ESubscriptState::Poped && Row() && !Row()->MainLevels.empty();
}
// Players are asked each time they reach one of the MainLevels.
void MailBackController::OnGameWin() {
  if (MayAsk() && std::ranges::count(Row()->MainLevels, TMatchModel::GetMainLevel()))
    SetSubscriptState(ESubscriptState::NeedPop);
}
// Players who are already past the first of the MainLevels, but were never asked, are asked after the login.
void MailBackController::OnLogin() {
  if (MayAsk() && !Record().popedRegisterMail && TMatchModel::GetMainLevel() >= std::ranges::min(Row()->MainLevels))
    SetSubscriptState(ESubscriptState::NeedPop);
}
// The game may have ended after the server had confirmed the address, but before the gift was granted.
bool MailBackController::ShowGift(LobbyTurn turn) {
  return HasAddress() && SubscriptState() != ESubscriptState::Cliamed &&
         UIViewSystem::Instance()->Open("BindMailSucPopup", std::make_shared<UIViewParam>(std::move(turn)));
}
bool MailBackController::TryPop(LobbyTurn turn) {
  if (HasAddress() || SubscriptState() != ESubscriptState::NeedPop || !Account::Get().HasLogin() ||
      !UIViewSystem::Instance()->Open("BindMailPopup", std::make_shared<UIViewParam>(std::move(turn))))
    return false;
  SetSubscriptState(ESubscriptState::Poped);
  Record().popedRegisterMail = true;
  return true;
}

std::vector<ItemData> MailBackController::GetSubscripRewardCfgs() const {
  return Row() ? Rewards(Row()->RewardId, Row()->RewardCnt) : std::vector<ItemData>();
}
void MailBackController::ClaimBindReward() {
  if (!HasAddress() || SubscriptState() == ESubscriptState::Cliamed) return;
  const auto gift = GetSubscripRewardCfgs();
  SetSubscriptState(ESubscriptState::Cliamed);  // also without a gift, otherwise the window would come again forever
  if (gift.empty()) return;
  CommonUtils::AddRewards(gift, {.reason = BiUtil::ItemChangeReason::SubscribeGetReward});
  BiUtil::SendGameEvent(BiUtil::GameEventSubscribeGetReward);
}
