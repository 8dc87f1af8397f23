#include "assets/helpers/rewards.h"
#include "config/game_config_manager.h"
#include "core/lobby_checks.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/rewards/reward_views.h"

namespace {

// Thanks whoever has bound his account to the social network, once.
const bool joined = RegisterLobbyCheck("CheckToSendBindReward", [](LobbyTurn turn) {
  auto& bound = GetStorage<StorageGlobal>().socialBind;
  if (!bound.facebookFirstBindPendingReward || bound.facebookBindRewardReceived) return false;
  auto row = GameConfigManager::Instance()->GetGlobalReward("FBBind");
  if (!row) return false;
  std::vector<ItemData> items;
  for (size_t i = 0; i < std::min(row->RewardID.size(), row->RewardCnt.size()); ++i)
    items.push_back({row->RewardID[i], row->RewardCnt[i]});
  bound.facebookBindRewardReceived = true;
  bound.facebookFirstBindPendingReward = false;
  const BiUtil::ItemChangeReasonArgs reason{.reason = BiUtil::ItemChangeReason::FbBind};
  CommonUtils::AddRewards(items, reason);
  ShowGranted<UIGetBindRewardView>(std::move(items), reason, std::move(turn));
  return true;
});

}  // namespace
