#include "liveops/islands/island_decoration/island_decoration.h"

#include <algorithm>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/currency_service.h"
#include "core/services/island_service.h"
#include "decoration/manager.h"
#include "decoration/tables.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "lobby/show_later.h"
#include "modes/match/game_bi_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "progress/clock.h"

using namespace engine;

GAME_SYSTEM(IslandDecorationController);
GAME_SYSTEM(IslandDecoration2Controller);

namespace {

using Reason = BiUtil::ItemChangeReason;
constexpr int32_t kMostWins = 4;  // longer streaks bring no more

// Answers the home world's questions about its islands.
struct Seasons : IslandService {
  static const IslandEvent* On(int32_t area) {
    for (auto& season : kIslandSeasons) {
      const IslandEvent* event = IslandEvent::Find(season);
      if (event && event->HasTables() && event->Base().AreaId == area) return event;
    }
    return nullptr;
  }
  bool IsOpen(int32_t area) const override {
    auto event = On(area);
    return event && (event->IsOpen() || event->InReward());
  }
  std::vector<std::string> Facts(int32_t area) const override {
    auto event = On(area);
    return {std::to_string(event ? event->Owned() : 0), event ? "icon" : "decoration"};
  }
} seasons;
const Service<IslandService> service{&seasons};

}  // namespace

IslandEvent* IslandEvent::Find(const IslandSeason& season) {
  if (&season == &kIslandSeasons[0]) return IslandDecorationController::Instance().get();
  return IslandDecoration2Controller::Instance().get();
}
void IslandEvent::Init() {
  if (auto home = DecoManager::Instance()) home->NodeChanged.Add({this, &IslandEvent::OnNode});
}
bool IslandEvent::AreTablesValid() const {
  return !FinalRewards().empty() && std::ranges::all_of(Stages(), [](auto& stage) {
    return !stage.ItemIds.empty() && std::ranges::all_of(stage.ItemIds, [](int32_t node) { return ItemOf(node) != 0; });
  });
}
bool IslandEvent::HasWork() const {
  auto record = Record();
  const auto& paid = History()->stages;
  return record->firstPopup || !record->isFinalBadgeGet || Current() < Stages().size() ||
         !std::ranges::all_of(Stages(), [&](auto& stage) { return paid.Contains(stage.Id); });
}

// --- the island

int32_t IslandEvent::ItemOf(int32_t node) {
  auto row = DecorationConfigManager::Instance().GetNodeConfig(node);
  return row && !row->itemList.empty() ? row->itemList.front() : 0;
}
int32_t IslandEvent::PriceOf(int32_t node) {
  auto row = DecorationConfigManager::Instance().GetItemConfig(ItemOf(node));
  return row ? row->price : -1;
}
bool IslandEvent::IsOwned(int32_t node) {
  auto point = DecoManager::Instance()->FindNode(node);
  auto item = point ? point->Item(ItemOf(node)) : nullptr;
  return item && item->IsOwned();
}
bool IslandEvent::IsDone(const IslandDecorationStage& stage) const {
  return std::ranges::all_of(stage.ItemIds, &IslandEvent::IsOwned);
}
size_t IslandEvent::Current() const {
  return size_t(std::ranges::find_if(Stages(), [&](auto& stage) { return !IsDone(stage); }) - Stages().begin());
}
int32_t IslandEvent::Owned() const {
  int32_t owned = 0;
  for (auto& stage : Stages()) owned += int32_t(std::ranges::count_if(stage.ItemIds, &IslandEvent::IsOwned));
  return owned;
}
int32_t IslandEvent::Nodes() const {
  int32_t all = 0;
  for (auto& stage : Stages()) all += int32_t(stage.ItemIds.size());
  return all;
}
int32_t IslandEvent::Affordable() const {
  if (const size_t at = Current(); at < Stages().size())
    for (int32_t node : Stages()[at].ItemIds)
      if (!IsOwned(node) && PriceOf(node) <= Tokens()) return node;
  return 0;
}

// Returns what has been paid on this island, over all runs. Whatever is built between two runs, or after the claim
// time, is therefore paid by the next run. Older saves have no such history. It is then taken from the record of the
// present run or, without one, from what is already built.
Ref<StorageIslandHistory> IslandEvent::History() const {
  auto& islands = HistoryData().islands;
  if (auto known = islands.Get(Base().AreaId)) return known;
  auto history = islands.GetOrAdd(Base().AreaId);
  const auto present = IslandDecorationRecords().Get(EventKey(Run().id));
  for (auto& stage : Stages())
    if (present ? present->stageRewardRecord.Contains(stage.Id) : IsDone(stage)) history->stages.Add(stage.Id);
  history->finished = present ? *present->isFinalRewardGet : Current() == Stages().size();
  history->badgeShown = present ? *present->isFinalBadgeGet : *history->finished;
  return history;
}
Ref<StorageActivityIslandDecoration> IslandEvent::Record() const {
  const auto history = History();
  return RecordIn(IslandDecorationRecords(), [&](StorageActivityIslandDecoration& fresh) {
    for (auto& stage : Stages())
      for (int32_t node : stage.ItemIds)
        if (IsOwned(node)) fresh.decorationRecord.Add(node);
    for (int32_t stage : history->stages) fresh.stageRewardRecord.Add(stage);
    fresh.isFinalRewardGet = fresh.isFinalBadgeGet = *history->finished;
    if (!history->finished || history->badgeShown) return;
    history->badgeShown = true;
    ShowLater({{Base().FinalRewardBadgeID, 1}});
  });
}
void IslandEvent::OnEachList() {
  GrantFinished();
  ShowLater(TakeFinished().items);
}
void IslandEvent::OnNode(int32_t node) {
  // The first building begins the island's history. Otherwise the first run would regard everything that new players
  // have built before it as paid.
  auto& area = DecoManager::Instance()->FindNode(node)->Area();
  int32_t built = 0;
  if (area.IsIsland()) area.EachNode([&](DecoNode& point) { built += IsOwned(point.Id()); });
  if (built == 1) HistoryData().islands.GetOrAdd(area.Id());
  for (auto& stage : Stages())
    if (std::ranges::find(stage.ItemIds, node) != stage.ItemIds.end()) return GrantFinished();
}
void IslandEvent::GrantFinished() {
  if (!HasTables() || !(IsOpen() || InReward())) return;
  auto record = Record();
  auto history = History();
  auto pay = [&](std::vector<ItemData> items, Reason reason, std::string data) {
    items = CommonUtils::AddRewards(items, {.reason = reason, .data1 = std::move(data)});
    finished_.items.insert(finished_.items.end(), items.begin(), items.end());
  };
  for (auto& stage : Stages()) {
    for (int32_t node : stage.ItemIds)
      if (IsOwned(node) && !record->decorationRecord.Contains(node)) record->decorationRecord.Add(node);
    if (!IsDone(stage) || history->stages.Contains(stage.Id)) continue;
    history->stages.Add(stage.Id);
    record->stageRewardRecord.Add(stage.Id);  // for older versions of the game, which don't know the history
    finished_.stages.push_back(stage.Id);
    const auto items = ItemsOf(stage.RewardIds, stage.RewardCnts);
    pay(items, Reason::MysteriousIslandStageReward, std::to_string(stage.Id));
    BiUtil::SendGameEvent(BiUtil::GameEventMysteriousIslandStageReward, stage.Id, ItemsAsText(items));
  }
  if (Current() < Stages().size() || record->isFinalRewardGet) return;
  record->isFinalRewardGet = history->finished = true;
  record->isFinalBadgeGet = history->badgeShown = false;
  finished_.island = true;
  pay(FinalRewards(), Reason::MysteriousIslandFinalReward, "");
  const ItemData badge{Base().FinalRewardBadgeID, 1}, got = CommonUtils::AddReward(badge, {});
  if (got != badge) {  // the player already had it
    finished_.items.push_back(got);
    SetBadgeShown();
  }
  BiUtil::SendGameEvent(BiUtil::GameEventMysteriousIslandFinalReward, ItemsAsText(FinalRewards()));
}
std::vector<ItemData> IslandEvent::FinalRewards() const {
  return ItemsOf(Base().FinalRewardIDs, Base().FinalRewardNums);
}
bool IslandEvent::BadgeWaits() const { return Record()->isFinalRewardGet && !Record()->isFinalBadgeGet; }
void IslandEvent::SetBadgeShown() { Record()->isFinalBadgeGet = History()->badgeShown = true; }

// --- tokens

int32_t IslandEvent::Tokens() const { return int32_t(Currency::Get().Amount(season_.token)); }
void IslandEvent::GiveFirstTokens() {
  if (Record()->isTokenGifted) return;
  Record()->isTokenGifted = true;
  Currency::Get().Add(season_.token, Base().GiftTokens, {.reason = Reason::MysteriousIsland});
}
std::vector<int32_t> IslandEvent::Pays() const {
  std::vector<int32_t> pays;
  for (auto& row : pays_.Rows())
    if (pays.size() <= kMostWins) pays.push_back(row.Multiple);
  return pays;
}
int32_t IslandEvent::NextPay() const { return Payable(LevelPay(Pays(), streak_.Current())); }
int32_t IslandEvent::Payable(int32_t pay) const {
  return season_.daily ? std::min(pay, std::max(0, Base().DailyTokenLimit - WonToday())) : pay;
}
int32_t IslandEvent::Streak(bool ofLevel) const { return ofLevel ? streak_.Before() : streak_.Current(); }
int32_t IslandEvent::WonToday() const { return Record()->todayGetTokenNum; }
bool IslandEvent::RunsTomorrow() const { return LeftMs() > int64_t(CrossDaysModel::Instance()->GetTodayLeftTime()); }
bool IslandEvent::CountsLevels() const { return IsOpen() && (!season_.daily || WonToday() < Base().DailyTokenLimit); }
int32_t IslandEvent::LastGain() const { return HasTables() && IsOpen() ? *Record()->lastAddScore : 0; }

void IslandEvent::OnLevelBegins(const PlayedLevel&) {
  Record()->lastAddScore = 0;
  if (!CountsLevels()) streak_.RiskNothing();
}
// The level that opened the event doesn't count.
void IslandEvent::OnLevelWon(const PlayedLevel& level) {
  if (!season_.daily && IsOpen()) GameBIManager::Instance()->LevelInfo().set_island_coin(uint32_t(Streak(false)));
  if (!CountsLevels() || level.index < UnlockLevel()) return;
  auto record = Record();
  const int32_t won = NextPay();
  streak_.AddWin(kMostWins);
  if (season_.daily) record->todayGetTokenNum += won;
  record->lastAddScore = won;
  gained_ += won;
  Currency::Get().Add(season_.token, won, {.reason = Reason::MysteriousIsland, .data1 = std::to_string(level.index)});
}

// --- at home

void IslandEvent::OnNewDay() {
  Record()->todayPopup = false;
  Record()->todayGetTokenNum = 0;
  EventDispatcher::Instance().DispatchEvent(EventName::IslandDecorationForceRefresh);
}
IslandEvent::Due IslandEvent::DueAtHome() const {
  if (!IsOpen() && !InReward()) return Due::Nothing;
  auto record = Record();
  if (!record->firstPopup) return Due::First;
  if (BadgeWaits()) return Due::Reward;
  return IsOpen() && !record->todayPopup && Affordable() ? Due::Today : Due::Nothing;
}
void IslandEvent::OnShown(Due why) {
  auto record = Record();
  if (!record->firstPopup) BiUtil::SendGameEvent(BiUtil::GameEventMysteriousIslandFirstShow);
  record->firstPopup = true;
  if (why == Due::First || why == Due::Today) record->todayPopup = true;
  if (why != Due::First)
    BiUtil::SendGameEvent(BiUtil::GameEventMysteriousIslandShow, why == Due::Nothing ? "click" : "pop", Owned());
}
