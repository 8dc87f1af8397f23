#include <gtest/gtest.h>

#include "engine/ui/ui_rect.h"
#include "lobby/guide/guide_kit.h"
#include "tests/play/player.h"
#include "ui/effects/path_skeletal_image.h"

using namespace engine;

namespace {

TEST(GuideKit, TheHoleOfTheMaskShrinksAndReportsTaps) {
  Player player;
  auto lesson = player.Open("Prefabs/Sample/Lesson");
  auto mask = lesson->Find<GuideMask>("Mask");
  std::vector<GameGuideTouchMaskEnum> pressed;
  mask->OnTouchMaskEvent = {mask.get(), [&](GameGuideTouchMaskEnum where, Vec2) { pressed.push_back(where); }};
  const Vec2 middle = player.PixelsOf(*lesson->Find("Target"));
  player.TapAt(middle);  // there is no hole yet
  mask->ChangeTarget(lesson->Find("Target"));
  EXPECT_FLOAT_EQ(mask->targetRadius, 100);
  EXPECT_FLOAT_EQ(mask->currentRadius, 150);
  player.Play(0.3);
  player.Picture("kit_closing");
  EXPECT_GT(mask->currentRadius, 100);
  player.Play(3);
  EXPECT_NEAR(mask->currentRadius, 100, 0.001);
  const float pixels = 0.5f;  // on the player's screen, for one unit of the canvas
  player.TapAt(middle + Vec2{99 * pixels, 0});
  player.TapAt(middle + Vec2{102 * pixels, 0});
  using enum GameGuideTouchMaskEnum;
  EXPECT_EQ(pressed, (std::vector{Outside, Within, Outside}));
  mask->ChangeTarget(lesson->Find("Target"), true, {300, 120});
  EXPECT_FLOAT_EQ(mask->targetRadius, 300);
  lesson->Find<GuideNpcSay>("Say")->NpcSay("guide_201", {0, 300}, true);
  auto arrow = lesson->Find<GuideArrow>("Arrow");
  arrow->WorldPointTo(lesson->Find("Target")->WorldPosition(), 150, true);
  arrow->SetCircleVisible(true);
  EXPECT_FLOAT_EQ(arrow->node()->Find("Image")->Scale().x, -1);
  EXPECT_FLOAT_EQ(arrow->node()->Find("Image")->Position().x, -60);
  player.Play(1.2);
  player.Picture("kit");
}

TEST(PathSkeletalImage, LoadsItsFigureOnlyOnRequest) {
  Player player;
  auto node = Node::Make("Figure", player.Root());
  node->SetActive(false);
  auto figure = node->Add<PathSkeletalImage>();
  figure->dataPath = "Prefabs/UI/UIStory/Talker";
  figure->immediate = false;
  node->SetActive(true);
  EXPECT_FALSE(figure->pose.Data());
  figure->StartExecute();
  EXPECT_TRUE(figure->pose.Data());
}

}  // namespace
