#include "liveops/contests/super_winstreak/super_winstreak.h"

#include <algorithm>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "items/rewards.h"
#include "items/unseen.h"
#include "ui/rewards/boxes.h"

using namespace engine;

GAME_SYSTEM(SuperWinstreakController);

namespace {

// While a stage has ended but its last box hasn't been shown yet, the record stores as a negative number how far the
// player has seen that stage. This function converts in both directions.
int32_t UnseenEnd(int32_t seen) { return -1 - seen; }
Unseen Boxes() { return Unseen{"SuperWinstreak"}; }

}  // namespace

bool SuperWinstreakController::AreTablesValid() const {
  int32_t id = 0;
  return std::ranges::all_of(stages_.Rows(), [&](auto& stage) {
    return stage.Id == ++id && !stage.TargetWinCnts.empty() && stage.TargetWinCnts.front() > 0 &&
           stage.RewardIds.size() == stage.TargetWinCnts.size() &&
           std::ranges::adjacent_find(stage.TargetWinCnts, std::greater_equal()) == stage.TargetWinCnts.end();
  });
}

const SuperWinstreakStage& SuperWinstreakController::Stage(int32_t id) const {
  static const SuperWinstreakStage none;
  const auto row = stages_.Find(&SuperWinstreakStage::Id, id);
  return row ? *row : stages_.Rows().empty() ? none : stages_.Rows().back();
}
const SuperWinstreakReward& SuperWinstreakController::Box(int32_t id) const {
  static const SuperWinstreakReward none;
  const auto row = boxes_.Find(&SuperWinstreakReward::Id, id);
  return row ? *row : none;
}
int32_t SuperWinstreakController::Wins() const { return IsOpen() ? *Info()->winCnt : 0; }
void SuperWinstreakController::SetWins(int32_t wins) {
  if (!IsOpen()) return;
  Info()->winCnt = wins;
  ClaimDue();
}
int32_t SuperWinstreakController::WinsInLevel() const { return streak_.Current(); }
bool SuperWinstreakController::IsClaimed(int32_t stage, int32_t box) const {
  const auto info = Record()->stageInfos.Get(stage);
  return info && info->claimedRewards.Contains(box);
}
int32_t SuperWinstreakController::NextTarget() const {
  auto& stage = Stage(Record()->currentStage);
  for (size_t i = 0; i < stage.RewardIds.size(); ++i)
    if (!IsClaimed(stage.Id, stage.RewardIds[i])) return stage.TargetWinCnts[i];
  return 0;
}
const SuperWinstreakReward& SuperWinstreakController::NextBox() const {
  auto& stage = Stage(Record()->currentStage);
  const auto next = std::ranges::find_if(stage.RewardIds, [&](int32_t id) { return !IsClaimed(stage.Id, id); });
  return Box(next == stage.RewardIds.end() ? 0 : *next);
}

// --- levels

void SuperWinstreakController::OnLevelBegins(const PlayedLevel&) {
  if (!Joined()) return;
  const int32_t wins = streak_.Before();
  Record()->lastWinCntForGame = wins;
  Record()->lastWinCntForUI = std::min(*Record()->lastWinCntForUI, wins);  // drops a fall that was never shown
  for (int32_t target : Stage(Record()->currentStage).TargetWinCnts)
    if (target <= wins) Info()->winCnt = target;  // the player can't fall below the last box
}
void SuperWinstreakController::OnLevelWon(const PlayedLevel&) {
  if (!Joined()) return;
  streak_.AddWin();
  ++gained_;
  BiUtil::SendGameEvent(BiUtil::GameEventWinStreak, Info()->winCnt);
  ClaimDue();
}
// Grants each box as soon as the player reaches it. After the last box of a stage, the next stage begins.
void SuperWinstreakController::ClaimDue() {
  auto record = Record();
  auto info = Info();
  auto& stage = Stage(record->currentStage);
  for (size_t i = 0; i < stage.RewardIds.size(); ++i) {
    const int32_t id = stage.RewardIds[i];
    if (info->winCnt < stage.TargetWinCnts[i] || info->claimedRewards.Contains(id)) continue;
    info->claimedRewards.Add(id);
    auto items = ItemsOf(Box(id).RewardIds, Box(id).RewardCnts);
    std::string text;
    for (auto& item : items) text += Format(text.empty() ? "{0}:{1}" : ",{0}:{1}", item.id, item.cnt);
    BiUtil::SendGameEvent(BiUtil::GameEventWinStreakReward, info->winCnt, text);
    items = CommonUtils::AddRewards(items, {.reason = BiUtil::ItemChangeReason::WinStreak});
    for (auto& item : items) Boxes().Add(item);
    EventDispatcher::Instance().DispatchEvent(EventName::SuperWinstreakClaimReward);
  }
  CollectPrizes();
  if (info->claimedRewards.Count() < stage.RewardIds.size()) return;
  record->lastWinCntForUI = UnseenEnd(std::max(*record->lastWinCntForUI, 0));
  record->lastWinCntForGame = 0;
  if (stage.Id < int32_t(stages_.Rows().size()))
    record->currentStage = stage.Id + 1;
  else
    record->isCompleted = true;
}

// --- what the path shows

// Collects the boxes that the player hasn't seen yet. They come from the record, so that they are shown even if the
// game was killed in between.
void SuperWinstreakController::CollectPrizes() {
  if (!LiveEvent::IsOpen() && !InReward()) return;
  auto record = Record();
  const int32_t seen = record->lastWinCntForUI, stage = record->currentStage;
  if (prizes_.empty() && seen < 0) CollectPrizes(Stage(record->isCompleted ? stage : stage - 1), UnseenEnd(seen));
  if (!record->isCompleted) CollectPrizes(Stage(stage), std::max(seen, 0));
}
void SuperWinstreakController::CollectPrizes(const SuperWinstreakStage& stage, int32_t seen) {
  if (!prizes_.empty() && prizes_.back().stage == stage.Id) seen = prizes_.back().to;
  for (size_t i = 0; i < stage.RewardIds.size(); ++i) {
    const int32_t target = stage.TargetWinCnts[i];
    if (target <= seen || !IsClaimed(stage.Id, stage.RewardIds[i])) continue;
    auto& box = Box(stage.RewardIds[i]);
    auto items = ItemsOf(box.RewardIds, box.RewardCnts);
    prizes_.push_back({stage.Id, seen, target, items, GradeOfRankBox(box.BoxType)});
    seen = target;
  }
}
std::vector<ItemData> SuperWinstreakController::TakeBoxes() { return Boxes().Take(); }
bool SuperWinstreakController::HasPrize() {
  CollectPrizes();
  return !prizes_.empty();
}
SuperWinstreakController::Walk SuperWinstreakController::TakeWalk() {
  auto record = Record();
  if (HasPrize()) {
    Walk first = std::move(prizes_.front());
    prizes_.erase(prizes_.begin());
    const auto unseen = Boxes().Items();
    for (auto& item : first.prize)  // coins may have been granted instead of a portrait
      if (std::ranges::find(unseen, item.id, &ItemData::id) == unseen.end()) item = CommonUtils::AsGranted(item);
    if (Boxes().Take(first.prize))
      first.gifts = Underway(first.prize);
    else
      first.prize.clear();
    const auto ended = [&](const Walk& walk) { return record->isCompleted || walk.stage < record->currentStage; };
    record->lastWinCntForUI = !ended(first)                                ? first.to
                              : !prizes_.empty() && ended(prizes_.front()) ? UnseenEnd(first.to)
                                                                           : 0;
    return first;
  }
  Walk walk{record->currentStage, std::max(*record->lastWinCntForUI, 0), Wins()};
  if (HasFallen()) {
    walk.from = record->lastWinCntForGame;
    record->lastWinCntForGame = walk.to;
  }
  if (IsOpen()) record->lastWinCntForUI = walk.to;
  return walk;
}
bool SuperWinstreakController::HasFallen() const { return Joined() && Wins() < Record()->lastWinCntForGame; }
bool SuperWinstreakController::PopsUp() const { return IsOpen() && !Record()->poped; }
void SuperWinstreakController::OnPopped() {
  Record()->poped = true;
  BiUtil::SendGameEvent(BiUtil::GameEventWinStreakFirst);
  EventDispatcher::Instance().DispatchEvent(EventName::SuperWinstreakPopup);
}
