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

StorageSpecialLevel& Record() { return GetStorage<StorageGlobal>().specialLevel; }
uint64_t Now() { return uint64_t(Platform::Get().NowMs()); }
TMatchSpecialLevelModelStage StageNow() { return TMatchSpecialLevelModelStage(*Record().currentStage); }
void SetStage(TMatchSpecialLevelModelStage stage) { Record().currentStage = int32_t(stage); }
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
  const size_t index = size_t(std::max(0, *Record().index));
  return index < Rows().size() ? &Rows()[index] : nullptr;
}
bool TMatchSpecialLevelModel::IsOpen() const {
  return TMatchModel::GetMainLevel() >= GameSystemConfigManager::Instance()->GlobalConfig().SpecialLevelOpen &&
         !PassAll();
}
bool TMatchSpecialLevelModel::IsInOpening() const { return StageNow() == Stage::Opening; }
bool TMatchSpecialLevelModel::ShowSpecialLevel() const { return Record().showSpecial && IsOpen(); }
int64_t TMatchSpecialLevelModel::GetLeftOpeningTime() const { return int64_t(Record().endTime - Now()); }

bool TMatchSpecialLevelModel::NeedOpenSpecialMainView(LobbyTurn turn) {
  if (!ShowSpecialLevel()) return false;
  auto param = std::make_shared<SpecialLevelPrepareViewParam>(std::move(turn));
  param->source = "main";
  if (!UIViewSystem::Instance()->Open("SpecialLevelPrepareView", param)) return false;
  Record().showSpecial = false;
  return true;
}

// --- opening and closing of challenges

void TMatchSpecialLevelModel::OnWin() {
  if (!IsOpen() || StageNow() != Stage::Wait) return;
  ++Record().passTimes;
  CheckSpecialLevelOpen();
}
void TMatchSpecialLevelModel::CheckSpecialLevelOpen() {
  if (IsOpen() && StageNow() == Stage::Wait && Record().passTimes >= GetCurrentCfg()->PassCnt) SetOpenStorage();
}
void TMatchSpecialLevelModel::SetOpenStorage() {
  auto& record = Record();
  auto row = GetCurrentCfg();
  SetStage(Stage::Opening);
  record.endTime = Now() + uint64_t(row->ReserveTime) * 1000;
  record.nextEnterTime = record.endTime + uint64_t(row->FailCd) * 1000;
  record.showSpecial = true;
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
    if (const int64_t left = int64_t(Record().nextEnterTime - Now());
        left < 0 || left > GetCurrentCfg()->FailCd * 1000ll)
      SetOpenStorage();
}
void TMatchSpecialLevelModel::ChallengeFailed() {
  auto& record = Record();
  auto row = GetCurrentCfg();
  record.showSpecial = false;
  record.nextEnterTime = Now() + uint64_t(row->FailCd) * 1000;
  SetStage(++record.failTimes >= row->MaxFailTimes ? Stage::FailMax : Stage::Fail);
  TellAll();
}
void TMatchSpecialLevelModel::ChallengeSuccess() {
  auto& record = Record();
  if (auto row = GetCurrentCfg(); row && !row->RewardCnt.empty()) record.winCardCnt += row->RewardCnt[0];
  SetStage(Stage::Success);
  record.showSpecial = false;
}
void TMatchSpecialLevelModel::OnCrossDay() {
  if (!IsOpen()) return;
  auto& record = Record();
  const bool last = size_t(*record.index) + 1 >= Rows().size();
  if (last && record.failTimes >= GetCurrentCfg()->MaxFailTimes) return;
  if (StageNow() != Stage::Success && (StageNow() != Stage::FailMax || isPlaying_)) return;
  SetStage(Stage::Wait);
  if (!last) ++record.index;
  record.passTimes = 0;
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
  auto& record = Record();
  if (record.winCardCnt < 1) return false;
  auto param = std::make_shared<UICollectCardGetCardRewardViewParam>(turn);
  param->CloseAction = {this, [turn] {  // the level may have filled a capsule, too
                          if (auto capsule = FindLobbyFeature("CrazyBox").prize) capsule(turn);
                        }};
  param->itemData = {kCards, record.winCardCnt};
  param->args = {.reason = BiUtil::ItemChangeReason::CardLevel, .data1 = std::to_string(*record.index)};
  if (!UIViewSystem::Instance()->Open("SpecialLevelCardRewardView", param)) return false;
  record.winCardCnt = 0;
  return true;
}
