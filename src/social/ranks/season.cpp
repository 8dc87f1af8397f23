#include "social/ranks/season.h"

#include <algorithm>
#include <map>

#include "config/game_system_config_manager.h"
#include "config/localization_manager.h"
#include "core/composition.h"
#include "core/device/sdk_events.h"
#include "core/event_dispatcher.h"
#include "core/events/leader_board.h"
#include "core/events/team.h"
#include "core/join_lobby.h"
#include "core/services/account_service.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "core/subjects.h"
#include "core/time/units.h"
#include "engine/data/fields.h"
#include "engine/data/text.h"
#include "items/avatar_model.h"
#include "items/rewards.h"
#include "items/unseen.h"
#include "net/api_manager.h"
#include "net/protocol/team_api.pb.h"
#include "progress/clock.h"
#include "social/ranks/badge_views.h"
#include "social/team/team_manager.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"

using namespace engine;

GAME_SYSTEM(LeaderBoardManager);

namespace {

constexpr uint32_t kMost = 200;
constexpr std::string_view kPlayers = "player_global_";

int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }

// The extra data that the server stores with each row.
struct PlayerRankExtraInfo {
  uint64_t PlayerId = 0;
  std::string PlayerName;
  int64_t TeamId = 0;
  std::string TeamName;
  int32_t Badge = 0;
  std::string PlayerExtra;
};
SeasonRow Read(const wire::LeaderBoardEntry& entry) {
  PlayerRankExtraInfo extra;
  JsonReader in(entry.extra());
  ReadFields(&extra, FieldsOf<PlayerRankExtraInfo>(), in);
  SeasonRow row{.rank = int32_t(entry.rank()),
                .score = int64_t(entry.score()),
                .name = extra.PlayerName,
                .look = extra.PlayerExtra,
                .team = extra.TeamId,
                .teamName = extra.TeamName,
                .badge = extra.Badge};
  ParseNumber(entry.leader_board_entry_id(), row.id);
  return row;
}
// The player's own row, made from local data if the server's list doesn't include it.
SeasonRow OwnRow() {
  auto& team = TheTeam();
  return {.id = int64_t(*GetStorage<StorageCommon>().playerId),
          .name = team.PlayerName(),
          .look = team.PlayerLook(),
          .team = team.TeamId(),
          .teamName = team.TeamName(),
          .badge = team.Badge()};
}

class BoardMaker {
 public:
  template <class Entries>
  void Add(const Entries& entries) {
    for (auto& entry : entries) rows_[entry.rank()] = Read(entry);
    listed_ += uint32_t(entries.size());
  }
  SeasonBoard Make(const wire::LeaderBoardEntry* me, bool players) {
    SeasonBoard board;
    for (auto& [rank, row] : rows_)
      if (board.rows.size() < kMost) board.rows.push_back(std::move(row));
    const int64_t self = players ? int64_t(*GetStorage<StorageCommon>().playerId) : TheTeam().TeamId();
    for (size_t i = 0; i < board.rows.size(); ++i)
      if (board.rows[i].id == self) board.own = int32_t(i);
    if (board.own >= 0 || !players) return board;
    SeasonRow own = OwnRow();
    own.rank = int32_t(std::min(listed_, kMost)) + 1;
    if (me) own.score = int64_t(me->score());
    if (me && me->rank() > uint64_t(own.rank)) own.rank = int32_t(me->rank());
    board.own = int32_t(board.rows.size());
    board.rows.push_back(std::move(own));
    return board;
  }

 private:
  std::map<uint64_t, SeasonRow> rows_;
  uint32_t listed_ = 0;
};

int32_t SeasonOrder(std::string_view key) {
  const auto parts = Split(key, '_');
  int32_t year = 0, month = 0;
  if (parts.size() > 1) ParseNumber(parts[0], year), ParseNumber(parts[1], month);
  return year * 12 + month;
}

const bool joined = JoinLobby({.name = "Season", .prize = [](LobbyTurn turn) {
                                 return LeaderBoardManager::Instance()->TryBadge(std::move(turn));
                               }});

}  // namespace

void LeaderBoardManager::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.Listen(this, &LeaderBoardManager::OnKey);
  for (std::string_view event :
       {std::string_view(TeamCreateEvent::kName), std::string_view(TeamLeaveSuccessEvent::kName),
        std::string_view(TeamJoinTeamSuccessEvent::kName), std::string_view(EventName::TEAM_KICK_OUT),
        std::string_view(TeamModifyPlayerNameSuccessEvent::kName),
        std::string_view(TeamUpdatePlayerLevelSuccessEvent::kName)})
    bus.AddEventListener(event, this, &LeaderBoardManager::OnTeam);
  EventManager::Instance().Subscribe(this, &LeaderBoardManager::OnProfileReplaced);
  TimeTickModel::Instance()->Register({this, &LeaderBoardManager::OnTick});
}

// --- seasons

// The season "2026_10" begins in October.
std::string SeasonFame::Name() const {
  const auto parts = Split(key, '_');
  int32_t month = 0;
  if (parts.size() > 1) ParseNumber(parts[1], month);
  auto& texts = LocalizationManager::Instance();
  const std::string season =
      month % 3 == 1 ? texts.GetLocalizedString(Format("&key.LeaderBoardSeason_{0}", month / 3 + 1)) : "";
  return texts.GetLocalizedStringWithFormats("&key.LeaderBoardSeasonTime", {season, parts[0]});
}
void LeaderBoardManager::OnKey(const LeaderBoardUpdateSeasonKeyEvent& event) {
  SetKeys(event.CurrentSeasonKey, event.LastSeasonKey, event.CurrentSeasonEndTimestamp);
}
void LeaderBoardManager::SetKeys(const std::string& current, const std::string& last, int64_t end) {
  if (end) end_ = end;
  const bool same = (current.empty() || current == key_) && (last.empty() || last == lastKey_);
  if (same) return;
  const bool next = !key_.empty() && !current.empty() && key_ != current;
  const bool ended = !last.empty() && last != lastKey_, first = key_.empty() && !current.empty();
  if (!current.empty()) key_ = current;
  if (!last.empty()) lastKey_ = last;
  if (next) kept_ = {};
  if (first) {  // so that the lists are there when the player opens them
    for (auto list : {List::Global, List::Local, List::Teams}) Ask(list);
    Ask(List::Teams, true);
    AskFame();
  }
  if (ended) Ask(List::Global, true);  // a badge for the player may wait there
  Changed();
}
void LeaderBoardManager::OnProfileReplaced(const SDKEvents::ProfileReplacedEvent&) {
  kept_ = {};
  key_.clear();
  lastKey_.clear();
  nextKey_ = 0;
}
void LeaderBoardManager::OnTick() {
  // Request the last season's board again until the badge is settled, because the first request may have been lost.
  if (!lastKey_.empty() && Now() >= nextBadge_ && GetStorage<StorageGlobal>().avatarData.badgeSeason != lastKey_) {
    nextBadge_ = Now() + kMinuteMs;
    Ask(List::Global, true);
  }
  const bool due = key_.empty() || lastKey_.empty() || Now() >= end_;
  if (!due || Now() < nextKey_ || !Account::Get().HasLogin()) return;
  nextKey_ = Now() + kMinuteMs;
  AskKey().Detach();
}
Task<> LeaderBoardManager::AskKey() {
  if (const auto answer = co_await APIManager::Instance().Ask(wire::CGetSeasonKey()))
    SetKeys(answer->current_season_key(), answer->last_season_key(), answer->current_season_end_timestamp());
}
void LeaderBoardManager::OnTeam() {
  for (size_t i = 0; i < kLists; ++i) kept_[i].nextAsk = 0;
}

// --- boards

void LeaderBoardManager::Ask(List list, bool last) {
  auto& kept = State(list, last);
  if (kept.asking || Now() < kept.nextAsk) return;
  kept.asking = true;
  kept.failed = false;
  Load(list, last).Detach();
}
Task<> LeaderBoardManager::Load(List list, bool last) {
  if (key_.empty()) co_await AskKey();
  const std::string season = last ? lastKey_ : key_;
  std::optional<SeasonBoard> board;
  std::optional<wire::LeaderBoardEntry> me;
  if (list == List::Local) {
    wire::CGetLocalLeaderBoard ask;
    ask.set_country_code(*GetStorage<StorageCommon>().country);
    ask.set_limit(kMost);
    if (const auto answer = co_await APIManager::Instance().Ask(ask)) {
      BoardMaker made;
      for (auto& [country, rows] : answer->leader_boards()) made.Add(rows.leader_board_entries());
      if (answer->has_me()) me = answer->me();
      board = made.Make(me ? &*me : nullptr, true);
    }
  } else if (!season.empty()) {
    wire::CGetLeaderBoard ask;
    ask.set_leader_board_id((list == List::Teams ? "team_" : std::string(kPlayers)) + season);
    ask.set_limit(kMost);
    if (const auto answer = co_await APIManager::Instance().Ask(ask)) {
      BoardMaker made;
      made.Add(answer->leader_board_entries());
      if (answer->has_me()) me = answer->me();
      board = made.Make(me ? &*me : nullptr, list == List::Global);
      // An empty list tells nothing, not even about the player, so keep the previous board.
      if (answer->leader_board_entries().empty()) board = State(list, last).board, me.reset();
    }
  }
  auto& kept = State(list, last);
  kept.asking = false;
  if (season != (last ? lastKey_ : key_)) co_return;
  kept.failed = !board;
  if (!board) co_return Changed();
  kept.nextAsk = Now() + (last ? kDayMs : kMinuteMs);
  kept.board = std::move(*board);
  BookBadge();
  if (me)
    BiUtil::SendGameEvent(BiUtil::GameEventClickTopPlayers, me->rank(), me->score(),
                          list == List::Local ? "local" : "global");
  Changed();
}
void LeaderBoardManager::AskFame() { LoadFame().Detach(); }
Task<> LeaderBoardManager::LoadFame() {
  const auto answer = co_await APIManager::Instance().Ask(wire::CGetHallOfFame());
  if (!answer || answer->entries().empty()) co_return;
  std::map<int32_t, SeasonFame, std::greater<>> seasons;
  for (auto& entry : answer->entries()) {
    const std::string key = Replace(entry.season_key(), kPlayers, "");
    auto& season = seasons[SeasonOrder(key)];
    if (!season.best.empty()) continue;
    season.key = key;
    for (auto& one : entry.top_entries()) season.best.push_back(Read(one));
  }
  fame_.clear();
  for (auto& [order, season] : seasons) fame_.push_back(std::move(season));
  Changed();
}

// --- badges

// Returns the badges of a season, or null. After the last season of the table, its rows repeat from the first.
static const LeaderBoardSeasonRewards* BadgesOf(std::string_view season) {
  auto& tables = *GameSystemConfigManager::Instance();
  const auto& rows = tables.LeaderBoardSeasonRewardsList();
  const int32_t later = rows.empty() ? 0 : (SeasonOrder(season) - SeasonOrder(rows.back().SeasonKey)) / 3;
  if (later > 0) return &rows[size_t(later - 1) % rows.size()];
  return tables.GetLeaderBoardSeasonRewardsConfig(season).get();
}
const LeaderBoardSeasonRewards* LeaderBoardManager::Badges() const { return BadgesOf(key_); }
bool LeaderBoardManager::ShowHelp() { return Badges() && UIViewSystem::Instance()->Open("LeaderBoardBadgeHelpView"); }
static const Unseen kWon{"SeasonBadge"};
void LeaderBoardManager::BookBadge() {
  const auto* row = BadgesOf(lastKey_);
  const auto* own = Board(List::Global, true).Own();
  // Players who haven't played are placed last, which may be a good rank on a short list. They get no badge.
  if (!row || !own || own->score <= 0 || !AvatarModel::Instance()->IsActivity()) return;
  const int32_t badge = GameSystemConfigManager::Instance()->GetBadgeIdByRank(*row, own->rank);
  auto& paid = GetStorage<StorageGlobal>().avatarData.badgeSeason;
  if (!badge || *paid == lastKey_) return;
  // Older versions granted badges without this note. If there is none yet and the player has the badge, it was granted
  // then.
  const bool older = paid->empty() && AvatarModel::Instance()->IsUnlocked(badge);
  paid = lastKey_;
  if (older) return;
  for (auto& item : CommonUtils::AddRewards(std::vector<ItemData>{{badge, 1}}, {})) kWon.Add(item);
}
bool LeaderBoardManager::TryBadge(LobbyTurn turn) {
  BookBadge();  // portraits may have been unlocked in the meantime
  const auto won = kWon.Items();
  if (won.empty()) return false;
  if (won != std::vector<ItemData>{{won.back().id, 1}}) {  // coins, or more than one badge
    ShowGranted(kWon.Take(), {}, std::move(turn));
    return true;
  }
  auto param = std::make_shared<BadgeRewardParam>(std::move(turn));
  param->badge = won.back().id;
  if (const auto* own = Board(List::Global, true).Own()) param->rank = own->rank, param->score = own->score;
  if (!UIViewSystem::Instance()->Open("LeaderBoardBageRewardView", param)) return false;
  kWon.Take();
  return true;
}
