#include "settings/bindings.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/rewards.h"
#include "core/game.h"
#include "core/join_lobby.h"
#include "core/services/away_service.h"
#include "engine/object/guard.h"
#include "items/rewards.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/notices/notice.h"
#include "ui/notices/waiting_view.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {

struct BindingRow {
  Provider provider;
  const char* gift;  // a row of the global rewards
  BiUtil::ItemChangeReason reason;
  Stored<bool> StorageSocialBind::* pending;
  Stored<bool> StorageSocialBind::* received;
  const char* failure;
};
constexpr float kLongestWait = 30;
constexpr BindingRow kRows[] = {
    {Provider::Facebook, "FBBind", BiUtil::ItemChangeReason::FbBind, &StorageSocialBind::facebookFirstBindPendingReward,
     &StorageSocialBind::facebookBindRewardReceived, "&key.UI_bind_fb_fail_authen_error_text"},
    {Provider::Apple, "APPLEBind", BiUtil::ItemChangeReason::AppleBind, &StorageSocialBind::appleFirstBindPendingReward,
     &StorageSocialBind::appleBindRewardReceived, "&key.UI_bind_Apple_fail_authen_error_text"},
};
const BindingRow& RowOf(Provider provider) { return *std::ranges::find(kRows, provider, &BindingRow::provider); }
StorageSocialBind& Record() { return GetStorage<StorageGlobal>().socialBind; }

template <class View>
void Give(const BindingRow& kind, LobbyTurn turn = {}) {
  auto gift = BindingModel::Gift(kind.provider);
  Record().*kind.pending = false;
  Record().*kind.received = true;
  gift = CommonUtils::AddRewards(gift, {.reason = kind.reason});
  ShowGranted<View>(gift, {.reason = kind.reason}, std::move(turn));
}

// Grants the gift for a binding that was completed elsewhere, for example before the player was at home.
bool GiveLate(LobbyTurn turn) {
  for (auto& kind : kRows) {
    if (!(Record().*kind.pending) || Record().*kind.received) continue;
    Give<UIGetBindRewardView>(kind, std::move(turn));
    return true;
  }
  return false;
}
const bool checked = JoinLobby({.name = "Bindings", .prize = &GiveLate});

}  // namespace

Task<bool> BindingModel::Bind(Provider provider) {
  const BindingRow& kind = RowOf(provider);
  auto& accounts = AccountManager::Instance();
  const bool before = accounts.IsBound(provider);
  WaittingView::Open(kLongestWait);
  Guard waiting(&WaittingView::Close);
  Away::Get().RegisterPauseReason(PauseReasonMask::BindFacebook);
  const auto answer = co_await accounts.Bind(provider);
  waiting.Release();
  // If it is connected all the same, only the choice of a save was put off.
  if (answer != BindAnswer::Bound && !accounts.IsConnected(provider)) {
    OpenNotice({.text = kind.failure});
    co_return false;
  }
  if (!before && !(Record().*kind.received)) Record().*kind.pending = true;
  if (Record().*kind.pending && Main::Game() && Main::Game()->IsInDecoration()) Give<UIGetRewardView>(kind);
  co_return true;
}

std::vector<ItemData> BindingModel::Gift(Provider provider) {
  const BindingRow& kind = RowOf(provider);
  auto row = GameConfigManager::Instance()->GetGlobalReward(kind.gift);
  return row && !(Record().*kind.received) ? Rewards(row->RewardID, row->RewardCnt) : std::vector<ItemData>();
}
std::string BindingModel::Coins(Provider provider) {
  int32_t coins = 0;
  for (auto& item : Gift(provider))
    if (item.id == kCoinItem) coins = item.cnt;
  return std::to_string(coins);
}
