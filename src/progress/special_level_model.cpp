#include "progress/special_level_model.h"

#include <algorithm>
#include <string>

#include "config/game_system_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/lobby.h"
#include "core/events/match.h"
#include "core/game.h"
#include "core/join_lobby.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "progress/clock.h"
#include "progress/match_model.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_SYSTEM(TMatchSpecialLevelModel);

namespace {

constexpr int32_t kCards = 10001;  // item id

StorageSpecialLevel& Kept() { return GetStorage<StorageGlobal>().specialLevel; }
uint64_t Now() { return uint64_t(Platform::Get().NowMs()); }
TMatchSpecialLevelModelStage StageNow() { return TMatchSpecialLevelModelStage(*Kept().currentStage); }
void SetStage(TMatchSpecialLevelModelStage stage) { Kept().currentStage = int32_t(stage); }
void TellAll() { EventDispatcher::Instance().DispatchEvent(EventName::SpecialLevelRefresh); }
const std::vector<SpecialLevel>& Rows() { return GameSystemConfigManager::Instance()->SpecialLevelList(); }

std::optional<std::vector<ComboData>> GetComboDatas(const SpecialLevel& row) {
  if (row.GamePlayType != 1) return {};
  for (auto& combo : GameSystemConfigManager::Instance()->ComboList())
    if (combo.Id == row.GamePlayID) return StagesOf(combo, true);
  LogFault("special level " + std::to_string(row.Id) + " has no combos: it is played without");
  return {};
}
RowRef<UnknownElement> GetUnknownElementConfig(const SpecialLevel& row) {
  if (row.GamePlayType != 2) return nullptr;
  for (auto& known : GameSystemConfigManager::Instance()->UnknownElementList())
    if (known.Id == row.GamePlayID) return &known;
  return nullptr;
}

}  // namespace

void TMatchSpecialLevelModel::Init() {
  CrossDaysModel::Instance()->Register({this, &TMatchSpecialLevelModel::OnCrossDay});
  TimeTickModel::Instance()->Register({this, &TMatchSpecialLevelModel::OnTick});
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::TMATCH_GAME_WIN, this, &TMatchSpecialLevelModel::OnWin);
  bus.AddEventListener(EventName::LobbyRefreshShow, this, &TMatchSpecialLevelModel::OnLobby);
  bus.AddEventListener(EventName::LOGIN_SUCCESS, this, &TMatchSpecialLevelModel::OnLogin);
}

RowRef<SpecialLevel> TMatchSpecialLevelModel::GetCurrentCfg() const {
  const size_t index = size_t(std::max(0, *Kept().index));
  return index < Rows().size() ? &Rows()[index] : nullptr;
}
bool TMatchSpecialLevelModel::IsOpen() const {
  return TMatchModel::GetMainLevel() >= GameSystemConfigManager::Instance()->GlobalConfig().SpecialLevelOpen &&
         !PassAll();
}
bool TMatchSpecialLevelModel::IsInOpening() const { return StageNow() == Stage::Opening; }
bool TMatchSpecialLevelModel::ShowSpecialLevel() const { return Kept().showSpecial && IsOpen(); }
int64_t TMatchSpecialLevelModel::GetLeftOpeningTime() const { return int64_t(Kept().endTime - Now()); }

bool TMatchSpecialLevelModel::NeedOpenSpecialMainView(LobbyTurn turn) {
  if (!ShowSpecialLevel()) return false;
  auto param = std::make_shared<SpecialLevelPrepareViewParam>(std::move(turn));
  param->source = "main";
  if (!UIViewSystem::Instance()->Open("SpecialLevelPrepareView", param)) return false;
  Kept().showSpecial = false;
  return true;
}

// --- opening and closing of challenges

void TMatchSpecialLevelModel::OnWin() {
  if (!IsOpen() || StageNow() != Stage::Wait) return;
  ++Kept().passTimes;
  CheckSpecialLevelOpen();
}
void TMatchSpecialLevelModel::CheckSpecialLevelOpen() {
  if (IsOpen() && StageNow() == Stage::Wait && Kept().passTimes >= GetCurrentCfg()->PassCnt) SetOpenStorage();
}
void TMatchSpecialLevelModel::SetOpenStorage() {
  auto& kept = Kept();
  auto row = GetCurrentCfg();
  SetStage(Stage::Opening);
  kept.endTime = Now() + uint64_t(row->ReserveTime) * 1000;
  kept.nextEnterTime = kept.endTime + uint64_t(row->FailCd) * 1000;
  kept.showSpecial = true;
  TellAll();
}
void TMatchSpecialLevelModel::OnTick() {
  if (!isStart_ || !IsOpen()) return;
  // If more time is left than the maximum, it was saved while the device's clock ran ahead.
  if (StageNow() == Stage::Opening) {
    const int64_t left = GetLeftOpeningTime();
    if (left < 0) ChallengeFailed();
    if (left > GetCurrentCfg()->ReserveTime * 1000ll) SetOpenStorage();
  }
  if (StageNow() == Stage::Fail)
    if (const int64_t left = int64_t(Kept().nextEnterTime - Now()); left < 0 || left > GetCurrentCfg()->FailCd * 1000ll)
      SetOpenStorage();
}
void TMatchSpecialLevelModel::ChallengeFailed() {
  auto& kept = Kept();
  auto row = GetCurrentCfg();
  kept.showSpecial = false;
  kept.nextEnterTime = Now() + uint64_t(row->FailCd) * 1000;
  SetStage(++kept.failTimes >= row->MaxFailTimes ? Stage::FailMax : Stage::Fail);
  TellAll();
}
void TMatchSpecialLevelModel::ChallengeSuccess() {
  auto& kept = Kept();
  if (auto row = GetCurrentCfg(); row && !row->RewardCnt.empty()) kept.winCardCnt += row->RewardCnt[0];
  SetStage(Stage::Success);
  kept.showSpecial = false;
}
void TMatchSpecialLevelModel::OnCrossDay() {
  if (!IsOpen()) return;
  auto& kept = Kept();
  const bool last = size_t(*kept.index) + 1 >= Rows().size();
  if (last && kept.failTimes >= GetCurrentCfg()->MaxFailTimes) return;
  if (StageNow() != Stage::Success && (StageNow() != Stage::FailMax || isPlaying_)) return;
  SetStage(Stage::Wait);
  if (!last) ++kept.index;
  kept.passTimes = 0;
}

// --- playing

void TMatchSpecialLevelModel::EnterGame() {
  auto row = GetCurrentCfg();
  auto layout = row ? TMatchActivityConfigManager::Instance()->GetLayout(row->LayoutID) : nullptr;
  if (!layout) return LogFault("the special level has no layout");
  auto param = std::make_shared<FsmParamTMatch>();
  param->level = row->Id;
  param->layoutCfg = *layout;
  param->playType = TMatchPlayType::SpecialLevel;
  param->comboDatas = GetComboDatas(*row);
  param->unknownElementCfg = GetUnknownElementConfig(*row);
  isPlaying_ = true;
  Main::Game()->Fsm().ChangeState(FsmStateType::TripleMatch, param);
}

// The won cards stay in the save until the window that deals them has opened.
bool TMatchSpecialLevelModel::TryToShowGetRewardView(LobbyTurn turn) {
  auto& kept = Kept();
  if (kept.winCardCnt < 1) return false;
  auto param = std::make_shared<UICollectCardGetCardRewardViewParam>(turn);
  param->CloseAction = {this, [turn] {  // the level may have filled a capsule, too
                          if (auto capsule = FindLobbyFeature("CrazyBox").prize) capsule(turn);
                        }};
  param->itemData = {kCards, kept.winCardCnt};
  param->args = {.reason = BiUtil::ItemChangeReason::CardLevel, .data1 = std::to_string(*kept.index)};
  if (!UIViewSystem::Instance()->Open("SpecialLevelCardRewardView", param)) return false;
  kept.winCardCnt = 0;
  return true;
}
