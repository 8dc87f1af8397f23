#include "pvp/event/duel_event.h"

#include <algorithm>
#include <climits>

#include "config/hub/modules/pvp.h"
#include "config/rewards.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/pvp.h"
#include "core/events/told.h"
#include "core/game.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/services/team_service.h"
#include "core/settings/configuration_controller.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "items/item_text.h"
#include "items/player_info.h"
#include "items/rewards.h"
#include "launch/detect_net_system.h"
#include "net/network_system.h"
#include "net/protocol/pvp_api.pb.h"
#include "progress/clock.h"
#include "pvp/duel/duel_param.h"
#include "storage/activity.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_SYSTEM(PVPActivityController);

namespace {
constexpr double kEnter = 700, kCancel = 2000, kLeave = 1000;  // ms
constexpr double kOwed = 5;                                    // seconds
constexpr uint32_t kPopUp = 300;  // seconds between two invitations, if the event doesn't define PopCd

int32_t Clamped(const std::vector<int32_t>& list, int32_t at) {
  return list.empty() ? 0 : list[std::min(size_t(std::max(at, 0)), list.size() - 1)];
}
void Wear(MatchInfo& info, const std::string& look) {
  if (look.empty()) return;
  const auto seen = CommonUtils::DeserializePlayerExtraInfo(look);
  info.avatar = seen.avatar, info.avatarFrame = seen.avatarFrame, info.badge = seen.badge;
  info.nameEffectEndTime = seen.nameEffectEndTime;
}
BiUtil::ItemChangeReasonArgs Reason(const char* what, const DuelEntry& entry) {
  return {.reason = BiUtil::ItemChangeReason::BattlePvp,
          .data1 = what,
          .data2 = std::to_string(entry.opponent.playerId),
          .data3 = std::to_string(entry.number)};
}
void Pay(int32_t coins, const char* what, const DuelEntry& entry) {
  Currency::Get().Add(ResourceId::Coin, coins, Reason(what, entry));
}
Ref<StorageActivityPVP> RecordOf(const DuelEntry& entry) { return PvpRecords().Get(EventKey(entry.event)); }

}  // namespace

MatchInfo OwnInfo() {
  MatchInfo info{.playerId = GetStorage<StorageCommon>().playerId, .playerName = Team::Get().PlayerName()};
  Wear(info, Team::Get().PlayerLook());
  return info;
}

// --- the event

PVPActivityController::PVPActivityController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_PVP) {
  ranks.Told.Add({this, [this] {
                    Record()->inRank = true;
                    if (!ranks.HasUnconfirmedResults()) Record()->untold = 0;
                  }});
  ranks.Came.Add({this, [this] {
                    if (!ranks.HasOwn()) return;
                    Record()->inRank = true;
                    Record()->score = ranks.Known().Own().score;
                  }});
}
bool PVPActivityController::AreTablesValid() const {
  auto& base = base_.First();
  return !base.WinstreakScores.empty() && !base.WinstreakCoin.empty();
}
bool PVPActivityController::ForThisPlayer() const {
  auto group = PVPUserGroupConfig::Model::Instance().Group();
  return group && group->Show;
}
bool PVPActivityController::IsOpen() const { return ForThisPlayer() && LiveEvent::IsOpen(); }
bool PVPActivityController::InReward() const { return ForThisPlayer() && LiveEvent::InReward(); }
Ref<StorageActivityPVP> PVPActivityController::Record() const {
  return RecordIn(PvpRecords(), [](StorageActivityPVP&) {});
}
void PVPActivityController::OnListed() {
  if (std::exchange(listed_, Run().id) != Run().id) ranks.Forget();
}
void PVPActivityController::OnEachList() {
  if (Record()->untold && !ranks.HasUnconfirmedResults())
    ranks.Report(Record()->untold > 0);  // the server may not have this result yet
  if (Record()->inRank && !ranks.HasOwn()) ranks.List().Detach();
}
RowRef<PVPRobot> PVPActivityController::RobotOf(int32_t difficulty) const {
  auto row = robot_.Find(&PVPRobot::Order, difficulty);
  return row ? row : RowRef<PVPRobot>(&robot_.First());
}
int32_t PVPActivityController::ScoreOf(int32_t streak) const { return Clamped(Base().WinstreakScores, streak); }
int32_t PVPActivityController::StreakPrice(int32_t streak) const { return Clamped(Base().WinstreakCoin, streak); }
bool PVPActivityController::CanPlay() const { return IsOpen() && Record()->matchSucCnt < Base().DayLimit; }
bool PVPActivityController::HasAnother() const {
  const bool tomorrow = LeftMs() > int64_t(CrossDaysModel::Instance()->GetTodayLeftTime());
  return IsOpen() && (CanPlay() || tomorrow);
}
bool PVPActivityController::CheckPopUp(LobbyTurn turn) {
  if (!IsOpen()) return false;
  const uint64_t now = ServerTime::Get().NowMs();
  const uint32_t pause = Base().PopCd > 0 ? uint32_t(Base().PopCd) : kPopUp;
  if (now - Record()->lastAutoPopTime < pause * 1000ull ||
      !UIViewSystem::Instance()->Open("PvPMatchEntranceView", std::make_shared<UIViewParam>(std::move(turn))))
    return false;
  Record()->lastAutoPopTime = now;
  return true;
}

// --- the search for an opponent

bool PVPActivityController::Search(Callback<void()> found) {
  if (searches_) return false;
  searches_ = true;
  givesUp_ = false;
  entry_.opponent = {};
  found_ = std::move(found);
  const uint64_t now = ServerTime::Get().NowMs();
  auto record = Record();
  const bool robots = record->matchRobotCnt < Base().SpareRobot && now - robotAt_ >= uint64_t(Base().RobotCD) * 1000;
  ask_ = std::make_shared<wire::CStartMatch>();
  ask_->set_score(record->score);
  ask_->set_name(Team::Get().PlayerName());
  ask_->set_win_count(record->winstreakCnt);
  ask_->set_win_streak(record->realWinStreakCnt);
  ask_->set_activity_id(Run().id);
  ask_->set_play_count(GetStorage<StorageActivity>().historyData.pvpPlayCount);
  ask_->set_no_robot(!robots);
  ask_->set_player_extra(Team::Get().PlayerLook());
  DetectNetSystem::Instance()->Open(ESessionType::EST_C2Match);
  auto& settings = ConfigurationController::Instance();
  auto& line = NetworkSystem::Instance()->CreateSession(ESessionType::EST_C2Match, settings.APIServerURL(),
                                                        settings.APIServerSecret(), "/pvp/match/socket.io/");
  line.RegisterPushMsg({this, &PVPActivityController::OnPush});
  line.OnConnected.Add({this, &PVPActivityController::OnConnected});
  return true;
}
void PVPActivityController::OnConnected(WebSocketSession& line) { Ask(&line).Detach(); }
// Waits up to kOwed seconds until the server has the last result, because it applies a result to the latest duel that
// it has started.
Task<> PVPActivityController::Ask(Ref<WebSocketSession> line) {
  co_await Until(
      [this, until = Time().realNow + kOwed] { return !ranks.HasUnconfirmedResults() || Time().realNow > until; });
  if (givesUp_ || !line) co_return;
  fightUrl_.clear();
  NetworkSystem::Instance()->Send(ESessionType::EST_C2Match, *ask_);
}
void PVPActivityController::OnPush(const wire::CommonServerPushPackage& package) {
  wire::PMatchSuccess match;
  if (givesUp_ || package.type() != "PMatchSuccess" || !match.ParseFromString(package.data())) return;
  MatchInfo other{.isRobot = match.is_robot(), .levelId = match.level_id()};
  fightUrl_ = match.room_address();
  if (other.isRobot) {
    other.playerId = match.robot_id();
    other.playerName = match.robot_name();
    other.robotDifficlty = match.robot_difficulty();
    other.winStreakCnt = Chance().Range(0, int32_t(Base().WinstreakScores.size()));
    Wear(other, match.robot_extra());
  } else {
    auto known =
        std::ranges::find_if(match.players(), [](auto& player) { return player.player_id() != OwnInfo().playerId; });
    if (known == match.players().end()) return;
    other.playerId = known->player_id();
    other.playerName = known->name();
    other.winStreakCnt = known->win_count();
    Wear(other, known->extra());
  }
  entry_.opponent = other;
  DebugUtil::Log("[MatchSession] {0} {1}, RobotDifficulty：{2}, url: {3}",
                 other.isRobot ? "超时匹配一个机器人" : "匹配上了一个真人", other.playerId, other.robotDifficlty,
                 fightUrl_);
  std::exchange(found_, nullptr)();
}
void PVPActivityController::CancelSearch() {
  found_ = nullptr;
  if (!searches_ || std::exchange(givesUp_, true)) return;
  NetworkSystem::Instance()->Send(ESessionType::EST_C2Match, wire::CCancelMatch());
  CloseSearchLater().Detach();
}
Task<> PVPActivityController::CloseSearchLater() {
  co_await Milliseconds(kCancel);
  if (givesUp_) CloseSearch();
}
void PVPActivityController::CloseSearch() {
  if (!std::exchange(searches_, false)) return;
  NetworkSystem::Instance()->DestorySession(ESessionType::EST_C2Match);
  DetectNetSystem::Instance()->Close();
}

// --- a duel

Task<> PVPActivityController::Enter() {
  CloseSearch();
  auto record = Record();
  auto& history = GetStorage<StorageActivity>().historyData;
  ++history.pvpPlayCount;
  ++record->matchSucCnt;
  ++record->matchSucTotalCnt;
  if (entry_.opponent.isRobot) {
    robotAt_ = ServerTime::Get().NowMs();
    ++record->matchRobotCnt;
  } else {
    record->inRank = true;
  }
  entry_ = {.opponent = entry_.opponent,
            .event = Run().id,
            .streak = record->winstreakCnt,
            .real = record->realWinStreakCnt,
            .number = record->matchSucTotalCnt};
  shownStreak_ = entry_.streak;
  TakeEntry();
  co_await Milliseconds(kEnter);
  auto param = std::make_shared<FsmParamPVP>();
  param->level = entry_.opponent.levelId;
  param->layoutCfg = *Config::PVPConfigManager::Instance()->GetLayout(param->level);
  param->isRobot = entry_.opponent.isRobot;
  Main::Game()->Fsm().ChangeState(FsmStateType::PVP, param);
}
void PVPActivityController::TakeEntry() {
  if (!std::exchange(entry_.booked, false)) return;
  const int32_t coins = Base().CostCoin;
  entry_.paid = Currency::Get().Cost(ResourceId::Coin, coins, Reason("ticket", entry_)) ? coins : 0;
  auto record = RecordOf(entry_);
  if (!record) return;
  record->winstreakCnt = 0;
  record->realWinStreakCnt = entry_.real >= 1 ? -1 : entry_.real - 1;
}
void PVPActivityController::Refund() {
  if (std::exchange(entry_.booked, true)) return;
  if (entry_.paid) Pay(entry_.paid, "ticket", entry_);
  if (auto record = RecordOf(entry_)) record->winstreakCnt = entry_.streak, record->realWinStreakCnt = entry_.real;
}
void PVPActivityController::Book(bool won) {
  if (std::exchange(entry_.booked, true) || !won) return;
  const int32_t coins = Base().RewardCoin, score = ScoreOf(entry_.streak);
  BiUtil::SendGameEvent(BiUtil::GameEventBattlePvpReward, Format(R"({{"id":1,"cnt":{0}}})", coins), "1");
  Pay(coins, "get", entry_);
  auto record = RecordOf(entry_);
  if (!record) return;  // another run has begun since
  BiUtil::SendItemChangeEvent(BiUtil::Item::ActivityPvp, score, score + record->score,
                              {.reason = BiUtil::ItemChangeReason::BattlePvpScore, .data1 = "get"});
  record->winstreakCnt = entry_.streak + 1;
  record->realWinStreakCnt = entry_.real < 0 ? 1 : entry_.real + 1;
  EventDispatcher::Instance().DispatchEvent(EventName::PVP_WIN);
}
Completion<bool> PVPActivityController::Report(bool won) {
  if (auto record = RecordOf(entry_)) record->untold = won ? 1 : -1;
  return ranks.Report(won);
}
// Books a win that was decided at the moment when the player left.
void PVPActivityController::OnLastWord(const wire::CommonServerPushPackage& package) {
  wire::PBattleOver over;
  if (package.type() == "PBattleOver" && over.ParseFromString(package.data()) && over.winner_id() == OwnInfo().playerId)
    Book(true);
}
void PVPActivityController::CloseFight() { CloseFightLater().Detach(); }
Task<> PVPActivityController::CloseFightLater() {
  auto line = NetworkSystem::Instance()->GetSession(ESessionType::EST_C2Fight);
  if (!line) co_return;
  line->UnRegisterPushMsg();
  line->RegisterPushMsg({this, &PVPActivityController::OnLastWord});
  co_await Milliseconds(kLeave);
  if (NetworkSystem::Instance()->GetSession(ESessionType::EST_C2Fight) != line) co_return;
  NetworkSystem::Instance()->DestorySession(ESessionType::EST_C2Fight);
  if (!searches_) DetectNetSystem::Instance()->Close();  // otherwise, it is watching the next search
}

// --- the streak

void PVPActivityController::ShowStreak() { shownStreak_ = Record()->winstreakCnt; }
bool PVPActivityController::KeepStreak() {
  const int32_t price = StreakPrice(shownStreak_);
  if (price > 0 && !Currency::Get().Cost(ResourceId::Coin, price,
                                         {.reason = BiUtil::ItemChangeReason::BattlePvp,
                                          .data1 = "winstreak",
                                          .data3 = std::to_string(entry_.number)}))
    return false;
  Record()->winstreakCnt = shownStreak_;
  EventDispatcher::Instance().DispatchEvent(EventName::PVPSaveWinstreak);
  return true;
}

// --- the ranking

RowRef<PVPRank> PVPActivityController::RewardOf(int32_t rank) const {
  auto row = rank_.Find(&PVPRank::Order, rank);
  return row || rank_.Rows().empty() ? row : RowRef<PVPRank>(&rank_.Rows().back());
}
std::vector<ItemData> PVPActivityController::ItemsOf(const PVPRank& row) {
  if (row.RewardIds.size() != row.RewardCnts.size())
    LogFault(Format("the duel's prizes for place {0} lack items or counts", row.Order));
  return Rewards(row.RewardIds, row.RewardCnts);
}
bool PVPActivityController::HasReward() const {
  if (!InReward() || Record()->claimedReward || !ranks.HasOwn()) return false;
  const auto row = RewardOf(ranks.Known().Own().rank);
  return row && !row->RewardIds.empty();
}
std::vector<ItemData> PVPActivityController::ClaimReward() {
  if (!HasReward()) return {};
  Record()->claimedReward = true;
  const auto& own = ranks.Known().Own();
  auto items =
      CommonUtils::AddRewards(ItemsOf(*RewardOf(own.rank)), {.reason = BiUtil::ItemChangeReason::BattlePvpRewards,
                                                             .data1 = std::to_string(own.rank),
                                                             .data2 = std::to_string(own.score)});
  BiUtil::SendGameEvent(BiUtil::GameEventBattlePvpReward, ItemsText(items), "2", own.rank, own.score);
  EventDispatcher::Instance().DispatchEvent(EventName::PVPClaimReward);
  return items;
}
