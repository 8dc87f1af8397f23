#include "config/feature_config_managers.h"
#include "config/game_system_config_manager.h"
#include "core/debug_values.h"
#include "liveops/offers/gift_packs.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

namespace {

// Each pack has one record per game.
template <class Root>
auto& Start() {
  return GetStorage<Root>().startPack;
}
template <class Root>
auto& Beginner() {
  return GetStorage<Root>().beginnerGift;
}
// Starting a streak of wins ends that of losses, and vice versa.
void SetStreak(Stored<int32_t>& streak, Stored<int32_t>& other, int32_t count) {
  streak = count;
  if (count > 0) other = 0;
}

// The options of one pack. `name` and `reset` are, for example, "Start" and "ClearStarGiftStorage".
template <auto record, auto popTimes, auto offered, const char* const& popup>
bool Add(const char* category, const std::string& name, const char* reset) {
  return AddDebugOptions(category,
                         {Press(reset, "清空存档", 0, [] { Clear(record()); }),
                          Live(name + "PopTimes", "弹出次数", 0, []() -> auto& { return record().*popTimes; }),
                          Value(
                              name + "WinCnt", "连胜次数", 0, [] { return *record().winstreakCnt; },
                              [](int32_t count) { SetStreak(record().winstreakCnt, record().lossCnt, count); }),
                          Value(
                              name + "LossCnt", "连败次数", 0, [] { return *record().lossCnt; },
                              [](int32_t count) { SetStreak(record().lossCnt, record().winstreakCnt, count); }),
                          Value(
                              name + "ShopId", "打开指定Id弹窗", 0, [] { return offered(); },
                              [](int32_t row) {
                                offered() = row;
                                UIViewSystem::Instance()->Open(popup);
                              })});
}
constexpr const char *kStart = "TMStartGiftPackPopup", *kScrewStart = "ScrewStartGiftPackPopup",
                     *kBeginner = "TMBeginnerGiftPopup", *kScrewBeginner = "ScrewBeginnerGiftPopup";

// Resets the pack as if it had never been bought.
void ForgetIceBreak(StorageNewIceBreak& record, StorageDictionary<int32_t, int32_t>& bought, auto& rows) {
  Clear(record);
  if (!rows.empty() && bought.ContainsKey(rows.front().ShopId)) bought.Remove(rows.front().ShopId);
}

[[maybe_unused]] const bool packs =
    Add<&Start<StorageGlobal>, &StorageStartGift::todayPopTimes, &OfferedStartPack, kStart>("[礼包]TM日常推送", "Start",
                                                                                            "ClearStarGiftStorage") &&
    Add<&Start<StorageScrew>, &StorageStartGift::todayPopTimes, &OfferedStartPack, kScrewStart>(
        "[礼包]钉子日常推送", "ScrewStart", "ClearScrewStarGiftStorage") &&
    Add<&Beginner<StorageGlobal>, &StorageBeginnerGift::popTimes, &OfferedBeginnerPack, kBeginner>(
        "[礼包]TM新手推送", "Beginner", "ClearBeginnerGiftStorage") &&
    Add<&Beginner<StorageScrew>, &StorageBeginnerGift::popTimes, &OfferedBeginnerPack, kScrewBeginner>(
        "[礼包]钉子新手推送", "ScrewBeginner", "ClearScrewBeginnerGiftStorage") &&
    AddDebugOptions("[礼包]TM新破冰", {Press("ClearNewIceBreakGiftStorage", "清空存档", 0,
                                             [] {
                                               auto& save = GetStorage<StorageGlobal>();
                                               ForgetIceBreak(save.newIceBreak, save.shop.purchasedTimes,
                                                              GameSystemConfigManager::Instance()->TMIceBreakList());
                                             })}) &&
    AddDebugOptions("[礼包]钉子新破冰", {Press("ClearScrewIceBreakGiftStorage", "清空存档", 0, [] {
                      auto& save = GetStorage<StorageScrew>();
                      ForgetIceBreak(save.newIceBreak, save.screwShop.purchasedTimes,
                                     ScrewGameConfigManager::Instance()->ScrewIceBreakList());
                    })});

}  // namespace
