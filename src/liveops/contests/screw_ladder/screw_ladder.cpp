#include "liveops/contests/screw_ladder/screw_ladder.h"

#include <algorithm>

#include "core/composition.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "progress/clock.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(ActivityScrewWinStreak60Controller);

bool ActivityScrewWinStreak60Controller::AreTablesValid() const {
  int32_t before = 0;
  for (auto& node : nodes_.Rows()) {
    if (node.RewardLevel <= before || node.RewardID.size() != node.RandomRewardCnt.size()) return false;
    before = node.RewardLevel;
  }
  return true;
}
Ref<StorageActivityScrewWinStreak60> ActivityScrewWinStreak60Controller::Record() const {
  return RecordIn(GetStorage<StorageScrewActivity>().screwWinStreak60, [](auto&) {});
}
bool ActivityScrewWinStreak60Controller::IsOpen() const {
  return LiveEvent::IsOpen() && (!Record()->isFinished || CanClaim());
}
bool ActivityScrewWinStreak60Controller::IsNew() const { return IsOpen() && !Record()->notFirstShow; }

// --- levels

void ActivityScrewWinStreak60Controller::OnLevelBegins(const PlayedLevel&) {
  staked_ = IsOpen() && Wins() < Nodes().back().RewardLevel;
  if (!staked_) streak_.RiskNothing();
}
void ActivityScrewWinStreak60Controller::OnLevelWon(const PlayedLevel& level) {
  // The event may have opened during the level.
  const bool opened = IsOpen() && level.index >= UnlockLevel() && Wins() < Nodes().back().RewardLevel;
  if (!std::exchange(staked_, false) && !opened) return;
  auto record = Record();
  streak_.AddWin(Nodes().back().RewardLevel);
  record->maxLevel = std::max(*record->maxLevel, *record->winLevel);
  record->isFinished = record->winLevel >= Nodes().back().RewardLevel;
  ++gained_;
  const auto node = std::ranges::find(Nodes(), *record->winLevel, &ScrewWinStreak60Rewards::RewardLevel);
  const bool again = node - Nodes().begin() < Claimed();  // a gift that was claimed before
  BiUtil::SendGameEvent(BiUtil::GameEventScrewWinStreak60CurrentWin, record->winLevel, again ? "1" : "0");
}
// Remembers the lost streak, so that the ladder shows the fall from there, even if the player hasn't opened it for a
// while.
void ActivityScrewWinStreak60Controller::OnLevelLeft() {
  if (!std::exchange(staked_, false)) return;
  Record()->showLevel = std::max(*Record()->showLevel, streak_.Before());
  BiUtil::SendGameEvent(BiUtil::GameEventScrewWinStreak60CurrentFail, streak_.Before());
}

// --- the ladder

int32_t ActivityScrewWinStreak60Controller::Wins() const { return streak_.Current(); }
int32_t ActivityScrewWinStreak60Controller::Shown() const { return HasTables() ? *Record()->showLevel : 0; }
int32_t ActivityScrewWinStreak60Controller::Claimed() const { return HasTables() ? *Record()->claimLevel : 0; }
int32_t ActivityScrewWinStreak60Controller::Due() const {
  int32_t due = 0;
  for (auto& node : Nodes()) due += HasTables() && node.RewardLevel <= Record()->maxLevel;
  return due;
}
std::vector<ItemData> ActivityScrewWinStreak60Controller::Claim() {
  std::vector<ItemData> items;
  const int32_t due = Due();
  for (int32_t i = Claimed(); i < due; ++i)
    CommonUtils::AddUp(items, ItemsOf(Nodes()[size_t(i)].RewardID, Nodes()[size_t(i)].RandomRewardCnt));
  if (items.empty()) return items;
  Record()->claimLevel = due;
  items = CommonUtils::AddRewards(items, {.reason = BiUtil::ItemChangeReason::ScrewWinStreak60Rewards,
                                          .data1 = std::to_string(Nodes()[size_t(due) - 1].RewardLevel)});
  std::string told;
  for (auto& item : items) told += Format("{0}|{1}\n", item.id, item.cnt);
  BiUtil::SendGameEvent(BiUtil::GameEventScrewWinStreak60Reward, Wins(), told);
  return items;
}
void ActivityScrewWinStreak60Controller::MarkShown() {
  if (!HasTables()) return;
  auto record = Record();
  if (!record->notFirstShow) BiUtil::SendGameEvent(BiUtil::GameEventScrewWinStreak60First);
  record->notFirstShow = true;
  record->showLevel = Wins();
}
// A lost streak that hadn't reached the first gift doesn't open the window: it would bring nothing, and the lobby would
// then delay the event's next prize.
bool ActivityScrewWinStreak60Controller::HasNews() {
  return InReward() || (IsOpen() && (CanClaim() || (Wins() < Shown() && Shown() >= Nodes().front().RewardLevel)));
}
bool ActivityScrewWinStreak60Controller::PopsUp() const {
  constexpr int32_t kUsual = 900;  // seconds
  constexpr int32_t kMost = 3;
  return invited_ < kMost && PlayerLevel() >= UnlockLevel() && IsNew() && Wins() == 0 &&
         HasCooledDown(Record()->lastPopupTime, base_.First().PopCD ? base_.First().PopCD : kUsual);
}
void ActivityScrewWinStreak60Controller::OnPopped() {
  ++invited_;
  NoteNow(Record()->lastPopupTime);
}
