#include <gtest/gtest.h>

#include "config/feature_config_managers.h"
#include "core/composition.h"
#include "core/game.h"
#include "engine/data/text.h"
#include "modes/screw/play/screw_level.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

// Somebody who plays screw levels by touch.
class ScrewPlayer : public Player {
 public:
  explicit ScrewPlayer(int32_t level) : Player({.save = [level] { GetStorage<StorageScrew>().mainLevel = level; }}) {
    AddStates(Main::Game()->Fsm());
  }
  Ref<ScrewLevel> Start() {
    Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, nullptr, true);
    EXPECT_TRUE(Waits([] { return ScrewLevel::Current() && !ScrewLevel::Current()->GetBoard().asleep; }));
    Play(0.6);
    return ScrewLevel::Current();
  }
  // Rather what fits; false: nothing lies open yet.
  bool TapOne(bool fits) {
    auto level = ScrewLevel::Current();
    for (int32_t i = 0; i < int32_t(level->Plan().screws.size()); ++i)
      if (level->Rules().MayTake(i) && level->Rules().Fits(i) == fits) return TapAt(level->GetBoard().OnScreen(i));
    return false;
  }
};

TEST(ScrewLevels, AllThatTheTablesNameCanBePlayed) {
  Player player;
  auto tables = ScrewGameConfigManager::Instance();
  auto check = [](int32_t id) {
    auto file = LoadAsset<TextAsset>(Format("ScrewGame/Config/ss_{0}", id));
    ASSERT_TRUE(file) << id;
    ScrewPlan plan;
    EXPECT_EQ(ReadScrewPlan(file->Text(), plan), "") << id;
    EXPECT_NE(ReadScrewPlan(file->Text().substr(0, file->Text().size() / 2), plan), "") << id;
  };
  for (auto& row : tables->ScrewLevelsList()) check(row.LevelId);
  for (auto& row : tables->ScrewLoopLevelsList()) check(row.LevelId);
}

TEST(ScrewLevels, AreWonByTouchAndOpenTheNextOne) {
  for (int32_t index : {1, 2, 3, 12}) {
    ScrewPlayer player(index);
    auto level = player.Start();
    player.Picture(Format("screws_{0}", index));
    for (int taps = 0; taps < 200 && level && !level->Won(); ++taps) {
      if (!player.TapOne(true)) player.TapOne(false);
      player.Play(0.5);
      if (taps == 4) player.Picture(Format("screws_{0}_later", index));
    }
    ASSERT_TRUE(level) << index;
    EXPECT_TRUE(level->Won()) << index;
    EXPECT_EQ(ScrewMainLevel(), index + 1);
  }
}

}  // namespace
