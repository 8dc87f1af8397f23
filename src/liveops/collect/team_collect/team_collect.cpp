#include "liveops/collect/team_collect/team_collect.h"

#include <algorithm>
#include <limits>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/match.h"
#include "core/events/team.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "core/services/team_service.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "liveops/framework/activity_model.h"
#include "liveops/framework/draws.h"
#include "modes/match/game_bi_manager.h"
#include "net/api_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "net/protocol/team_api.pb.h"
#include "progress/match_model.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(CollectGuildController);

namespace {

StorageActivityCollectGuild& Record() { return CollectGuildRecord(); }
int32_t Clamped(int64_t count) { return int32_t(std::clamp<int64_t>(count, 0, std::numeric_limits<int32_t>::max())); }
void NotifyRefresh() { EventDispatcher::Instance().DispatchEvent(EventName::CollectGuildRefresh); }

}  // namespace

void CollectGuildController::Init() {
  auto& bus = EventDispatcher::Instance();
  for (std::string_view gone :
       {std::string_view(TeamLeaveSuccessEvent::kName), std::string_view(EventName::TEAM_KICK_OUT)})
    bus.AddEventListener(gone, this, &CollectGuildController::OnNoTeam);
  for (auto come : {TeamCreateEvent::kName, TeamJoinTeamSuccessEvent::kName})
    bus.AddEventListener(come, this, &CollectGuildController::OnTeam);
  KeepUp().Detach();
}
bool CollectGuildController::AreTablesValid() const {
  auto& base = base_.First();
  int32_t before = 0;
  for (auto& box : boxes_.Rows()) {
    if (box.CollectNum <= before || box.RewardID.size() != box.RewardCnt.size()) return false;
    before = box.CollectNum;
  }
  return boxes_.Rows().size() == kBoxes && !base.ItemRandomCnt.empty() &&
         base.ItemRandomCnt.size() == base.ItemRandomWeight.size();
}

// --- times

void CollectGuildController::OnListed() {
  Begin();
  Synchronize().Detach();
}
void CollectGuildController::Begin() {
  auto& record = Record();
  if (!HasTables() || *record.showId == Run().id || (RewardLeftMs() > 0 && CanClaim())) return;
  if (record.showId->empty()) BiUtil::SendGameEvent(BiUtil::GameEventStarTeamChestFirst);
  record.leave = false;
  record.showId = Run().id;
  record.popup = false;
  record.collectNum = 0;
  record.totoalCollectNum = 0;
  record.memberInfo.Clear();
  record.claimedId = 0;
  record.startTime = std::to_string(Run().start);
  record.endTime = std::to_string(Run().end);
  record.rewardEndTime = std::to_string(Run().rewardEnd);
  members_.clear();
}
bool CollectGuildController::TakesPart() const {
  auto& record = Record();
  auto& base = base_.First();
  return HasTables() && known_ == *record.showId && Team::Get().HasTeam() && !record.leave &&
         record.claimedId < kBoxes && ActivityModel::CheckOpenType(base.OpenType, base.OpenTypeParam);
}
bool CollectGuildController::IsInCollecting() const {
  return TakesPart() && IsActiveBetween(TimeOf(Record().startTime), TimeOf(Record().endTime));
}
bool CollectGuildController::InReward() const {
  return TakesPart() && IsActiveBetween(TimeOf(Record().endTime), TimeOf(Record().rewardEndTime));
}
bool CollectGuildController::IsOpen() const { return IsInCollecting() || (InReward() && CanClaim()); }
int64_t CollectGuildController::LeftMs() const {
  return std::max<int64_t>(0, int64_t(TimeOf(Record().endTime) - ServerTime::Get().NowMs()));
}
int64_t CollectGuildController::RewardLeftMs() const {
  return std::max<int64_t>(0, int64_t(TimeOf(Record().rewardEndTime) - ServerTime::Get().NowMs()));
}
bool CollectGuildController::PopsUp() const { return IsOpen() && !Record().popup && IsJustWinInTMatch(); }
void CollectGuildController::OnPopped() { Record().popup = true; }

// --- boxes

int32_t CollectGuildController::Target() const {
  return HasTables() ? boxes_.Rows()[size_t(std::clamp(Claimed(), 0, kBoxes - 1))].CollectNum : 0;
}
float CollectGuildController::Part() const {
  if (!HasTables()) return 0;
  const int32_t box = std::clamp(Claimed(), 0, kBoxes - 1);
  const int32_t before = box ? boxes_.Rows()[size_t(box) - 1].CollectNum : 0;
  return std::clamp(float(Total() - before) / float(Target() - before), 0.f, 1.f);
}
float CollectGuildController::TotalPart() const {
  float part = 0;
  int32_t before = 0;
  for (auto& box : boxes_.Rows()) {
    part += std::clamp(float(Total() - before) / float(box.CollectNum - before), 0.f, 1.f) / float(kBoxes);
    before = box.CollectNum;
  }
  return part;
}
std::vector<ItemData> CollectGuildController::BoxItems(int32_t box) const {
  if (box < 0 || size_t(box) >= boxes_.Rows().size()) return {};
  auto& row = boxes_.Rows()[size_t(box)];
  return ItemsOf(row.RewardID, row.RewardCnt);
}
// Boxes that the team has filled while the player was a member remain theirs after they leave.
bool CollectGuildController::CanClaim() const {
  return HasTables() && (Team::Get().HasTeam() || Left()) && Claimed() < kBoxes && Total() >= Target();
}
std::vector<ItemData> CollectGuildController::Claim() {
  if (!CanClaim()) return {};
  auto items = BoxItems(Claimed());
  Record().claimedId = Claimed() + 1;
  items = CommonUtils::AddRewards(items, {.reason = BiUtil::ItemChangeReason::TeamChest});
  if (*Record().showId != Run().id && !CanClaim()) {
    Begin();
    Synchronize().Detach();
  }
  NotifyRefresh();
  return items;
}

// --- levels

void CollectGuildController::OnLevelBegins(const PlayedLevel&) {
  auto& base = base_.First();
  const int32_t count = IsInCollecting() ? base.ItemRandomCnt[size_t(DrawWeighted(base.ItemRandomWeight))] : 0;
  pieces_.Drop(*this, ItemId(), count, 1);
  auto row = GameConfigManager::Instance()->GetItem(ItemId());
  if (count <= 0 || !row) return;
  ShowFlyingPiece(LobbyTurn([toy = row->MatchItemId] {
    TMatchTripleBoostHandleEvent arrived;
    arrived.id = toy;
    arrived.cnt = 1;
    EventDispatcher::Instance().DispatchEvent(arrived);
  }));
}
void CollectGuildController::OnLevelWon(const PlayedLevel& level) {
  if (!IsInCollecting()) return;
  GameBIManager::Instance()->LevelInfo().set_team_chest_count(LevelPieces::CollectedSoFar(ItemId()));
  const int32_t count = pieces_.Won(*this, ItemId(), level);
  if (count <= 0) return;
  AddCollectNum(count);
  gained_ += count;
}
// Nothing counts while a full box of the previous run is waiting to be claimed.
void CollectGuildController::AddCollectNum(int32_t count) {
  auto& record = Record();
  if (!HasTables() || *record.showId != Run().id) return;
  record.collectNum = Clamped(int64_t(record.collectNum) + count);
  record.totoalCollectNum = Clamped(int64_t(record.totoalCollectNum) + count);
  Synchronize().Detach();
}

// --- the team

int64_t CollectGuildController::Me() { return int64_t(*GetStorage<StorageCommon>().playerId); }
void CollectGuildController::OnTeam() {
  if (!HasTables() || Left()) return;
  Begin();
  Synchronize().Detach();
}
// A player who leaves a team during a run can no longer take part in it, even in another team.
void CollectGuildController::OnNoTeam() {
  Record().leave = ServerTime::Get().NowMs() >= TimeOf(Record().startTime);
  NotifyRefresh();
}
Task<> CollectGuildController::KeepUp() {
  for (;;) {
    co_await Seconds(60);
    Begin();  // in case the previous run has ended with a box unclaimed
    const bool counts = RewardLeftMs() > 0 && (Claimed() < kBoxes || Missing() > 0);
    if (HasTables() && !Left() && counts) Synchronize().Detach();
  }
}
int32_t CollectGuildController::Missing() const {
  return Record().collectNum - Record().memberInfo.Get(std::to_string(Me()), 0);
}
// Asks for the server's count before adding to it, because the answer to the last addition may have been lost.
Task<> CollectGuildController::Synchronize() {
  if (asking_) co_return void(again_ = true);
  asking_ = true;
  auto& api = APIManager::Instance();
  do {
    again_ = false;
    const std::string run = Record().showId;
    const int64_t team = Team::Get().TeamId();
    if (!team || run.empty() || Left()) break;  // boxes of the player's next team aren't for them
    auto current = [&] { return run == *Record().showId && team == Team::Get().TeamId(); };
    wire::CGetTeamActivityInfo question;
    question.set_team_id(team);
    question.set_activity_id(run);
    const auto answer = co_await api.Ask(question);
    if (!answer) {
      DebugUtil::LogError("CGetTeamActivityInfo failed, errNo: {0}, errMsg: {1}", int(answer.code), answer.text);
      break;
    }
    if (!current()) {
      again_ = true;
      continue;
    }
    Take(answer->info());
    if (members_.contains(Me()) && Missing() <= 0) continue;
    wire::CUpdateTeamActivity news;
    news.set_team_id(team);
    news.set_activity_id(run);
    news.set_increment(std::max(0, Missing()));
    news.set_player_name(Team::Get().PlayerName());
    news.set_player_extra(Team::Get().PlayerLook());
    const auto taken = co_await api.Ask(news);
    if (!taken)
      DebugUtil::LogError("CUpdateTeamActivity failed, errNo: {0}, errMsg: {1}", int(taken.code), taken.text);
    else if (current())
      Take(taken->info());
  } while (again_);
  asking_ = false;
}
void CollectGuildController::Take(const wire::TeamActivityInfo& info) {
  auto& record = Record();
  members_.clear();
  for (auto& member : info.members())
    members_[member.player_id()] = {member.player_id(), member.name(),
                                    CommonUtils::DeserializePlayerExtraInfo(member.player_extra()),
                                    Clamped(member.progress())};
  for (size_t i = record.memberInfo.Count(); i-- > 0;) {
    int64_t id = 0;
    const std::string key = record.memberInfo.At(i).first;
    if (!ParseNumber(key, id) || !members_.contains(id)) record.memberInfo.Remove(key);
  }
  for (auto& [id, member] : members_) record.memberInfo.Set(std::to_string(id), member.collectNum);
  if (Missing() < 0) record.collectNum -= Missing();  // collected on another device
  record.totoalCollectNum = std::max(*record.totoalCollectNum, Clamped(info.progress()));
  known_ = *record.showId;
  NotifyRefresh();
}
std::vector<CollectGuildPlayerInfo> CollectGuildController::Members() const {
  auto all = members_;
  auto& me = all[Me()];
  me = {Me(), Team::Get().PlayerName(), CommonUtils::DeserializePlayerExtraInfo(Team::Get().PlayerLook()),
        std::max(me.collectNum, *Record().collectNum)};
  std::vector<CollectGuildPlayerInfo> sorted;
  for (auto& [id, member] : all) sorted.push_back(std::move(member));
  std::ranges::sort(sorted, [](auto& a, auto& b) {
    return a.collectNum != b.collectNum ? a.collectNum > b.collectNum : a.name < b.name;
  });
  return sorted;
}
