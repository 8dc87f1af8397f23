#include "modes/match/difficulty/evaluation_model.h"

#include <algorithm>
#include <cstdlib>

#include "analytics/bi_manager.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/text/enum_name.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "modes/match/difficulty/dynamic_model.h"
#include "modes/match/difficulty/fillers.h"
#include "modes/match/level/progress.h"
#include "storage/match.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(EvaluationSystemModel);
static const bool told = (BIManager::playerTypeGroup = [] {
                           return EnumName(EvaluationSystemModel::Instance()->GetUserEvaluation());
                         }) != nullptr;

namespace {
constexpr int32_t kLeastSeconds = 150;
auto& Saved() { return GetStorage<StorageTMatch>().evaluation; }
int32_t Sum(const StorageList<int32_t>& scores) {
  int32_t sum = 0;
  for (int32_t score : scores) sum += score;
  return sum;
}
}  // namespace

EvaluationSystemModel::Skill EvaluationSystemModel::GetUserEvaluation() const {
  return Saved().evaluationRecord.Count() ? Skill(Saved().evaluationRecord[0]) : Skill::Unrated;
}

TMatch::Layout EvaluationSystemModel::GetCurrentLevelLayout() {
  AddCnt = 0;
  TMatch::Layout layout = DynamicModel::Instance()->GetCurrentDynamicLayout();
  auto tables = EvaluationSystemConfigManager::Instance();
  auto initial = tables->GetInitialLevelConfig();
  const int32_t level = Progress::MainLevel();
  auto unchanged = [&](const char* why) {
    Log(Format("玩家水平评估系统====> level {0}, player {1}, test {2}: 不调整难度，原因：{3}", level,
               EnumName(GetUserEvaluation()), *Saved().curLevelEvaluationType, why));
    return layout;
  };
  if (!initial || initial->InitialLevelRange.size() < 2 || level < initial->InitialLevelRange[0])
    return unchanged("当前关卡不是特殊关之后");
  if (level <= initial->InitialLevelRange[1]) {
    const size_t place = size_t(level - initial->InitialLevelRange[0]);
    if (place < initial->InitialLevelEvaluationType.size())
      RecordTest(Test(initial->InitialLevelEvaluationType[place]));
    Saved().modifyLayout = true;
    return unchanged("当前关卡为初始特定关卡");
  }
  if (layout.DifficultyMark == int32_t(TMatchDifficulty::Normal)) return unchanged("当前难度为普通难度");
  if (GetUserEvaluation() == Skill::AllWeak) return unchanged("当前玩家为全弱型");
  ChooseTest(TMatchDifficulty(layout.DifficultyMark));
  auto row = tables->GetLevelType(level, Saved().curLevelEvaluationType);
  if (!row) return unchanged("当前关卡的水平类型评估配置不存在");
  if (!Saved().modifyLayout) return unchanged("当前关卡不受策略影响");
  if (GetStorage<StorageTMatch>().mainLevelFailCnt >= row->FailTimes) {
    Saved().modifyLayout = false;
    return unchanged("当前关卡失败次数达到限制");
  }
  Log(Format("玩家水平评估系统====> level {0}: test {1}, {2} kinds merged, {3} added, {4} s", level,
             *Saved().curLevelEvaluationType, row->ModelChange, row->ModelAdd, row->TimeChange));
  MergeFillers(layout, row->ModelChange);
  if (row->ModelAdd > 0) {
    AddCnt = row->ModelAdd;
    AddFillers(layout, 3 * AddCnt, AddCnt, Chance());
  }
  // A shorter time is never below kLeastSeconds, but a level that had less from the start keeps it.
  if (row->TimeChange)
    layout.LevelTimes = std::max(layout.LevelTimes + row->TimeChange, std::min(kLeastSeconds, layout.LevelTimes));
  return layout;
}

void EvaluationSystemModel::ChooseTest(TMatchDifficulty difficulty) {
  if (Saved().curLevelEvaluationType) return;
  const bool demon = difficulty == TMatchDifficulty::Demon;
  const Test hands = demon ? Test::HandSpeed_VH : Test::HandSpeed_H,
             eyes = demon ? Test::EagleEye_VH : Test::EagleEye_H;
  const Skill skill = GetUserEvaluation();
  if (skill == Skill::HandSpeed || skill == Skill::EagleEye) {
    Saved().modifyLayout = Chance().Range(0, 100) < 70;
    return RecordTest(skill == Skill::HandSpeed ? hands : eyes);
  }
  Saved().modifyLayout = true;
  RecordTest(Saved().levelEvaluationTypeRecord.Get(int32_t(hands)) > 1 ? eyes : hands);
}
void EvaluationSystemModel::RecordTest(Test test) {
  if (Saved().curLevelEvaluationType) return;
  Saved().curLevelEvaluationType = int32_t(test);
  auto& given = Saved().levelEvaluationTypeRecord;
  given.Set(int32_t(test), given.Get(int32_t(test)) + 1);
}

void EvaluationSystemModel::Win(int32_t stars) {
  const Test test = Test(*Saved().curLevelEvaluationType);
  if (test == Test::None) return;
  const int32_t failures = GetStorage<StorageTMatch>().mainLevelFailCnt - 1;
  const bool scores = Saved().modifyLayout && (stars > 1 || failures <= 2);
  const bool hands = test == Test::HandSpeed_H || test == Test::HandSpeed_VH;
  (hands ? Saved().handSpeedRecord : Saved().eagleEyeRecord).Add(scores);
  Log(Format("玩家水平评估系统====> test {0}: score {1}, {2} stars, {3} failures, changed {4}", int32_t(test),
             int32_t(scores), stars, failures, int32_t(*Saved().modifyLayout)));
  auto initial = EvaluationSystemConfigManager::Instance()->GetInitialLevelConfig();
  const bool known =
      initial && initial->InitialLevelRange.size() > 1 && Progress::MainLevel() >= initial->InitialLevelRange[1];
  if (known && Saved().handSpeedRecord.Count() + Saved().eagleEyeRecord.Count() > 7) Evaluate();
  Saved().curLevelEvaluationType = 0;
  Saved().modifyLayout = false;
}
// The first result counts at once. Later ones count only when two in a row agree.
void EvaluationSystemModel::Evaluate() {
  const auto& global = EvaluationSystemConfigManager::Instance()->GlobalConfig();
  const int32_t hands = Sum(Saved().handSpeedRecord), eyes = Sum(Saved().eagleEyeRecord);
  const Skill skill = hands + eyes < global.AllWeakThreshold                ? Skill::AllWeak
                      : std::abs(hands - eyes) < global.AllRounderThreshold ? Skill::AllRounder
                      : hands < eyes                                        ? Skill::EagleEye
                                                                            : Skill::HandSpeed;
  auto& record = Saved().evaluationRecord;
  record.Add(int32_t(skill));
  Log(Format("玩家水平评估系统====> hands {0}, eyes {1}: skill {2}", hands, eyes, int32_t(skill)));
  if (record.Count() > 2) record.RemoveAt(record[1] == record[2] ? 0 : 1);
  Saved().handSpeedRecord.Clear();
  Saved().eagleEyeRecord.Clear();
  Saved().levelEvaluationTypeRecord.Clear();
}
