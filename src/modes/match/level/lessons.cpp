#include "modes/match/level/lessons.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "engine/object/log.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/level/match.h"
#include "modes/match/level/progress.h"

using namespace engine;

namespace {
constexpr GuideTargetType kThree[] = {GuideTargetType::MatchItemTripleOfOne, GuideTargetType::MatchItemTripleOfTwo,
                                      GuideTargetType::MatchItemTripleOfThree};
// Where the nine toys of the first level lie: three rows, each a little askew.
constexpr Vec3 kFirst[] = {{-1.81f, 0.6f, 2.29f},  {0, 0.6f, 1.49f},  {1.81f, 0.6f, 0.69f},
                           {-1.87f, 0.6f, 0.05f},  {0, 0.6f, -0.75f}, {1.87f, 0.6f, -1.55f},
                           {-1.93f, 0.6f, -2.07f}, {0, 0.6f, -2.87f}, {1.93f, 0.6f, -3.67f}};
GuideSubSystem& Tutor() { return *GuideSubSystem::Instance(); }
}  // namespace

bool Lessons::Arrange(Match& match) {
  if (!match.Kind().main || match.Data()->level != 1 || Tutor().IsFinished("GUIDE_101")) return false;
  auto& toys = match.GetBoard().Toys();
  size_t found = 0;
  for (auto& toy : toys)
    if (found < std::size(kThree) && toy->Id() == match.Rules().Goals()[0].toy->Id)
      Tutor().RegisterTarget(kThree[found++], toy->node());
  if (toys.size() != std::size(kFirst)) {
    LogFault("the first level has other toys than its lesson expects");
    return false;
  }
  for (size_t i = 0; i < toys.size(); ++i) toys[i]->ShowFaceUp(kFirst[i]);
  return true;
}
static Ref<Toy> Taught(Board& board) {
  struct Step {
    std::string_view guide;
    GuideTargetType target;
    int32_t thing = 0;  // the parameter that the target was registered with; 0: none
  };
  static constexpr Step kSteps[] = {{"GUIDE_101", kThree[0]},
                                    {"GUIDE_102", kThree[1]},
                                    {"GUIDE_103", kThree[2]},
                                    {"GUIDE_121", GuideTargetType::MatchItemGlodenHatter, kLightningThing},
                                    {"GUIDE_122", GuideTargetType::MatchItemGlodenHatter, kClockThing},
                                    {"GUIDE_123", GuideTargetType::MatchItemWeeklyChallenge}};
  const std::string now = Tutor().GetCurGuideId();
  for (auto& step : kSteps)
    if (step.guide == now)
      return board.ToyOf(Tutor().GetTarget(step.target, step.thing ? std::to_string(step.thing) : ""));
  return nullptr;
}
Ref<Toy> Lessons::Find(Board& board, Vec2 at) { return Tutor().IsShowingGuide() ? Taught(board) : board.At(at); }
void Lessons::Uncover(Board& board) {
  if (auto toy = Taught(board); toy && toy->InPile()) board.Uncover(toy);
}
void Lessons::OnTaken(const Toy& toy) {
  const int32_t booster = toy.Row().BoosterId;
  if (booster == kLightningThing || booster == kClockThing)
    Tutor().FinishCurrent(GuideTargetType::MatchItemGlodenHatter);
  auto item = GameConfigManager::Instance()->GetItem(booster);
  if (item && ItemType(item->ItemType) == ItemType::WeeklyChallengeCollect)
    Tutor().FinishCurrent(GuideTargetType::MatchItemWeeklyChallenge);
  for (auto one : {kThree[0], kThree[1]})  // OnMatched finishes the third
    if (Tutor().GetTarget(one) == toy.node()) Tutor().FinishCurrent(one);
}
// Waits first, because the next lesson would darken the first match.
Task<> Lessons::OnMatched(Ref<Match> match, int32_t toy) {
  if (match->Data()->level != 1 || toy != match->Rules().Goals()[0].toy->Id) co_return;
  co_await Seconds(0.6);
  Tutor().FinishCurrent(kThree[2]);
}
Task<> Lessons::FillBar(Ref<Match> match) {
  for (int i = 0; i < 3; ++i) co_await NextFrame();
  if (!match || !match->Kind().main ||
      match->Data()->level != TMatchConfigManager::Instance()->GlobalConfig().MatchLevelBoosterUnlock2 ||
      Tutor().IsFinished("GUIDE_112"))
    co_return;
  std::vector<int32_t> kinds;
  for (auto& toy : std::vector(match->GetBoard().Toys())) {
    if (kinds.size() == 3) break;
    if (match->Rules().IsGoal(toy->Id()) || std::ranges::find(kinds, toy->Id()) != kinds.end()) continue;
    kinds.push_back(toy->Id());
    match->GetBoard().Take({toy});
  }
}
