#include "social/team/team_manager.h"

#include <algorithm>

#include "assets/helpers/bad_word_filter.h"
#include "assets/helpers/text_checks.h"
#include "core/composition.h"
#include "core/device/sdk_events.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/leader_board.h"
#include "core/events/match.h"
#include "core/events/team.h"
#include "core/game.h"
#include "core/item_types.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/subjects.h"
#include "economy/lives_bank_model.h"
#include "engine/data/text.h"
#include "items/avatar_model.h"
#include "items/player_info.h"
#include "net/api_manager.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/team_api.pb.h"
#include "progress/clock.h"
#include "progress/level_data.h"
#include "social/player_look.h"
#include "social/team/chat.h"
#include "social/team/team_views.h"
#include "storage/account.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/notice.h"
#include "ui/notices/waiting_view.h"
#include "ui/red_points/red_point_center.h"
#include "ui/view_system.h"

using namespace engine;

GAME_SYSTEM(TeamManager);

namespace {

constexpr int64_t kInfoEvery = 60;         // seconds
constexpr uint64_t kServerQuiet = 61'000;  // ms
constexpr int32_t kPingsToLose = 3;

StorageTeam& Record() { return GetStorage<StorageTeam>(); }
template <class Event>
void Say() {
  EventDispatcher::Instance().DispatchEvent(Event());
}

template <class Info>
TeamRecord Common(const Info& info) {
  return {.id = info.team_id(),
          .leader = info.leader_id(),
          .name = info.name(),
          .desc = info.description(),
          .badge = info.badge(),
          .requireLevel = info.require_level(),
          .weeklyHelps = info.weekly_helps(),
          .memberCount = info.member_count()};
}
TeamRecord Read(const wire::TeamInfo& info) { return Common(info); }
TeamRecord Read(const wire::TeamInfoWithMembers& info) {
  TeamRecord team = Common(info);
  for (auto& one : info.members())
    team.members.push_back({.id = one.player_id(),
                            .name = one.name(),
                            .look = one.player_extra(),
                            .level = one.level(),
                            .weeklyHelps = one.weekly_helps()});
  team.memberCount = int32_t(team.members.size());
  return team;
}
auto Held(const wire::TeamInfoWithMembers& info) { return std::make_unique<TeamRecord>(Read(info)); }
template <class Answer>
auto ReadAll(const Answer& answer) {
  TeamManager::Teams teams;
  for (auto& team : answer.teams()) teams.push_back(Read(team));
  return teams;
}

}  // namespace

void TeamManager::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.Listen(this, &TeamManager::OnWon);
  bus.Listen(this, &TeamManager::OnPause);
  // The server may know the level of the save that the player has given up. Their name stays as the server has it.
  EventManager::Instance().Of<SDKEvents::ProfileResolvedEvent>().Subscribe(
      {this, [](const SDKEvents::ProfileResolvedEvent&) {
         wire::CUpdatePlayerInfo news;
         news.set_player_level(Currency::Get().MainLevel());
         APIManager::Instance().Ask(news);
       }});
  TimeTickModel::Instance()->Register({this, &TeamManager::OnTick});
}
void TeamManager::OnLobbyReady() { AskInfo(false).Detach(); }
bool TeamManager::IsUnlocked() const { return Currency::Get().MainLevel() >= rules_.unlockLevel; }
// The guide is due for several levels, because other windows may go first at the level that unlocks teams, and the
// player may quit before the next one.
bool TeamManager::GuideIsDue() const {
  constexpr int32_t kLevels = 8;
  return IsUnlocked() && Currency::Get().MainLevel() < rules_.unlockLevel + kLevels && !HasTeam();
}

int64_t TeamManager::TeamId() const { return std::max<int64_t>(0, Record().teamId); }
std::string TeamManager::PlayerName() const {
  const std::string name = Record().playerName;
  const uint64_t id = GetStorage<StorageCommon>().playerId;
  return name.empty() && id ? "Player" + std::to_string(id) : name;
}
std::string TeamManager::PlayerLook() const {
  auto& looks = *AvatarModel::Instance();
  const auto avatar = looks.UsingAvatar();
  const auto frame = looks.UsingFrame();
  StoragePlayerInfo worn;
  worn.avatarId = avatar ? avatar->Item_id : 0;
  worn.frameId = frame ? frame->Item_id : 0;
  worn.badge = looks.UsingBadgeItemId();
  worn.nameEffectEndTime = *GetStorage<StorageGlobal>().avatarData.nameEffEndTime;
  return CommonUtils::SerializePlayerExtraInfo(worn);
}

// --- the team and its members

void TeamManager::SetTeam(int64_t id, std::unique_ptr<TeamRecord> record) {
  ++moves_;
  Record().teamId = id;
  own_ = std::move(record);
  canHelp_ = unread_ = 0;
  Mark();
  Changed();
}
Task<> TeamManager::AskInfo(bool noChat) {
  if (std::exchange(asking_, true)) co_return;
  wire::CGetMyTeamInfo ask;
  ask.set_no_chat(noChat);
  int32_t moves = moves_;
  auto answer = co_await APIManager::Instance().Ask(ask);
  for (; !answer && !known_; answer = co_await APIManager::Instance().Ask(ask)) {
    co_await Seconds(10);  // the player may not be logged in yet
    moves = moves_;
  }
  asking_ = false;
  if (!answer) co_return;
  known_ = true;
  if (!answer->player_name().empty()) Record().playerName = answer->player_name();
  if (moves == moves_) Take(*answer);
}
void TeamManager::Take(const wire::SGetMyTeamInfo& answer) {
  if (answer.has_config()) {
    auto& config = answer.config();
    rules_ = {config.unlock_level(),  config.create_coins(),    config.member_max(),     config.team_name_min(),
              config.team_name_max(), config.player_name_min(), config.player_name_max()};
  }
  // The leader has removed the player, or they have changed teams on another device.
  if (const int64_t before = TeamId(); before != std::max<int64_t>(0, answer.team_id())) {
    SetTeam(answer.team_id(), nullptr);
    if (HasTeam()) {
      Say<TeamJoinTeamSuccessEvent>();
    } else {
      EventDispatcher::Instance().DispatchEvent(EventName::TEAM_KICK_OUT);
      OpenNotice({.text = "&key.UI_leavteam_tips1"});
    }
  }
  if (own_ && own_->id != TeamId()) own_ = nullptr;  // the player has switched to another save
  name_ = answer.team_name();
  badge_ = answer.team_badge();
  nextAskHelp_ = answer.next_ask_help_timestamp();
  canHelp_ = answer.can_help_count();
  unread_ = answer.unread_chat_count();
  Mark();
  Changed();
  Say<TeamGetTipsInfoSuccessEvent>();
  LeaderBoardUpdateSeasonKeyEvent season;
  season.CurrentSeasonKey = answer.current_season_key();
  season.LastSeasonKey = answer.last_season_key();
  season.CurrentSeasonEndTimestamp = answer.current_season_end_timestamp();
  EventDispatcher::Instance().DispatchEvent(std::move(season));
}
Task<> TeamManager::AskOwn() {
  if (!HasTeam()) co_return;
  wire::CGetTeamDetail ask;
  ask.set_team_id(TeamId());
  const int32_t moves = moves_;
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (!Counts(answer, moves) || answer->team_info().team_id() != TeamId()) co_return;
  own_ = Held(answer->team_info());
  // Leaders remove members instead of muting them. So a new leader couldn't undo what they had muted before.
  if (auto& muted = Record().blockIds; IsMe(own_->leader) && muted.Count()) muted.Clear();
  Changed();
}

Task<bool> TeamManager::CreateTeam(std::string name, std::string desc, int32_t badge, int32_t requireLevel) {
  wire::CCreateTeam wish;
  wish.set_name(name);
  wish.set_description(desc);
  wish.set_badge(badge);
  wish.set_require_level(requireLevel);
  wish.set_player_name(PlayerName());
  wish.set_player_level(Currency::Get().MainLevel());
  wish.set_country_code(*GetStorage<StorageCommon>().country);
  const int32_t moves = moves_;
  const Guard waits = ShowWait();
  const auto answer = co_await APIManager::Instance().Ask(wish);
  if (!Arrives(answer, moves) || answer->team_info().team_id() < 1) co_return false;
  Currency::Get().Cost(ResourceId::Coin, rules_.createCoins, {.reason = BiUtil::ItemChangeReason::Team});
  Record().blockIds.Clear();
  BiUtil::SendGameEvent(BiUtil::GameEventCreateTeamSuccess, answer->team_info().name());
  SetTeam(answer->team_info().team_id(), Held(answer->team_info()));
  TeamCreateEvent created;
  created.teamInfo = std::make_shared<wire::TeamInfoWithMembers>(answer->team_info());
  EventDispatcher::Instance().DispatchEvent(std::move(created));
  co_return true;
}
Task<bool> TeamManager::JoinTeam(int64_t id) {
  wire::CJoinTeam wish;
  wish.set_team_id(id);
  wish.set_player_name(PlayerName());
  wish.set_player_level(Currency::Get().MainLevel());
  wish.set_player_extra(PlayerLook());
  const int32_t moves = moves_;
  const Guard waits = ShowWait();
  const auto answer = co_await APIManager::Instance().Ask(wish);
  if (!Arrives(answer, moves)) co_return false;
  Record().blockIds.Clear();
  BiUtil::SendGameEvent(BiUtil::GameEventJoinTeamSuccess, answer->team_info().name(),
                        answer->team_info().member_count());
  SetTeam(id, Held(answer->team_info()));
  Say<TeamJoinTeamSuccessEvent>();
  co_return true;
}
Task<bool> TeamManager::LeaveTeam() {
  if (!HasTeam()) co_return false;
  wire::CLeaveTeam wish;
  wish.set_team_id(TeamId());
  const int32_t moves = moves_;
  const Guard waits = ShowWait();
  const auto answer = co_await APIManager::Instance().Ask(wish);
  if (!Arrives(answer, moves)) co_return false;
  BiUtil::SendGameEvent(BiUtil::GameEventLevelTeamSuccess, TeamName(), MemberCount());
  SetTeam(0, nullptr);
  Say<TeamLeaveSuccessEvent>();
  co_return true;
}
Task<bool> TeamManager::KickMember(int64_t id) {
  if (!HasTeam()) co_return false;
  wire::CKickMember wish;
  wish.set_team_id(TeamId());
  wish.set_player_id(id);
  const int32_t moves = moves_;
  const Guard waits = ShowWait();
  const auto answer = co_await APIManager::Instance().Ask(wish);
  if (!Arrives(answer, moves)) co_return false;
  if (answer->team_info().team_id() == TeamId())
    own_ = Held(answer->team_info());
  else if (own_)
    std::erase_if(own_->members, [id](auto& one) { return one.id == id; });
  Changed();
  co_return true;
}
Task<bool> TeamManager::ModifyTeam(std::string desc, int32_t requireLevel) {
  if (!HasTeam()) co_return false;
  if (own_ && own_->desc == desc && own_->requireLevel == requireLevel) co_return true;
  wire::CModifyTeamInfo wish;
  wish.set_team_id(TeamId());
  wish.set_description(desc);
  wish.set_require_level(requireLevel);
  const int32_t moves = moves_;
  const Guard waits = ShowWait();
  const auto answer = co_await APIManager::Instance().Ask(wish);
  if (!Arrives(answer, moves)) co_return false;
  if (own_) own_->desc = desc, own_->requireLevel = requireLevel;
  Changed();
  co_return true;
}

// --- others

Task<std::optional<TeamManager::Teams>> TeamManager::AskRecommended(int32_t page) {
  wire::CGetRecommendTeams ask;
  ask.set_page(page);
  ask.set_limit(kPage);
  ask.set_player_level(Currency::Get().MainLevel());
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (!Counts(answer, moves_)) co_return std::nullopt;
  co_return ReadAll(*answer);
}
Task<std::optional<TeamManager::Teams>> TeamManager::SearchTeams(std::string text) {
  wire::CQueryTeamList ask;
  ask.set_name(text);
  const Guard waits = ShowWait();
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (!Arrives(answer, moves_)) co_return std::nullopt;
  co_return ReadAll(*answer);
}
Task<> TeamManager::OpenTeam(int64_t id) {
  wire::CGetTeamDetail ask;
  ask.set_team_id(id ? id : TeamId());
  Guard waits = ShowWait();
  const auto answer = co_await APIManager::Instance().Ask(ask);
  waits.Release();
  if (!Arrives(answer, moves_) || answer->team_info().team_id() < 1) co_return;
  UIViewSystem::Instance()->Open("UiTeamDetailController", std::make_shared<TeamViewParam>(Read(answer->team_info())));
}

// --- the badge on the tab

void TeamManager::Mark() {
  RedPointEvent mark;
  mark.Index = RedPointEvent::kTeam;
  mark.Value = HasTeam() ? canHelp_ + unread_ : IsUnlocked() ? -1 : 0;
  // Also show the badge if the player can ask for lives.
  if (HasTeam() && !mark.Value && IsUnlocked() && int64_t(ServerTime::Get().NowMs()) >= nextAskHelp_ &&
      !LivesBankModel::Instance()->IsFull())
    mark.Value = -1;
  EventDispatcher::Instance().DispatchEvent(mark);
}
void TeamManager::SetCanHelp(int32_t count) {
  canHelp_ = std::max(0, count);
  Mark();
}
void TeamManager::SetNextAskHelp(int64_t ms) {
  nextAskHelp_ = ms;
  Mark();
  Changed();
}
void TeamManager::ReadChat() {
  if (std::exchange(unread_, 0)) Mark();
}
bool TeamManager::IsPlayerBlock(int64_t player) const { return Record().blockIds.Contains(player); }
void TeamManager::Block(int64_t player, bool blocked) {
  auto& ids = Record().blockIds;
  if (blocked == IsPlayerBlock(player)) return;
  blocked ? ids.Add(player) : ids.Remove(player);
  Changed();
}
void TeamManager::ClearPlayerHelpCD() {
  wire::CTeamDebug ask;
  ask.set_action_type(wire::TEAM_DEBUG_ACTION_CLEAR_HELP_CD);
  ask.add_params(0);
  APIManager::Instance().Send<wire::CTeamDebug, wire::STeamDebug>(
      ask, {this, [this](const wire::STeamDebug&) { SetNextAskHelp(0); }});
}

void TeamManager::Notify(const char* text) {
  if (UIViewSystem::Instance()->Get<NoticeController>()) return;
  OpenNotice({.text = text});
}
const char* TeamManager::FaultIn(std::string_view text) {
  if (BadWordFilterManager::Instance().CensorText(text)) return "&key.UI_sensitivewords_notice";
  return CommonUtils::ContainsEmoji(text) ? "&key.UI_common_notice2" : nullptr;
}
Guard TeamManager::ShowWait() {
  constexpr float kLongest = 30, kQuick = 0.3f;  // seconds
  return WaittingView::Hold(kLongest, kQuick);
}
void TeamManager::Refuse(int32_t code, const std::string& text, bool tapped) {
  if (const size_t at = text.find("Code("); at != text.npos)
    ParseNumber(std::string_view(text).substr(at + 5, 3), code);
  switch (code) {
    case wire::TEAM_NOT_MEMBER_ERROR:       // the player was removed from the team
    case wire::TEAM_ALREADY_IN_TEAM_ERROR:  // the player has joined, but the answer was lost
    case wire::TEAM_ASK_HELP_COOL_DOWN_ERROR:
      AskInfo(true).Detach();
      return;
    case wire::TEAM_NOT_LEADER_ERROR:  // the team on the screen is out of date
    case wire::TEAM_MEMBER_NOT_EXIST_ERROR:
      AskOwn().Detach();
      return;
    case wire::TEAM_NOT_EXIST_ERROR:
      return Notify("&key.UI_team_39");
    case wire::TEAM_MEMBER_FULL_ERROR:
      return Notify("&key.UI_common_notice6");
    case wire::TEAM_PARAM_INVALID_ERROR:
      return Notify("&key.UI_common_notice2");
    case wire::TEAM_PLAYER_LEVEL_NOT_ENOUGH_ERROR:
      return Notify("&key.UI_team_40");
    case wire::TEAM_NAME_DUPLICATE_ERROR:
    case wire::TEAM_PLAYER_NAME_DUPLICATE_ERROR:
      return Notify("&key.UI_common_notice3");
    default:
      if (!tapped || code >= wire::TEAM_NOT_EXIST_ERROR) return;
      FlySystem::Instance().ShowTip("&key.UI_partner_inviteFailed");
      AskInfo(true).Detach();  // the request may have succeeded anyway
  }
}

// --- the connection to the team's server

void TeamManager::OnTick() {
  ++ticks_;
  const auto game = Main::Game();
  if (!game || !game->IsInDecoration()) return;
  if (connected_ && HasTeam() && ticks_ % kInfoEvery == 0) AskInfo(true).Detach();
  const bool hears = HearsServer();
  if (!pingNow_ && (ticks_ % (connected_ ? 30 : 2) != 0 || (connected_ && hears))) return;
  pingNow_ = false;
  Ping().Detach();
}
// Returns true if the server has answered lately. Every answer brings the server's clock, so a new value shows that.
bool TeamManager::HearsServer() {
  const auto now = ServerTime::Get().NowMs(), last = APIManager::Instance().GetLastSyncServerTime();
  if (!last) return false;
  const uint64_t before = heardAt_;
  const bool changed = last != std::exchange(heard_, last);
  if (changed) heardAt_ = now;
  return changed || !before || before + kServerQuiet >= now;
}
Task<> TeamManager::Ping() {
  if (co_await APIManager::Instance().Ask(wire::CTeamPing())) {
    failedPings_ = 0;
    co_return SetConnected(true);
  }
  pingNow_ = true;
  if (++failedPings_ >= kPingsToLose) SetConnected(false);
}
void TeamManager::SetConnected(bool connected) {
  if (connected == std::exchange(connected_, connected)) return;
  connected ? Say<TeamNetworkConnectedEvent>() : Say<TeamNetworkDisconnectEvent>();
}
void TeamManager::OnPause(const OnApplicationPauseEvent& event) {
  if (event.pause) return;
  pingNow_ = true;  // finds out whether the connection has survived the pause
  TeamChat::Instance()->AskSoon();
}

// --- what the team is told about the player

Task<> TeamManager::SendPlayerInfo() {
  wire::CUpdatePlayerInfo news;
  const int32_t level = Currency::Get().MainLevel();
  news.set_player_level(level);
  news.set_player_name(PlayerName());
  news.set_player_extra(PlayerLook());
  news.set_country_code(*GetStorage<StorageCommon>().country);
  const auto answer = co_await APIManager::Instance().Ask(news);
  if (!Counts(answer, moves_)) co_return;
  if (own_)
    for (auto& one : own_->members)
      if (one.IsMe()) one.level = level, one.name = PlayerName();
  Say<TeamUpdatePlayerLevelSuccessEvent>();
}
void TeamManager::OnWon(const TMatchResultExecuteEvent& event) {
  if (event.ExecuteType != TMatchResultExecuteType::Last || !event.LevelData->win) return;
  UpdatePlayerInfo();
  Mark();  // teams may be unlocked now
}
void TeamManager::SendBuyGoldenPassSuccess(const std::string& event, int32_t gifts, Callback<void(bool)> sent) {
  SendGifts(event, gifts, std::move(sent)).Detach();
}
Task<> TeamManager::SendGifts(std::string event, int32_t gifts, Callback<void(bool)> sent) {
  if (!HasTeam()) co_return sent(false);
  wire::CSendTeamPassGift gift;
  gift.set_team_id(TeamId());
  gift.set_activity_id(event);
  gift.set_total_count(gifts);
  gift.set_extra(PlayerLook());
  const auto answer = co_await APIManager::Instance().Ask(gift);
  const bool taken = Counts(answer, moves_);
  sent(taken);
  if (taken) TeamChat::Instance()->AskSoon();
}
