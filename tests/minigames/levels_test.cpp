// Checks that every level of the puzzles exists, can be won with a finger, and is shown in the list.
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "engine/ui/ui_rect.h"
#include "items/rewards.h"
#include "minigames/findfriend/find_friend.h"
#include "minigames/linediandian/line_dian_dian.h"
#include "minigames/oneline/one_line.h"
#include "minigames/pipe/pipe.h"
#include "tests/play/player.h"
#include "tools/puzzles/player.h"

using namespace engine;

namespace {

struct PuzzleLevels : testing::Test {
  Player player;
  Random chance{7};
  Ref<Node> board = player.Open("Prefabs/UI/UIPipe/UILevel")->FindDeep("Board");

  Ref<Node> Make(const std::string& address) {
    auto level = Instantiate(address, board);
    EXPECT_TRUE(level) << address;
    return level;
  }
  template <class Table>
  static void HavePictures(const char* atlas) {
    for (auto& level : Table::Instance()->LevelList())
      EXPECT_TRUE(CommonUtils::GetSprite(atlas, level.Icon)) << atlas << "/" << level.Icon;
  }
};

TEST_F(PuzzleLevels, PipesHavePicturesAndCanBeWon) {
  HavePictures<Config::PipeConfigManager>("PipeAtlas");
  for (auto& row : Config::PipeConfigManager::Instance()->LevelList()) {
    auto level = Make(Format("Pipe/Level/Level_{0}", row.ResourceId));
    if (!level) continue;
    auto game = Pipe::GameOf(*board, Pipe::ConnectorsOf(*level));
    EXPECT_TRUE(WinPipes(game, board->Rectangle()->Area(), chance)) << "pipes " << row.Id;
    DestroyNow(level);
  }
}
TEST_F(PuzzleLevels, DotsHavePicturesAndCanBeWon) {
  HavePictures<Config::LineDianDianConfigManager>("LineDianDianAtlas");
  for (auto& row : Config::LineDianDianConfigManager::Instance()->LevelList()) {
    auto level = Make(Format("LineDianDian/Prefab/Level/level{0}", row.ResourceId));
    if (!level) continue;
    const auto dots = LineDianDian::DotsOf(*level);
    EXPECT_EQ(dots.size() % 2, 0u) << "dots " << row.Id;
    auto game = LineDianDian::GameOf(*board, dots);
    EXPECT_TRUE(WinDots(game, chance)) << "dots " << row.Id;
    DestroyNow(level);
  }
}
TEST_F(PuzzleLevels, FiguresHavePicturesAndCanBeDrawn) {
  HavePictures<Config::OneLineConfigManager>("OneLine");
  for (auto& row : Config::OneLineConfigManager::Instance()->LevelList()) {
    const auto figure = OneLine::LoadFigure(row.ResourceId);
    EXPECT_TRUE(TraceAtAllSpeeds(figure)) << "figure " << row.Id;
    EXPECT_GE(HandsOnFigure(figure, chance, 60), 0.95f)
        << "figure " << row.Id << " must be won when it is drawn correctly";
    const bool choice = std::ranges::any_of(figure.m_PointConfigs, [](auto& point) { return point.Edges.size() > 2; });
    EXPECT_TRUE(choice || row.Id <= 2) << "figure " << row.Id << " must leave the player a choice";
    EXPECT_TRUE(row.Id > 2 || figure.Point(0).Edges.size() == 2) << "the lesson's figures must end where they begin";
  }
}
TEST_F(PuzzleLevels, HiddenThingsHaveRoomForAFinger) {
  HavePictures<Config::FindFriendConfigManager>("FindFriendAtlas");
  for (auto& row : Config::FindFriendConfigManager::Instance()->LevelList()) {
    auto level = Make(Format("FindFriend/Level/Level_{0}", row.ResourceId));
    if (!level) continue;
    FindFriend::FindFriendGame game(*level);
    EXPECT_GE(game.GetAllTargets().size(), 5u);
    for (auto& target : game.GetAllTargets()) {
      // How much of the target can be hit among the other things, and whether there is room for a fingertip.
      int own = 0, hit = 0, free = 0;
      auto whited = target->node()->Find<Image>("Whited");
      const auto hits = [&](Vec2 at) { return game.TargetAt(whited->node()->ToWorld(Vec3(at))) == target; };
      for (float y = -70; y <= 70; y += 10)
        for (float x = -70; x <= 70; x += 10) {
          if (!whited->Contains({x, y})) continue;
          ++own;
          if (!hits({x, y})) continue;
          ++hit;
          free += hits({x + 20, y}) && hits({x - 20, y}) && hits({x, y + 20}) && hits({x, y - 20});
        }
      // A thumb that comes down slightly beside it mustn't count as a mistake either.
      const Vec3 middle = level->ToLocal(whited->node()->WorldPosition());
      int beside = 0;
      for (Vec2 way : {Vec2{45, 0}, {0, 45}, {-45, 0}, {0, -45}}) {
        Ref<FindFriend::FindFriendTarget> found;
        beside += FindFriend::FindFriendGame(*level).FindTarget(level->ToWorld(middle + Vec3(way)), found) !=
                  FindFriendTargetResult::NonTarget;
      }
      EXPECT_GE(beside, 2) << "things " << row.Id;
      EXPECT_GT(own, 20);
      EXPECT_GE(hit * 3, own) << "things " << row.Id << ": one is mostly covered";
      EXPECT_GT(free, 0) << "things " << row.Id << ": one has no room for a finger";
    }
    DestroyNow(level);
  }
}

}  // namespace
