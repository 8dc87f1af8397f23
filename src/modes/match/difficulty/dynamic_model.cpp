#include "modes/match/difficulty/dynamic_model.h"

#include <algorithm>

#include "config/hub/modules/dynamic.h"
#include "config/mini_game_config_managers.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/time/units.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "modes/match/difficulty/fillers.h"
#include "modes/match/level/progress.h"
#include "storage/match.h"
#include "storage/mini_games.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(DynamicModel);

namespace {
constexpr int32_t kFactorFrom = 486;  // main level from which a streak of wins makes levels harder

int64_t Now() { return Platform::Get().NowMs(); }
// `range` holds a single number, or the first and the last one.
bool InRange(const std::vector<int32_t>& range, int32_t value) {
  return !range.empty() && (value == range[0] || (range.size() > 1 && value >= range[0] && value <= range[1]));
}
int32_t Threes(const std::vector<int32_t>& counts) {  // three toys for every twenty
  int32_t sum = 0;
  for (int32_t count : counts) sum += count;
  return 3 * int32_t(0.05f * float(sum));
}
// Players are grouped by the mini-game that they chose first. Each group has a column in the tables; 0 there stands for
// the first column.
int32_t Choose(int32_t base, int32_t second, int32_t third) {
  const int32_t game = GetStorage<StorageLittleGame>().firstSelectGame;
  const int32_t group = game ? LittleGameCommonConfigManager::Instance()->GetFirstSelectGroupId(game) : 1;
  const int32_t own = group == 1 ? 0 : group == 2 ? second : third;
  return own > 0 ? own : base;
}
}  // namespace

int32_t DynamicModel::Coefficient() {
  auto& saved = GetStorage<StorageTMatch>();
  int32_t coefficient = saved.mainLevelFailCnt, days = 0, forDays = 0, reserve = 0;
  if (CurDifficulty == TMatchDifficulty::Demon) {
    auto tables = Config::DynamicConfigManager::Instance();
    if (saved.enterTime > 0) days = int32_t(std::max<int64_t>(Now() / kDayMs - saved.enterTime / kDayMs, 0));
    for (auto& row : tables->PauseCoefficientList())
      if (InRange(row.Day, days)) {
        forDays = row.Coefficient;
        break;
      }
    for (auto& row : tables->ReserveCoefficientList())
      if (InRange(row.Last, saved.lastCoefficient)) {
        reserve = row.Reserve + (row.ReserveType == 1 ? *saved.lastCoefficient : 0);
        break;
      }
  }
  const int32_t factor = Progress::MainLevel() >= kFactorFrom ? *saved.difficultyFactor : 0;
  coefficient += forDays + reserve + factor;
  Log(Format(
      "动态调整难度====> coefficient {0}: {1} failures, {2} for {3} days, reserve {4}, factor {5}; {6} unpaid days",
      coefficient, *saved.mainLevelFailCnt, forDays, days, reserve, factor,
      IAPController::Instance()->model->GetNotPayDays()));
  saved.currentCoefficient = coefficient;
  return coefficient;
}

TMatch::Layout DynamicModel::GetCurrentDynamicLayout() {
  auto layout = ChooseLayout();
  Log(Format("动态调整难度====> level {0}: coefficient {1}, layout {2}, change {3} with {4} toys, cut time {5}",
             Progress::MainLevel(), *GetStorage<StorageTMatch>().currentCoefficient, layout.Id, DynamicType,
             DynamicCount, *GetStorage<StorageTMatch>().cutTime));
  return layout;
}
TMatch::Layout DynamicModel::ChooseLayout() {
  auto& saved = GetStorage<StorageTMatch>();
  auto tables = TMatchConfigManager::Instance();
  if (saved.mainLevelFailCnt == 0 || saved.enterTime == 0) saved.enterTime = Now();
  DynamicType = DynamicCount = 0;
  NeedAddLayer = IsReduceMoreDifficulty = false;
  const int32_t main = Progress::MainLevel();
  auto level = tables->GetLevel(main);
  if (!level) return {};
  CurDifficulty = TMatchDifficulty(tables->GetDifficulty(main));
  const int32_t coefficient = Coefficient();
  const int32_t threshold =
      Choose(level->ReduceGradeThreshold, level->ReduceGradeThreshold2, level->ReduceGradeThreshold3);
  int32_t id = Choose(level->LayoutId, level->LayoutId2, level->LayoutId3);
  if (coefficient >= threshold) {
    DynamicType = 2;
    id = Choose(level->EasierLayoutId, level->EasierLayoutId2, level->EasierLayoutId3);
  }
  auto row = tables->GetLayout(level->LevelId, id);
  if (!row) return {};
  TMatch::Layout layout = *row;
  const bool harder = MakeHarder(layout, coefficient);
  auto group = DynamicConfig::Model::Instance().Group();
  if (harder || !group || CurDifficulty != TMatchDifficulty::Demon ||
      IAPController::Instance()->model->GetNotPayDays() <= group->NotPayDay)
    return layout;
  if (coefficient >= threshold + 5) {
    const int32_t fewer = Threes(layout.NormalItemCnt);
    RemoveFillers(layout, fewer);
    DynamicCount = -fewer;
    IsReduceMoreDifficulty = true;
    NeedAddLayer = coefficient >= threshold + 10;
  }
  if (DynamicType == 0) DynamicType = 3;
  return layout;
}
bool DynamicModel::MakeHarder(TMatch::Layout& layout, int32_t coefficient) {
  if (coefficient >= -2) return false;
  DynamicType = 1;
  DynamicCount = Threes(layout.NormalItemCnt);
  AddFillers(layout, DynamicCount, 5, Chance());
  if (Progress::MainLevel() < kFactorFrom) return true;
  if (coefficient < -5) {
    const int32_t more = std::min(3 * (-5 - coefficient), 120);
    AddFillers(layout, more, 5, Chance());
    DynamicCount += more;
  }
  auto& cut = GetStorage<StorageTMatch>().cutTime;
  if (cut == 0) cut = coefficient < -10 ? std::min(5 * ((-coefficient - 1) / 10), 60) : -1;
  return true;
}
void DynamicModel::HalfDifficultyFactor() {
  auto& factor = GetStorage<StorageTMatch>().difficultyFactor;
  lastFactor_ = factor;
  factor = lastFactor_ / 2;
}
void DynamicModel::Win() {
  auto& saved = GetStorage<StorageTMatch>();
  if (CurDifficulty == TMatchDifficulty::Demon) saved.lastCoefficient = *saved.currentCoefficient;
  if (Progress::MainLevel() >= kFactorFrom) saved.difficultyFactor = lastFactor_ - 1;
  saved.cutTime = 0;
}
