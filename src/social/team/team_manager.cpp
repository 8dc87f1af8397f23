#include "social/team/team_manager.h"

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/events/team.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "items/avatar_model.h"
#include "items/player_info.h"
#include "net/api_manager.h"
#include "net/protocol/team_api.pb.h"
#include "progress/level_data.h"
#include "storage/account.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "ui/notices/notice.h"

using namespace engine;

GAME_SYSTEM(TeamManager);

void TeamManager::Init() { EventDispatcher::Instance().Listen(this, &TeamManager::OnWon); }
bool TeamManager::IsUnlocked() { return Currency::Get().MainLevel() >= kUnlockLevel; }

int64_t TeamManager::TeamId() const { return std::max<int64_t>(0, GetStorage<StorageTeam>().teamId); }
std::string TeamManager::PlayerName() const {
  const std::string name = GetStorage<StorageTeam>().playerName;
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

// --- who belongs to it

void TeamManager::SetTeam(int64_t id) {
  ++moves_;
  GetStorage<StorageTeam>().teamId = id;
  id ? EventDispatcher::Instance().DispatchEvent(TeamJoinTeamSuccessEvent())
     : EventDispatcher::Instance().DispatchEvent(TeamLeaveSuccessEvent());
}
Task<> TeamManager::Ask() {
  if (std::exchange(asking_, true)) co_return;
  int32_t moves = moves_;
  auto answer = co_await APIManager::Instance().Ask(wire::CGetMyTeamInfo());
  for (; !answer && !known_; answer = co_await APIManager::Instance().Ask(wire::CGetMyTeamInfo())) {
    co_await Seconds(10);  // he may not be logged in yet
    moves = moves_;
  }
  asking_ = false;
  if (!answer) co_return;
  known_ = true;
  auto& kept = GetStorage<StorageTeam>();
  if (!answer->player_name().empty()) kept.playerName = answer->player_name();
  if (moves != moves_) co_return;
  const int64_t before = TeamId();
  kept.teamId = answer->team_id();
  if (before && !TeamId()) {
    EventDispatcher::Instance().DispatchEvent(EventName::TEAM_KICK_OUT);
    auto notice = std::make_shared<NoticeUIData>();
    notice->DescString = "&key.UI_leavteam_tips1";
    CommonUtils::OpenCommonConfirmWindow(notice);
  }
  EventDispatcher::Instance().DispatchEvent(TeamGetTipsInfoSuccessEvent());
}
Task<bool> TeamManager::JoinTeam(int64_t id) {
  wire::CJoinTeam wish;
  wish.set_team_id(id);
  wish.set_player_name(PlayerName());
  wish.set_player_level(Currency::Get().MainLevel());
  wish.set_player_extra(PlayerLook());
  const auto answer = co_await APIManager::Instance().Ask(wish);
  if (!answer) co_return false;
  BiUtil::SendGameEvent(BiUtil::GameEventJoinTeamSuccess, answer->team_info().name(),
                        answer->team_info().member_count());
  SetTeam(id);
  co_return true;
}
Task<bool> TeamManager::LeaveTeam() {
  if (!HasTeam()) co_return false;
  wire::CLeaveTeam wish;
  wish.set_team_id(TeamId());
  const auto answer = co_await APIManager::Instance().Ask(wish);
  if (answer) SetTeam(0);
  co_return bool(answer);
}

// --- what the team hears of its player

Task<> TeamManager::Tell() {
  wire::CUpdatePlayerInfo news;
  news.set_player_level(Currency::Get().MainLevel());
  news.set_player_name(PlayerName());
  news.set_player_extra(PlayerLook());
  news.set_country_code(*GetStorage<StorageCommon>().country);
  if (co_await APIManager::Instance().Ask(news))
    EventDispatcher::Instance().DispatchEvent(TeamUpdatePlayerLevelSuccessEvent());
}
void TeamManager::OnWon(const TMatchResultExecuteEvent& event) {
  if (event.ExecuteType == TMatchResultExecuteType::Last && event.LevelData->win) UpdatePlayerInfo();
}
void TeamManager::SendBuyGoldenPassSuccess(const std::string& event, int32_t gifts, Callback<void(bool)> sent) {
  SendGifts(event, gifts, std::move(sent)).Forget();
}
Task<> TeamManager::SendGifts(std::string event, int32_t gifts, Callback<void(bool)> sent) {
  if (!HasTeam()) co_return sent(false);
  wire::CSendTeamPassGift gift;
  gift.set_team_id(TeamId());
  gift.set_activity_id(event);
  gift.set_total_count(gifts);
  gift.set_extra(PlayerLook());
  sent(bool(co_await APIManager::Instance().Ask(gift)));
}
