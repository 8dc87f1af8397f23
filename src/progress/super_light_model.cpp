#include "progress/super_light_model.h"

#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "progress/clock.h"
#include "progress/level_data.h"
#include "progress/match_model.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

GAME_SYSTEM(SuperLightModel);

namespace {

StorageSuperLight& Record() { return GetStorage<StorageGlobal>().superLight; }
const Game::Global& Rules() { return GameConfigManager::Instance()->GlobalConfig(); }

const bool day = RegisterDayReset("SuperLight", [] { Record().poped = false; });
const bool joined =
    JoinLobby({.name = "SuperLight",
               .news = [](LobbyTurn turn) { return SuperLightModel::Instance()->CheckPopClaim(std::move(turn)); },
               .invites = [](LobbyTurn turn) { return SuperLightModel::Instance()->CheckPopMain(std::move(turn)); }});

}  // namespace

void SuperLightModel::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::TMATCH_GAME_START, this, &SuperLightModel::OnGameStart);
  bus.AddEventListener(EventName::TMATCH_GAME_WIN, this, &SuperLightModel::OnGameWin);
  bus.AddEventListener(EventName::TMATCH_GAME_EXIT, this, &SuperLightModel::OnGameExit);
  bus.Listen(this, &SuperLightModel::OnResult);
}

bool SuperLightModel::IsActived() const {
  return Rules().SuperLightWinCnt > 0 && TMatchModel::GetMainLevel() >= Rules().SuperLightUnlock;
}
int32_t SuperLightModel::GetWinCnt() const { return Record().winCnt; }
int32_t SuperLightModel::RealWinCnt() const { return std::max(GetWinCnt(), tempWinCnt_); }
bool SuperLightModel::HaveSuperLight() const { return IsActived() && RealWinCnt() >= Rules().SuperLightWinCnt; }
bool SuperLightModel::IsFull() const { return GetWinCnt() >= Rules().SuperLightWinCnt; }
float SuperLightModel::GetPercent() const {
  return IsActived() ? float(GetWinCnt()) / float(Rules().SuperLightWinCnt) : 0;
}
std::string SuperLightModel::GetPercentString() const {
  const int32_t goal = Rules().SuperLightWinCnt;
  return ProgressText(GetWinCnt(), goal);
}

// From the start of a level, a full streak counts as lost, so that quitting the level doesn't save it. A win restores
// the values that are kept here.
void SuperLightModel::OnGameStart() {
  if (!IsActived()) return;
  auto& record = Record();
  const bool had = HaveSuperLight();
  tempWinCnt_ = record.winCnt;
  tempClaimPoped_ = record.claimPoped;
  if (had) record.winCnt = 0;
  record.claimPoped = false;
}
void SuperLightModel::OnGameWin() {
  // The main level has already risen. If it has only now reached the unlock level, OnGameStart kept nothing to restore.
  if (!IsActived() || TMatchModel::GetMainLevel() <= Rules().SuperLightUnlock) return;
  Record().winCnt = tempWinCnt_;
  Record().claimPoped = tempClaimPoped_;
  tempWinCnt_ = 0;
}
// As in OnGameWin, the main level has already risen.
void SuperLightModel::OnResult(const TMatchResultExecuteEvent& event) {
  if (event.ExecuteType != TMatchResultExecuteType::Last || !event.LevelData || !event.LevelData->win) return;
  if (!IsActived() || TMatchModel::GetMainLevel() <= Rules().SuperLightUnlock || IsFull()) return;
  WinstreakCntPlus();
  ++gained_;
}
void SuperLightModel::WinstreakCntPlus() {
  auto& record = Record();
  if (++record.winCnt != Rules().SuperLightWinCnt) return;
  ++record.claimTimes;
  BiUtil::SendGameEvent(BiUtil::GameEventFiristSuperLight, TMatchModel::GetMainLevel(), record.claimTimes);
}

bool SuperLightModel::OpenMainView(bool isPop, LobbyTurn turn) {
  if (!UIViewSystem::Instance()->Open("SuperLightMainView", std::make_shared<UIViewParam>(std::move(turn))))
    return false;
  Record().poped = true;
  BiUtil::SendGameEvent(BiUtil::GameEventSuperLightShow, isPop ? "pop" : "click", GetWinCnt());
  return true;
}
bool SuperLightModel::CheckPopMain(LobbyTurn turn) {
  return IsActived() && !Record().poped && OpenMainView(true, std::move(turn));
}
bool SuperLightModel::CheckPopClaim(LobbyTurn turn) {
  if (!IsActived() || Record().claimPoped || GetWinCnt() != Rules().SuperLightWinCnt) return false;
  if (!UIViewSystem::Instance()->Open("SuperLightClaimView", std::make_shared<UIViewParam>(std::move(turn))))
    return false;
  return Record().claimPoped = true;
}
