/*
 * Runs both weekly challenges: WeeklyLadder holds the common rules, and a WeeklyKind supplies each
 * game's tables, record and statistics. A time tick calls KeepUp(), which resets the record when
 * another week has begun. Won levels reach Add(), which raises the week's total, grants the gift
 * of each step that is now full and lists it under the challenge's name until a view takes it. The
 * two controllers turn their game's events into calls of Add(): screws wait in storage until they
 * are accepted, while the match lays items among the toys and counts them after a win.
 */
#include "liveops/contests/weekly_challenge/weekly_challenge.h"

#include <algorithm>

#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/match.h"
#include "core/events/screw.h"
#include "core/events/tasks.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "economy/unlimit_item_model.h"
#include "engine/data/random.h"
#include "items/rewards.h"
#include "items/unseen.h"
#include "liveops/framework/draws.h"
#include "liveops/framework/level_pieces.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/game_bi_manager.h"
#include "modes/match/level_lists.h"
#include "net/api_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "progress/clock.h"
#include "progress/level_data.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(ScrewWeeklyChallengeController);
GAME_SYSTEM(WeeklyChallengeController);

namespace {

void TellTasks(GameTaskCategory what, std::vector<int32_t> data = {}) {
  GameTaskEvent event;
  event.Category = what;
  event.ListData = std::move(data);
  EventDispatcher::Instance().DispatchEvent(event);
}
int64_t Time() { return int64_t(ServerTime::Get().NowMs()); }
// The most time that LeftMs() accepts for a running week.
constexpr int64_t kMonth = 30 * kDayMs;

auto& Tables() { return *ScrewGameConfigManager::Instance(); }
// The lambdas capture nothing, so they serve as plain function pointers in a constexpr object.
// Tables and storage are thus read at each call and not during static initialization.
constexpr WeeklyKind kScrews{
    .name = "ScrewWeeklyChallenge",
    .weeks =
        [] {
          // The rows keep the table's order. WeeksAt() takes the first start and the last end as
          // one round, so the table must be sorted by time.
          std::vector<WeeklyKind::Week> weeks;
          for (auto& row : Tables().ScrewWeeklyChallengeList())
            weeks.push_back({row.Week, row.RewardGroup, row.StarTimeSec, row.EndTimeSec, 222});
          return weeks;
        },
    .steps =
        [](int32_t group) {
          // The order of the rows is the order of the steps. The result holds pointers, which stay
          // valid only as long as the rows stay where they are.
          std::vector<const WeeklyChallengeReward*> steps;
          for (auto& row : Tables().ScrewWeeklyChallengeRewardList())
            if (row.RewardGroup == group) steps.push_back(&row);
          return steps;
        },
    .record = []() -> StorageWeeklyChallenge& { return GetStorage<StorageScrew>().weeklyChallenge; },
    .level = &ScrewMainLevel,
    .opensAt = [] { return Tables().GlobalConfig().WeeklyChallengeUnlcok; },
    .reason = BiUtil::ItemChangeReason::ScrewChallengeActivite,
    .claimed = BiUtil::GameEventScrewChallengeChestGet,
    .gathered = GameTaskCategory::GainScrewWeeklyCollect,
    .climbed = GameTaskCategory::ScrewWeekChallengeUpgrade,
};

auto& ToyTables() { return *GameConfigManager::Instance(); }
// Unlike the screws, each week here names its own item, and tellsNext raises the step number that
// is sent with a gift.
constexpr WeeklyKind kToys{
    .name = "WeeklyChallenge",
    .weeks =
        [] {
          std::vector<WeeklyKind::Week> weeks;
          for (auto& row : ToyTables().WeeklyChallengeList())
            weeks.push_back({row.Week, row.RewardGroup, row.StarTimeSec, row.EndTimeSec, row.CollectItemId});
          return weeks;
        },
    .steps =
        [](int32_t group) {
          std::vector<const WeeklyChallengeReward*> steps;
          for (auto& row : ToyTables().WeeklyChallengeRewardList())
            if (row.RewardGroup == group) steps.push_back(&row);
          return steps;
        },
    .record = []() -> StorageWeeklyChallenge& { return GetStorage<StorageGlobal>().weeklyChallenge; },
    .level = [] { return Currency::Get().MainLevel(); },
    .opensAt = [] { return ToyTables().GlobalConfig().WeeklyChallengeUnlcok; },
    .reason = BiUtil::ItemChangeReason::ChallengeActivite,
    .claimed = BiUtil::GameEventChallengeChestGet,
    .gathered = GameTaskCategory::GainWeeklyCollect,
    .climbed = GameTaskCategory::WeekChallengeUpgrade,
    .tellsNext = true,
};

}  // namespace

// Both controllers call this from their own Init(); without it their weeks would never begin.
void WeeklyLadder::Init() { TimeTickModel::Instance()->Register({this, &WeeklyLadder::KeepUp}); }
bool WeeklyLadder::KnowsTime() { return APIManager::Instance().GetLastSyncServerTime() != 0; }

// Returns the weeks with their present dates: after its last week, the table starts again.
std::vector<WeeklyKind::Week> WeeklyLadder::WeeksAt(int64_t time) const {
  auto weeks = kind_.weeks();
  // The empty check comes first because front() and back() need a week. Before the end of the last
  // week, the dates are already right.
  if (weeks.empty() || time < weeks.back().end) return weeks;
  const int64_t first = weeks.front().start, round = weeks.back().end - first;
  if (round <= 0) return weeks;
  // The integer division drops the unfinished round. With four weeks from day 0 to day 28, day 30
  // gives 30 / 28 * 28 = 28, so the first week now lasts from day 28 to day 35. The check above
  // keeps the divisor from being 0.
  const int64_t later = (time - first) / round * round;
  for (auto& week : weeks) week.start += later, week.end += later;
  return weeks;
}
void WeeklyLadder::KeepUp() {
  // While the recorded week has time left, nothing changes. Before the first week there is no time
  // left either, so the search below also finds that one.
  if (!KnowsTime() || kind_.level() < kind_.opensAt() || LeftMs() > 0) return;
  auto& record = kind_.record();
  for (auto& week : WeeksAt(Time())) {
    // The id must be compared too: a week with a month or more to go has a LeftMs() of 0, and
    // would otherwise be reset at each tick.
    if (week.start > Time() || Time() >= week.end || week.id == record.curWeekId) continue;
    record.curWeekId = week.id;
    record.curLevel = 1;
    record.curCollectItemNum = record.curClaimCnt = 0;
    record.popup = false;
    // Called after the reset, so that an override already finds the new week in the record. Gifts
    // that were not shown yet are kept elsewhere and survive the change.
    return OnNewWeek();
  }
}
// For example, in a table of ten weeks the record still holds week 8 when the next round starts.
// Moved to the new round, that week ends 56 days ahead, which is over the limit, so the result is
// 0 and KeepUp() can begin week 1.
int64_t WeeklyLadder::LeftMs() const {
  for (auto& week : WeeksAt(Time()))
    if (week.id == kind_.record().curWeekId && week.end - Time() < kMonth)  // otherwise it ended in an earlier round
      return std::max<int64_t>(0, week.end - Time());
  return 0;
}
int32_t WeeklyLadder::Item() const {
  for (auto& week : kind_.weeks())
    if (week.id == std::max(1, *kind_.record().curWeekId)) return week.item;
  return 0;
}
// The order matters: a locked challenge is Locked whatever its record says. With five steps, four
// claimed gifts give Runs and five give Finished. The clock isn't asked, so a week whose time is
// up keeps its state until KeepUp() begins another.
WeeklyLadder::State WeeklyLadder::Now() const {
  if (kind_.level() < kind_.opensAt()) return State::Locked;
  if (kind_.record().curWeekId == 0) return State::Waits;
  return size_t(kind_.record().curClaimCnt) < Ladder().size() ? State::Runs : State::Finished;
}

WeeklyLadder::Steps WeeklyLadder::Ladder() const {
  for (auto& week : kind_.weeks())
    if (week.id == kind_.record().curWeekId) return kind_.steps(week.group);
  return {};
}
WeeklyLadder::Steps WeeklyLadder::LadderAt(int64_t time) const {
  const auto weeks = WeeksAt(time);
  for (auto& week : weeks)
    if (week.start <= time && time < week.end) return kind_.steps(week.group);
  // In a gap between weeks the first week's steps stand in, so a window can still show a prize.
  return weeks.empty() ? Steps() : kind_.steps(weeks.front().group);
}
const WeeklyChallengeReward* WeeklyLadder::Prize(const Steps& ladder) {
  auto prize = std::ranges::find(ladder, 1, &WeeklyChallengeReward::RewardHugeShow);
  return prize == ladder.end() ? nullptr : *prize;
}
const WeeklyChallengeReward* WeeklyLadder::Current() const {
  const auto ladder = Ladder();
  // Steps count from 1 and indexes from 0. The lower bound of 1 keeps an empty record, with level
  // 0, from wrapping around to a huge index.
  const size_t step = size_t(std::max(1, *kind_.record().curLevel)) - 1;
  return step < ladder.size() ? ladder[step] : nullptr;
}
int32_t WeeklyLadder::Needed() const { return Current() ? Current()->CollectNum : 0; }
int32_t WeeklyLadder::Gathered() const {
  // The record holds the total of the whole week, so the needs of the earlier steps are
  // subtracted. If the steps need 10, 20 and 30, a total of 25 at step 2 gives 25 - 10 = 15 of 20.
  // The clamp hides what exceeds the present step until Add() has moved on.
  int32_t rest = kind_.record().curCollectItemNum, before = Step() - 1;
  for (auto* step : Ladder())
    if (before-- > 0) rest -= step->CollectNum;
  return std::clamp(rest, 0, std::max(0, Needed()));
}

bool WeeklyLadder::Add(int32_t count) {
  if (!KnowsTime()) return false;
  // A finished ladder accepts the items and drops them, so callers don't keep them for later.
  // Locked and Waits give false, and the caller may hold on to them.
  if (Now() != State::Runs) return Now() == State::Finished;  // nothing is left to fill this week
  auto& record = kind_.record();
  record.curCollectItemNum += count;
  gained_ += count;
  TellTasks(kind_.gathered, {count});
  // One level can fill several steps. With needs of 10, 20 and 30, adding 35 to an empty week
  // grants two gifts and leaves 5 for the third step. The claim count rises in each pass, so the
  // loop ends with the ladder at the latest.
  while (Now() == State::Runs && Gathered() >= Needed()) {
    // Not null here: level and claim count start at 1 and 0 and rise together, so a running week
    // has a present step. The gift must be read before they rise.
    ItemData gift{Current()->RewardId, Current()->RewardCnt};
    // The bool adds 0 or 1: for step 2, the screws send "2" and the toys "3".
    const std::string step = std::to_string(Step() + kind_.tellsNext);
    ++record.curLevel;
    ++record.curClaimCnt;
    // What AddReward returns replaces the table's gift, so the statistics and the list of unseen
    // gifts hold the returned item. The list is for showing only, since the grant is made here.
    gift = CommonUtils::AddReward(gift, {.reason = kind_.reason, .data1 = step});
    BiUtil::SendGameEvent(kind_.claimed, ItemsAsText({gift}), record.curLevel);
    Unseen{kind_.name}.Add(gift);
    TellTasks(kind_.climbed);
  }
  return true;
}
std::vector<ItemData> WeeklyLadder::Gifts() const { return Unseen{kind_.name}.Items(); }
std::vector<ItemData> WeeklyLadder::TakeGifts() { return Unseen{kind_.name}.Take(); }

// --- the screw game's challenge

ScrewWeeklyChallengeController::ScrewWeeklyChallengeController() : GlobalSystem(kScrews) {}
void ScrewWeeklyChallengeController::Init() {
  WeeklyLadder::Init();
  auto& bus = EventDispatcher::Instance();
  bus.Listen(this, &ScrewWeeklyChallengeController::OnEnter);
  bus.Listen(this, &ScrewWeeklyChallengeController::OnWin);
  bus.Listen(this, &ScrewWeeklyChallengeController::OnWaiting);
}
void ScrewWeeklyChallengeController::OnEnter(const EventEnterScrewGame& event) {
  screws_ = event.level.special ? 0 : event.level.screws;
  // In Waits a week may still begin before the level is won, so the screws are announced. In
  // Finished, brings_ is 0 but screws_ keeps the number: with 40 screws, a week that begins during
  // the level raises brings_ to 40 in OnNewWeek().
  brings_ = Now() == State::Runs || Now() == State::Waits ? screws_ : 0;
}
// The level has already added its screws to unClaimedWeeklyCount.
void ScrewWeeklyChallengeController::OnWin(const EventScrewGameWin& event) {
  screws_ = 0;  // a week that begins from now on gets none of them
  // A reference into storage, so setting it to 0 clears the saved count. That happens only if
  // Add() has accepted the screws; otherwise they stay there and wait.
  auto& waiting = GetStorage<StorageScrew>().playerInfo.unclaimedLevelReward.unClaimedWeeklyCount;
  if (!event.level.special && waiting > 0 && Add(waiting)) waiting = 0;
}
void ScrewWeeklyChallengeController::OnWaiting(const EventScrewWeeklyChallengeAddCollectCnt& waiting) {
  // The sender learns through the callback whether its screws were counted or have to wait.
  waiting.Callback(Add(waiting.Cnt));
}

// --- the triple match's challenge

WeeklyChallengeController::WeeklyChallengeController() : GlobalSystem(kToys) {}
void WeeklyChallengeController::Init() {
  WeeklyLadder::Init();
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::TMATCH_GAME_CREATE, this, &WeeklyChallengeController::OnCreate);
  bus.AddEventListener(EventName::TMATCH_GAME_START, this, &WeeklyChallengeController::OnStart);
  bus.AddEventListener(EventName::TMATCH_GAME_WIN, this, &WeeklyChallengeController::TellStatistics);
  bus.Listen(this, &WeeklyChallengeController::OnWon);
  bus.Listen(this, &WeeklyChallengeController::OnGiven);
}
int64_t WeeklyChallengeController::BuffMs() const {
  return UnlimitItemModel::Instance()->UnlimitedItemLeftTime(ItemType::WeeklyChallengeBuff);
}
// Returns true if the player is at the level that unlocks the challenge, and hasn't had its lesson yet.
static bool IsNew(const WeeklyLadder& week) {
  return week.Kind().level() == week.Kind().opensAt() && !GuideSubSystem::Instance()->IsFinished("GUIDE_123");
}
void WeeklyChallengeController::OnCreate() {
  // Reset before the early returns, so that a level without items doesn't keep the previous
  // level's id.
  laid_ = 0;
  const auto week = ToyTables().GetWeeklyChallenge(Kind().record().curWeekId);
  if (!KnowsTime() || Now() != State::Runs || !week) return;
  auto& counts = BuffMs() > 0 ? week->CollectItemRandomCntBuff : week->CollectItemRandomCnt;
  // An empty list means 0 and is never indexed.
  int32_t count = counts.empty() ? 0 : counts[size_t(Chance().Range(0, int32_t(counts.size())))];
  // A new player who draws 0 gets three items, because the lesson in the level needs something to
  // point at.
  if (count == 0 && IsNew(*this)) count = 3;
  if (count == 0) return;
  // Remembered because another week, with another item, may begin before this level is won.
  laid_ = week->CollectItemId;
  EventPieces::Drop(laid_, count);
}
void WeeklyChallengeController::OnStart() {
  if (laid_ && IsNew(*this)) ShowFirst().Detach();
}
// Adds one more item on top of the toys, so that the lesson can point at it.
Task<> WeeklyChallengeController::ShowFirst() {
  // This runs detached from OnStart, so the start of the level doesn't wait for it. If no piece
  // could be dropped, no target is registered.
  co_await Seconds(1);
  if (auto piece = EventPieces::Drop(laid_, 1))
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::MatchItemWeeklyChallenge, piece);
}
void WeeklyChallengeController::TellStatistics() {
  if (Now() == State::Runs)
    GameBIManager::Instance()->LevelInfo().set_challenge_count(LevelPieces::CollectedSoFar(Item()));
}
void WeeklyChallengeController::OnWon(const TMatchResultExecuteEvent& result) {
  if (result.ExecuteType != TMatchResultExecuteType::WeeklyChallenge || !result.LevelData->win) return;
  // After a restart laid_ is 0, and the item of the present week is counted instead.
  if (const int32_t count = EventPieces::Count(laid_ ? laid_ : Item(), *result.LevelData); count > 0) Add(count);
}
void WeeklyChallengeController::OnGiven(const WeeklyChellengeAddCollectCntEvent& given) { Add(given.cnt); }
