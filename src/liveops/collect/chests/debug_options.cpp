#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "liveops/collect/chests/chests.h"
#include "liveops/framework/debug_record.h"

namespace {

void Refresh() { EventDispatcher::Instance().DispatchEvent(ActivityUpdateEvent()); }
template <int32_t count>
void AddCoins() {
  CollectCoinController::Instance()->Gathered();
  DebugRecord<CollectCoinController>(CollectCoinRecords()).collectNum += count;
  Refresh();
}
template <int32_t count>
void AddGems() {
  CollectDiamondController::Instance()->Gathered();
  DebugRecord<CollectDiamondController>(CollectDiamondRecords()).collectNum += count;
  Refresh();
}

[[maybe_unused]] const bool chests = AddDebugOptions(
    "[活动]收集活动",
    {Press("ActivityCollectCoin_Clear", "收集金币-清除存档", 0, [] { CollectCoinRecords().Clear(), QuitApp(); }),
     Press("ActivityCollectCoin_AddOneCoin", "收集金币-加1个金币", 0, &AddCoins<1>),
     Press("ActivityCollectCoin_AddTenCoin", "收集金币-加10个金币", 0, &AddCoins<10>),
     Press("ActivityCollectDiamond_Clear", "收集钻石-清除存档", 0, [] { CollectDiamondRecords().Clear(), QuitApp(); }),
     Press("ActivityCollectDiamond_AddOneCoin", "收集钻石-加1个钻石", 0, &AddGems<1>),
     Press("ActivityCollectDiamond_AddTenCoin", "收集钻石-加10个钻石", 0, &AddGems<10>)});

}  // namespace
