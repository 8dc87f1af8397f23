#include "progress/match_model.h"

#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/match.h"
#include "core/game.h"
#include "core/services/next_level_service.h"
#include "core/services/server_time_service.h"
#include "core/time/time_text.h"
#include "engine/platform/platform.h"
#include "progress/special_level_model.h"
#include "storage/match.h"
#include "storage/storage_manager.h"

GAME_SYSTEM(TMatchModel);

namespace {

constexpr int32_t kFreeBoostersTo = 9;   // main level; players who are further know the boosters
constexpr size_t kFirstPassesKept = 10;  // per difficulty

StorageTMatch& Record() { return GetStorage<StorageTMatch>(); }

}  // namespace

void TMatchModel::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::LOGIN_SUCCESS, this, &TMatchModel::CheckShowFreePorpLevel);
  bus.AddEventListener(EventName::TMATCH_GAME_ENTER, this, &TMatchModel::OnEnterGame);
  CheckEnterTimesData();
}

int32_t TMatchModel::GetMainLevel() {
  auto& level = Record().mainLevel;
  if (level < 1) level = 1;
  return level;
}

void TMatchModel::CheckEnterTimesData() {
  auto& record = Record();
  const int64_t now = engine::Platform::Get().NowMs();
  const int32_t days =
      CommonUtils::GetTotalDays(uint64_t(now)) - CommonUtils::GetTotalDays(uint64_t(*record.lastEnterTime));
  if (days > 0) {
    record.yestodayEnterTimes = days == 1 ? *record.todayEnterTimes : 0;
    record.yestodayPassTimes = days == 1 ? *record.todayPassTimes : 0;
    record.todayEnterTimes = 0;
    record.todayPassTimes = 0;
  }
  record.lastEnterTime = now;
}
void TMatchModel::OnEnterGame() { ++Record().todayEnterTimes; }

// Runs once per save. The boosters of the first levels are free once, but not for players who are already past these
// levels.
void TMatchModel::CheckShowFreePorpLevel() {
  auto& boost = Record().levelBoost;
  if (boost.checkedNew) return;
  boost.checkedNew = true;
  if (GetMainLevel() <= kFreeBoostersTo) return;
  boost.usedFreeClock = true;
  boost.usedFreeLighting = true;
}

void TMatchModel::AddFirstPassRecord() {
  auto& record = Record();
  StorageList<bool>* lists[] = {&record.noramlFirstPass, &record.hardFirstPass, &record.demonFirstPass};
  const int32_t mark = TMatchConfigManager::Instance()->GetDifficulty(GetMainLevel());
  if (mark >= 1 && mark <= 3) lists[mark - 1]->Add(record.mainLevelFailCnt < 2);
  for (auto* list : lists)
    if (list->Count() > kFirstPassesKept) list->RemoveAt(0);
}
void TMatchModel::MainLevelFinish() {
  auto& record = Record();
  const int32_t won = GetMainLevel();
  TMatchConfigManager::Instance()->DeleteDynamicCfgCache(won);
  AddFirstPassRecord();
  CurLevelEnterTimes = record.mainLevelFailCnt;
  record.mainLevel = won + 1;
  record.mainLevelFailCnt = 0;
  ++record.todayPassTimes;
  CheckEnterTimesData();
}

int32_t TMatchModel::Tries() {
  const int32_t at = Record().mainLevelFailCnt;
  return at > 0 ? at : Instance()->CurLevelEnterTimes;
}
bool TMatchModel::TryToAutoShowPrepareView(LobbyTurn turn) {
  const auto& rules = TMatchConfigManager::Instance()->GlobalConfig();
  const uint64_t since = ServerTime::Get().NowMs() - Record().closePrepareTime;
  if (since < uint64_t(rules.AutoShowPrepareViewLevelCD) * 1000) return false;
  if (GetMainLevel() < rules.AutoShowPrepareViewLevel || !IsJustWinInTMatch()) return false;
  if (!TMatchSpecialLevelModel::Instance()->NeedOpenSpecialMainView(turn))
    return NextLevel::Get().Open(std::move(turn), true);
  EventDispatcher::Instance().DispatchEvent(EventName::SpecialLevelRefresh);
  return true;
}
void TMatchModel::CloseAutoShowPrepareView() { Record().closePrepareTime = ServerTime::Get().NowMs(); }

bool IsJustWinInTMatch() {
  auto game = Main::Game();
  if (!game || !game->IsInDecoration()) return false;
  auto before = game->Fsm().PreviousState();
  return before && before->Type() == FsmStateType::TripleMatch && Record().mainLevelFailCnt == 0;
}
