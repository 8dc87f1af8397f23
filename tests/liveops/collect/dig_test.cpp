#include <gtest/gtest.h>

#include "core/debug_options.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "liveops/collect/dig/dig.h"
#include "liveops/framework/activity_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/fly/fly_targets.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct Digging : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 30; }}};
  DigTreasureController& dig = *DigTreasureController::Instance();
  Digging() { ActivityModel::Instance().Take({FromCalendar("dig_treasure")}); }

  void Win(int32_t shovels, bool win = true) { PlayLevel({{713, shovels}}, win); }
  std::vector<int32_t> Hiding() {
    std::vector<int32_t> blocks;
    auto board = dig.Board();
    for (size_t i = 0; i < board.treasures.size(); ++i)
      for (int32_t block : board.Covered(i)) blocks.push_back(block);
    return blocks;
  }
};

}  // namespace

TEST_F(Digging, FindsTreasuresAndOpensTheirBoxByTouch) {
  ASSERT_TRUE(dig.IsOpen());
  EXPECT_EQ(dig.Score(), 10) << "the event begins with ten free shovels";
  Win(3);
  Win(6, false);
  EXPECT_EQ(dig.Score(), 13);
  EntryHost lobby{"ButtonDigTreasure", "ButtonDigTreasureGiftPack"};
  player.Play(1.1);
  player.Picture("dig_lobby");
  player.Tap("ButtonDigTreasure");
  player.Play(5);
  player.Picture("dig_board");
  EXPECT_EQ(FindFlyTarget(ItemType::DigTreasure, kFlyShop), player.Find("IceChiselGroup/Text"))
      << "bought shovels fly to their counter";
  const auto blocks = Hiding();
  player.Tap("Block" + std::to_string(blocks[0]));
  for (const char* lesson : {"treasures", "box"}) {  // further lessons tell what else there is
    player.Play(1.5);
    player.Picture(std::string("dig_lesson_") + lesson);
    player.TapAt({270, 700});
  }
  player.Play(3);
  player.Picture("dig_help");
  player.TapAt({270, 700});
  player.Play(1);
  EXPECT_TRUE(player.Sees("Root/hand")) << "a hand points to the rest of the first treasure";
  for (size_t i = 1; i < blocks.size(); ++i) {
    player.Tap("Block" + std::to_string(blocks[i]));
    player.Play(2);
  }
  EXPECT_EQ(dig.Score(), 13 - int32_t(blocks.size()));
  EXPECT_TRUE(dig.BoxWaits(1));
  player.Play(3);
  EXPECT_EQ(dig.Board().level, 2);
  player.Picture("dig_second_board");

  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("BoxItem1");
  EXPECT_EQ(Currency::Get().Amount(201), coins + 40) << "the coins are granted before a window shows them";
  EXPECT_TRUE(dig.BoxTaken(1));
  EXPECT_TRUE(dig.OpenBox(1).empty());
  player.Play(1);
  player.Tap("ClaimButton");
  player.Play(3);
  player.Picture("dig_reward");
  player.Tap("ContinueButton");
  player.Play(3);

  while (dig.Score() > 0)
    for (int32_t block = 0; block < 16; ++block)
      if (dig.Dig(block)) break;
  for (int32_t block = 15; block >= 0; --block)
    if (!dig.Board().open[size_t(block)]) {
      player.Tap("Block" + std::to_string(block));
      break;
    }
  player.Play(1);
  player.Picture("dig_no_shovel");
  player.Tap("Root/Buttons/PackButton");
  player.Play(1);
  player.Picture("dig_pack");
}

TEST_F(Digging, CountsTheShovelsOfALevelThatIsWonJustAfterTheEnd) {
  Win(3);
  const auto level = BeginLevel();
  auto run = FromCalendar("dig_treasure");
  run.end = ServerTime::Get().NowMs() - 1;
  ActivityModel::Instance().Take({run});
  EndLevel(level, {{713, 2}});
  EXPECT_EQ(dig.Score(), 15);
}

TEST_F(Digging, ALessonThatThePlayerHasLeftBeginsAgain) {
  ASSERT_TRUE(dig.Dig(Hiding()[0]));
  EntryHost lobby{"ButtonDigTreasure"};
  player.Play(1.1);
  player.Tap("ButtonDigTreasure");
  player.Play(1.5);
  EXPECT_EQ(GuideSubSystem::Instance()->GetCurGuideId(), "GUIDE_1701");
  player.Tap("Block" + std::to_string(Hiding()[1]));
  EXPECT_EQ(dig.Score(), 8);
}

TEST_F(Digging, StartsAgainWhenADeveloperResetsIt) {
  Win(3);
  EXPECT_EQ(dig.Score(), 13);
  EXPECT_TRUE(PressDebugOption("DigTreasureReset"));
  EXPECT_EQ(dig.Score(), 10) << "the free shovels are back";
}

TEST_F(Digging, ContinuesWhileAFoundTreasureFlies) {
  dig.AddScore(20, {});
  for (int32_t block : Hiding()) dig.Dig(block);
  UIViewSystem::Instance()->Open("DigTreasureMainPopup");
  player.Play(1);
  const int32_t shovels = dig.Score();
  const auto blocks = Hiding();
  for (size_t i = 0; i + 1 < blocks.size(); ++i) {  // these hide at least two treasures
    player.Tap("Block" + std::to_string(blocks[i]));
    player.Play(0.1);
    EXPECT_EQ(dig.Score(), shovels - int32_t(i) - 1);
  }
  player.Tap("Root/CloseButton");
  player.Play(3);
  EXPECT_TRUE(player.Sees("Root/BoxRew")) << "the window stays open until the treasure has landed";
  player.Tap("Root/CloseButton");
  player.Play(1);
  EXPECT_FALSE(player.Sees("Root/BoxRew"));
}

TEST_F(Digging, TheTreasureListHasRoomForTheLastBoards) {
  dig.AddScore(200, {});
  while (dig.Board().level < DigTreasureController::kLevels)
    for (int32_t block : Hiding()) dig.Dig(block);
  UIViewSystem::Instance()->Open("DigTreasureMainPopup");
  player.Play(1);
  auto list = player.Find("Root/AquariumGroup/FishSpecies");
  ASSERT_TRUE(list);
  for (auto& treasure : list->Children()) {
    const Rect area = treasure->Rectangle()->Area(), room = list->Rectangle()->Area();
    const float left = treasure->Position().x + area.x;
    if (treasure->Active()) EXPECT_TRUE(left >= room.x && left + area.width <= room.Right()) << left;
  }
}

TEST_F(Digging, EndsWithTheLastBoxOfTheLastBoard) {
  dig.AddScore(200, {});
  for (int32_t level = 1; level <= DigTreasureController::kLevels; ++level) {
    const auto blocks = Hiding();
    EXPECT_FALSE(dig.Dig(-1));
    for (int32_t block : blocks) {
      auto dug = dig.Dig(block);
      ASSERT_TRUE(dug);
      EXPECT_EQ(dug->level, block == blocks.back() ? level : 0);
      if (block != blocks.back()) EXPECT_FALSE(dig.Dig(block)) << "the block is already open";
    }
  }
  EXPECT_TRUE(dig.IsFinished());
  const int32_t left = dig.Score();
  EXPECT_FALSE(dig.Dig(0));
  EXPECT_EQ(dig.Score(), left);
  for (int32_t level = 1; level <= DigTreasureController::kLevels; ++level) {
    EXPECT_TRUE(dig.IsOpen());
    EXPECT_FALSE(dig.OpenBox(level).empty());
  }
  EXPECT_FALSE(dig.IsOpen());
}

TEST_F(Digging, RejectsTablesThatCannotBePlayed) {
  for (auto [from, to] : {std::pair{"\"Size\": 6", "\"Size\": 3"},
                          {"\"ItemIds\": [2, 1]", "\"ItemIds\": [2, 99]"},
                          {"\"X\": [1, 3], \"Y\": [1, 3]", "\"X\": [1, 2], \"Y\": [1, 1]"}}) {
    auto run = FromCalendar("dig_treasure");
    run.id += to;
    std::string bare = from, with = to;
    for (auto* text : {&bare, &with, &run.tables}) std::erase(*text, ' ');
    const size_t at = run.tables.find(bare);
    ASSERT_NE(at, std::string::npos) << from;
    run.tables.replace(at, bare.size(), with);
    ActivityModel::Instance().Take({run});
    EXPECT_FALSE(dig.IsOpen()) << to;
    EXPECT_EQ(player.TakeFaults(), 1);
  }
}
