#include "liveops/boards/eggs/eggs.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/hub/modules/smash_egg.h"
#include "config/hub/modules/smash_egg2.h"
#include "config/rows/game.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "progress/clock.h"

using namespace engine;

GAME_SYSTEM(SmashEggController);
GAME_SYSTEM(SmashEgg2Controller);

namespace {

constexpr int32_t kLogIn = 1, kWinLevels = 2;  // kinds of tasks
constexpr size_t kBoxes = 3;                   // in the event's window, one for each stage

bool CanSmash(const EggEvent& eggs) { return eggs.IsOpen() || eggs.InReward(); }
bool TakesHammers() {
  return std::ranges::any_of(kEggs, [](auto& copy) { return CanSmash(EggsOf(copy)); });
}
// Each egg event that can still be played gets the hammers.
const bool hammers = RegisterEventReward(ItemType::SmashEgg, &TakesHammers, [](auto&, auto& item, auto& reason) {
  for (auto& copy : kEggs)
    if (EggEvent& eggs = EggsOf(copy); CanSmash(eggs)) eggs.AddHammer(item.cnt, reason);
});

}  // namespace

int32_t SmashEggController::Group() const { return SmashEggConfig::Model::Instance().GetGroup(); }
int32_t SmashEgg2Controller::Group() const { return SmashEgg2Config::Model::Instance().GetGroup(); }

bool EggEvent::AreTablesValid() const {
  for (size_t i = 0; i < Levels().size(); ++i) {
    auto& level = Levels()[i];
    if (level.Id != int32_t(i) + 1 || level.Size < 1 || level.Size > 4) return false;
    if (level.Size > 1 && level.Probability.empty()) return false;  // a single egg always holds the prize
  }
  return Stages().size() <= kBoxes && std::ranges::all_of(tasks_.Rows(), [](auto& row) { return row.TargetCount > 0; });
}
// If the server has made the present board smaller, all of its eggs may be open without the prize. Then it begins anew.
void EggEvent::OnListed() {
  auto record = Record();
  if (auto level = CurrentLevel(); level && int32_t(record->smashedPos.Count()) >= level->Size * level->Size)
    record->smashedPos.Clear();
}
Ref<StorageActivitySmashEgg> EggEvent::Record() const {
  return RecordIn(SmashEggRecords(), [](StorageActivitySmashEgg&) {});
}
void EggEvent::Dispatch(std::string_view what) const {
  EventDispatcher::Instance().DispatchEvent(std::string(copy.name).append(what));
}
BiUtil::ItemChangeReasonArgs EggEvent::Reason(std::string_view from) const {
  return {.reason = BiUtil::ItemChangeReason::SmashEgg,
          .data1 = std::string(from),
          .data2 = std::to_string(Level()),
          .data3 = IsAllFinished() ? "True" : "False"};
}

// --- times

bool EggEvent::InReward() const {
  return LiveEvent::InReward() && IsIntroduced() && (Hammers() > 0 || HasBundle() || HasStage() || HasTask());
}
bool EggEvent::PopsUp() const { return IsOpen() && NotToday(Record()->poppedTime); }
void EggEvent::OnPopped() {
  if (!IsIntroduced()) BiUtil::SendGameEvent(BiUtil::GameEventSmashEggFirstPop);
  Record()->poppedTime = ServerTime::Get().NowMs();
  OnNewDay();  // the event may have begun since the last change of day
  Dispatch("Refresh");
}
void EggEvent::OnNewDay() {
  const uint64_t now = ServerTime::Get().NowMs();
  if (Run().manualEnd || now <= Run().start || now >= Run().end) return;
  auto record = Record();
  // The tasks can't be renewed by turning the device's date back and forth.
  if (!NotToday(record->taskTime)) return;
  record->taskInfo.Clear();
  record->taskStatusInfo.Clear();
  for (auto& task : Tasks())
    if (task.TaskType == kLogIn) record->taskInfo.Set(task.Id, 1);
  record->taskTime = now;
  Dispatch("TaskRefresh");
}

// --- hammers

void EggEvent::SetHammers(int32_t count) {
  auto record = Record();
  if (record->hammerCount == count) return;
  const bool turns = !count || !*record->hammerCount;
  record->hammerCount = count;
  Dispatch("HammerUpdate");
  if (turns) Dispatch("Refresh");
}
void EggEvent::AddHammer(int32_t count, BiUtil::ItemChangeReasonArgs reason) {
  if (reason.reason == BiUtil::ItemChangeReason::Iap)
    reason = {.reason = BiUtil::ItemChangeReason::SmashEggHammer, .data1 = "iap"};
  SetHammers(Record()->hammerCount + count);
  BiUtil::SendItemChangeEvent(BiUtil::Item::Hammer, count, Record()->hammerCount, reason);
}
bool EggEvent::CanFinishLevel() const {
  auto level = CurrentLevel();
  return HasTables() && level && int32_t(Record()->smashedPos.Count()) + Hammers() >= level->Size * level->Size;
}

// --- eggs

std::optional<SmashedEgg> EggEvent::Smash(int32_t egg) {
  auto level = CurrentLevel();
  if (!(IsOpen() || InReward()) || Hammers() < 1 || !level || egg < 0 || egg >= level->Size * level->Size ||
      IsSmashed(egg))
    return {};
  auto record = Record();
  const auto opened = int32_t(record->smashedPos.Count()), all = level->Size * level->Size;
  const auto chance = [&] { return level->Probability[std::min(size_t(opened), level->Probability.size() - 1)]; };
  SmashedEgg found{.isPrize = opened + 1 == all || Chance().Range(0, 100) < chance()};
  found.item = found.isPrize ? ItemData{level->RewardId, level->RewardCnt}
                             : ItemData{Base().GuaranteedId, Base().GuaranteedCount};
  record->smashedPos.Set(egg, true);
  found.item = CommonUtils::AddReward(found.item, Reason("in_egg"));
  BiUtil::SendGameEvent(BiUtil::GameEventSmashEgg, level->Id, opened + 1, all - opened - 1);
  if (found.isPrize) {
    BiUtil::SendGameEvent(BiUtil::GameEventSmashEggReward, level->Id, opened + 1, all - opened - 1);
    ++record->finishedLevel;
    if (!IsAllFinished()) record->smashedPos.Clear();  // the last board stays as it is
    Dispatch("LevelBingo");
  }
  AddHammer(-1, {.reason = BiUtil::ItemChangeReason::SmashEggHammer, .data1 = std::to_string(level->Id)});
  return found;
}

// --- stages

bool EggEvent::HasStage() const {
  return HasTables() && std::ranges::any_of(Stages(), [&](auto& row) { return StageWaits(row); });
}
int32_t EggEvent::FrameToWin() const {
  auto items = GameConfigManager::Instance();
  for (size_t i = Stages().size(); i-- > 0;)
    for (int32_t id : Stages()[i].RewardID)
      if (auto row = items->GetItem(id); row && row->ItemType == int32_t(ItemType::AvatarFrame)) return id;
  return 0;
}
std::vector<ItemData> EggEvent::ClaimStage(const SmashEggStageReward& row) {
  if (!HasTables() || !StageWaits(row)) return {};
  Record()->stageRewardInfo.Set(row.Id, true);
  auto items = CommonUtils::AddRewards(ItemsOf(row.RewardID, row.RewardCnt), Reason("level_gift"));
  BiUtil::SendGameEvent(BiUtil::GameEventSmashEggLevelReward, std::min(Level(), int32_t(Levels().size())));
  Dispatch("Refresh");
  return items;
}

// --- tasks

bool EggEvent::HasTask() const {
  return HasTables() && std::ranges::any_of(Tasks(), [&](auto& row) { return TaskWaits(row); });
}
void EggEvent::TellTasksShown(std::string_view from) const {
  const auto done = std::ranges::count_if(Tasks(), [&](auto& row) { return Progress(row) >= row.TargetCount; });
  BiUtil::SendGameEvent(BiUtil::GameEventSmashEggTaskPage, from, Level(), done, std::ssize(Tasks()) - done);
}
void EggEvent::CountWin() {
  if (!IsOpen() || PlayerLevel() == UnlockLevel()) return;
  OnNewDay();  // the event may have begun since the last change of day
  for (auto& task : Tasks())
    if (task.TaskType == kWinLevels && !TaskTaken(task) && Progress(task) < task.TargetCount)
      Record()->taskInfo.Set(task.Id, Progress(task) + 1);
}
bool EggEvent::ClaimTask(const SmashEggDailyTask& row) {
  if (!(IsOpen() || InReward()) || !TaskWaits(row)) return false;
  Record()->taskStatusInfo.Set(row.Id, true);
  AddHammer(row.HammerCount, {.reason = BiUtil::ItemChangeReason::SmashEggHammer, .data1 = "task"});
  BiUtil::SendGameEvent(BiUtil::GameEventSmashEggTaskReward, row.Id, Format("{0}|{1}", Base().ItemId, row.HammerCount));
  Dispatch("Refresh");
  Dispatch("TaskClaim");
  return true;
}

// --- bundles

std::vector<SmashEggBundle> EggEvent::Bundles() const {
  std::vector<SmashEggBundle> mine;
  std::ranges::copy_if(bundles_.Rows(), std::back_inserter(mine), [&](auto& row) { return row.GroupId == Group(); });
  return mine;
}
bool EggEvent::HasBundle() const {
  return !IsAllFinished() && std::ranges::any_of(Bundles(), [&](auto& row) { return Sells(row); });
}
void EggEvent::OnSold(const IAPSuccessEvent& sale) {
  auto bundle = bundles_.Find(&SmashEggBundle::ShopId, sale.shop->Id);
  if (sale.shop->ShopType != int32_t(IAPShopType::SmashEgg) || !bundle) return;
  Record()->bundleInfo.Set(bundle->Index, Bought(*bundle) + 1);
  if (sale.goods.empty())  // payments on the web don't include the bundle's items
    IAPController::GrantBesides(sale, ItemsOf(bundle->RewardIds, bundle->RewardCounts),
                                {.reason = BiUtil::ItemChangeReason::Iap, .data1 = sale.shop->Product_id_google2});
  Dispatch("BundlePurchase");
}

// --- hammers that are left over

bool EggEvent::HasUselessHammers() {
  seen_ |= IsOpen() || InReward();
  if (IsOpen() || Hammers() < 1) return false;
  return InReward() ? !HasBundle() && IsAllFinished() && !HasStage() : seen_ && RewardLeftMs() <= 0;
}
std::vector<ItemData> EggEvent::Convert() {
  const int32_t left = Hammers();
  if (left < 1) return {};
  std::vector<ItemData> coins{{kCoinItem, left * Base().ExchangeCount}};
  CommonUtils::AddRewards(coins, Reason("hammer_exchange"));
  AddHammer(-left, {.reason = BiUtil::ItemChangeReason::SmashEggHammer, .data1 = std::to_string(Level())});
  return coins;
}
