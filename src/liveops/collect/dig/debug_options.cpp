#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "liveops/collect/dig/dig.h"
#include "liveops/framework/debug_record.h"
#include "lobby/guide/guide_sub_system.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

namespace {

StorageActivityDigTreasure& Record() {
  DigTreasureController::Instance()->Score();
  return DebugRecord<DigTreasureController>(DigTreasureRecords());
}
void Refresh() { EventDispatcher::Instance().DispatchEvent(EventName::DigTreasureRefresh); }
void FinishAll() {
  auto& record = Record();
  record.levelBox.Clear();
  record.level = DigTreasureController::kLevels;
  record.finish = true;
  for (int32_t level = 1; level <= DigTreasureController::kLevels; ++level) record.levelBox.Set(level, false);
}
void ForgetLessons() {
  constexpr int32_t kDigView = 65;
  GuideSubSystem::Instance()->ClearCacheFinishedGuide();
  auto& finished = GetStorage<StorageGlobal>().guide.guideFinished;
  for (auto& row : GameConfigManager::Instance()->GuideList())
    if (!row.TargetTypes.empty() && row.TargetTypes[0] == kDigView && finished.ContainsKey(row.GuideId))
      finished.Remove(row.GuideId);
}

[[maybe_unused]] const bool dig = AddDebugOptions(
    "[活动]挖宝", {Press("DigTreasureReset", "重置存档", 1, [] { DigTreasureRecords().Clear(), Refresh(); }),
                   Press("DigTreasureBuyReset", "清除购买记录", 1, [] { Record().isBuy = false, Refresh(); }),
                   Press("DigTreasurePassAll", "直接通关所有", 1, &FinishAll),
                   Press("DigTreasureBlockReset", "重置挖过的坑", 1,
                         [] {
                           Record().openedBlock.Clear();
                           Record().gotTreasure.Clear();
                           Refresh();
                         }),
                   Value(
                       "SetDigTreasureScore", "设置当前的自己分数", 2, [] { return *Record().score; },
                       [](int32_t score) { Record().score = score, Refresh(); }),
                   Value(
                       "SetDigTreasureTreasurePosition", "设置埋宝位置id", 2,
                       [] { return Record().itemPosDict.Get(Record().level, 1); },
                       [](int32_t place) { Record().itemPosDict.Set(Record().level, place); }),
                   Live("SetDigTreasureLevel", "设置当前等级", 2, []() -> auto& { return Record().level; }),
                   Press("ResetDigTreasureGuide", "重置活动引导", 3, &ForgetLessons)});

}  // namespace
