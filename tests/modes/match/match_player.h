#pragma once
#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/game.h"
#include "economy/energy_model.h"
#include "modes/match/level/match.h"
#include "modes/match/level/progress.h"
#include "progress/match_param.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"

// Plays levels of the triple match by touch.
class MatchPlayer : public Player {
 public:
  explicit MatchPlayer(int32_t level, Scenario scenario = {}) : Player(AtLevel(level, std::move(scenario))) {
    AddStates(Main::Game()->Fsm());
    EnergyModel::Instance()->SetEnergyFull();
    param = std::make_shared<FsmParamTMatch>();
    param->level = level;
    auto tables = TMatchConfigManager::Instance();
    param->layoutCfg = *tables->GetLayout(level, tables->GetLevel(level)->LayoutId);
  }
  std::shared_ptr<FsmParamTMatch> param;

  engine::Ref<Match> Start() {
    Main::Game()->Fsm().ChangeState(FsmStateType::TripleMatch, param, true);
    EXPECT_TRUE(Waits([] { return Match::Current() && Match::Current()->Rules().Begun(); }));
    Play(1.5);
    return Match::Current();
  }
  // Returns a toy that a finger can hit, or null if all are covered.
  engine::Ref<Toy> SeenToy(const std::function<bool(const Toy&)>& wanted, engine::Vec2* at = nullptr) {
    auto& board = Match::Current()->GetBoard();
    for (auto& toy : board.Toys()) {
      if (!toy->InPile() || !wanted(*toy)) continue;
      const engine::Vec2 place = board.GetTray().GetCamera()->WorldToScreen(toy->node()->WorldPosition()).xy();
      if (board.At(place) != toy) continue;
      if (at) *at = place;
      return toy;
    }
    return nullptr;
  }
  bool TapToy(const std::function<bool(const Toy&)>& wanted) {
    engine::Vec2 at;
    return SeenToy(wanted, &at) && TapAt(at);
  }
  // Takes all goals, one triple after the other.
  void Win(double pace = 0.3) {
    auto match = Match::Current();
    for (int taps = 0; taps < 200 && !match->Rules().Settled(); ++taps) {
      auto open = [&](const Toy& toy) {
        for (auto& goal : match->Rules().Goals())
          if (goal.toy->Id == toy.Id()) return goal.left > 0;
        return false;
      };
      auto begun = [&](const Toy& toy) { return open(toy) && match->GetBoard().GetBar().CountOf(toy.Id()) > 0; };
      if (!TapToy(begun) && !TapToy(open)) match->GetBoard().ShuffleAll();
      Play(pace);
    }
  }

 private:
  static Scenario AtLevel(int32_t level, Scenario scenario) {
    scenario.save = [level, before = scenario.save] {
      GetStorage<StorageTMatch>().mainLevel = level;
      for (auto& lesson : GameConfigManager::Instance()->GuideList())
        GetStorage<StorageGlobal>().guide.guideFinished.Set(lesson.GuideId, lesson.GuideId);
      if (before) before();
    };
    return scenario;
  }
};
