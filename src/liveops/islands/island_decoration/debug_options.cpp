#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "decoration/manager.h"
#include "economy/currency_model.h"
#include "liveops/framework/debug_record.h"
#include "liveops/islands/island_decoration/island_decoration.h"
#include "storage/decoration.h"
#include "storage/event_races.h"
#include "storage/global.h"
#include "storage/offers.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

namespace {

template <int32_t season>
IslandEvent& Island() {
  return IslandEvent::Of(kIslandSeasons[season]);
}
template <int32_t season>
StorageActivityIslandDecoration& Record() {
  Island<season>().WonToday();  // creates the record
  return season ? DebugRecord<IslandDecoration2Controller>(IslandDecorationRecords())
                : DebugRecord<IslandDecorationController>(IslandDecorationRecords());
}
template <int32_t season, int32_t count>
void Add() {
  auto& money = *CurrencyModel::Instance();
  if (count)
    money.AddRes(kIslandSeasons[season].token, count, {.reason = BiUtil::ItemChangeReason::Debug});
  else
    money.SetRes(kIslandSeasons[season].token, 0);
}
template <int32_t season>
void Reset() {
  const int32_t area = Island<season>().Base().AreaId;
  IslandDecorationRecords().Remove(EventKey(Island<season>().Run().id));
  for (auto [id, world] : GetStorage<StorageDecoration>().worldMap)
    if (auto island = world->areasData.Get(area)) Clear(*island);
  HistoryData().islands.Remove(area);  // also forgets which rewards were paid
  QuitApp();
}
template <int32_t season>
void Undo() {
  auto& built = Record<season>().decorationRecord;
  if (!built.Count()) return;
  CurrencyModel::Instance()->AddRes(kIslandSeasons[season].token, 300, {.reason = BiUtil::ItemChangeReason::Debug});
  const int32_t last = built[built.Count() - 1];
  built.RemoveAt(built.Count() - 1);
  // The home's own record decides what is built.
  if (auto point = DecoManager::Instance()->FindNode(last)) point->Stage().Record().nodesData.Remove(last);
  QuitApp();
}
void ForgetPacks() {  // the packs bought today
  GetStorage<StorageGlobal>().islandDecorationGiftPack.todayBuyCnt = 0;
  EventDispatcher::Instance().DispatchEvent(EventName::IslandDecorationForceRefresh);
}
template <int32_t season>
std::vector<DebugOption> Options(const std::string& mark) {
  return {Press("IslandDecorationReset" + mark, "清除存档", 1, &Reset<season>),
          Press("PopupIslandDecorationBadgeReward" + mark, "弹出徽章获得界面", 2,
                [] { UIViewSystem::Instance()->Open(kIslandSeasons[season].ViewName("BadgeRewardPopup")); }),
          Press("AddDecorationToken" + mark, "装修代币+100", 3, &Add<season, 100>),
          Press("AddDecorationTokenW" + mark, "装修代币+10000", 4, &Add<season, 10000>),
          Press("ClearDecorationToken" + mark, "清空装修代币", 5, &Add<season, 0>),
          Press("RevertDecorationState" + mark, "装修后悔药", 6, &Undo<season>),
          Press("ResetGiftBuyCnt" + mark, "清除装修礼包存档", 7 + season, &ForgetPacks)};
}
std::vector<DebugOption> SecondSeason() {
  auto options = Options<1>("2");
  options.push_back(Press("SetDailyTokenLimit", "今日代币上限", 7,
                          [] { Record<1>().todayGetTokenNum = Island<1>().Base().DailyTokenLimit; }));
  options.push_back(Press("ClearDailyTokenLimit", "清空今日代币", 7, [] { Record<1>().todayGetTokenNum = 0; }));
  return options;
}

[[maybe_unused]] const bool islands =
    AddDebugOptions("[活动]赛季装修", Options<0>("")) && AddDebugOptions("[活动]圣诞装修", SecondSeason());

}  // namespace
