#pragma once
#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/game.h"
#include "economy/energy_model.h"
#include "modes/screw/play/screw_level.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"

// Plays screw levels by touch. With `knows`, the player has had all lessons.
class ScrewPlayer : public Player {
 public:
  explicit ScrewPlayer(int32_t level, bool knows = true, std::vector<Scenario::Rows> tables = {})
      : Player({.save =
                    [level, knows] {
                      GetStorage<StorageScrew>().mainLevel = level;
                      for (auto& lesson : GameConfigManager::Instance()->GuideList())
                        if (knows) GetStorage<StorageGlobal>().guide.guideFinished.Set(lesson.GuideId, lesson.GuideId);
                    },
                .tables = std::move(tables)}) {
    AddStates(Main::Game()->Fsm());
    EnergyModel::Instance()->SetEnergyFull();
  }
  engine::Ref<ScrewLevel> Start() {
    Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, nullptr, true);
    return Begin();
  }
  // Starts the level, and taps away everything that it shows first.
  engine::Ref<ScrewLevel> Begin() {
    auto begun = [] { return ScrewLevel::Current() && !ScrewLevel::Current()->GetBoard().asleep; };
    for (int i = 0; i < 60 && !begun(); ++i) {
      Play(0.4);
      if (Sees("Test ad")) {
        Tap("Close");
        continue;
      }
      for (const char* button : {"Root/PlayButton", "Root/ContinueButton"})
        if (!begun() && Sees(button)) Tap(button);
    }
    EXPECT_TRUE(begun());
    Play(2);
    return ScrewLevel::Current();
  }
  // Taps a screw that fits into a box or, if `fits` is false, one that doesn't. Returns false if there is none.
  bool TapOne(bool fits) {
    auto level = ScrewLevel::Current();
    for (int32_t i = 0; i < int32_t(level->Plan().screws.size()); ++i)
      if (level->Rules().MayTake(i) && level->Rules().Fits(i) == fits) return TapAt(level->GetBoard().OnScreen(i));
    return false;
  }
  void Win(double pace = 0.5) {
    auto level = ScrewLevel::Current();
    for (int taps = 0; taps < 200 && level && !level->Won(); ++taps) {
      if (!TapOne(true)) TapOne(false);
      Play(pace);
    }
    EXPECT_TRUE(level && level->Won());
    Play(2.5);
  }
  void FillArea() {
    auto level = ScrewLevel::Current();
    for (int taps = 0; taps < 30 && level->Rules().State() == ScrewGameState::InProgress; ++taps) {
      TapOne(false);
      Play(0.8);
    }
    EXPECT_EQ(level->Rules().Reason(), LevelFailReason::CollectableArea);
    Play(1.5);
  }
};
