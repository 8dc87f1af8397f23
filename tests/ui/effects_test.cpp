/*
 * Checks visual components by their numbers after a little game time: the shine's location, the
 * offset and turn of curved letters, the touchable shape of a polygon and the text of a progress
 * bar. Most tests add the component to a node under the view root, call player.Play so that it can
 * update, and then read the result. Two of them also take a picture to be looked at.
 */
#include <gtest/gtest.h>

#include "engine/scene/template.h"
#include "tests/play/player.h"
#include "ui/effects/shiny_effect.h"
#include "ui/reserved/polygon.h"
#include "ui/reserved/slider_text.h"
#include "ui/reserved/text_wrap.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

TEST(Effects, ShinyEffectMovesOverAnImage) {
  Player player;
  auto button = Instantiate("Prefabs/UI/Common/Button", UIRoot::Instance().ViewRoot());
  auto face = button->Find("Face");
  auto shine = face->Add<ShinyEffect>();
  player.Play(1.5);
  EXPECT_NEAR(*shine->location, 0.5f, 0.05f);
  player.Picture("shine");
  shine->SetEnabled(false);
  // Disabling the effect must also take its material off the image.
  EXPECT_FALSE(face->Get<Graphic>()->material);
}

TEST(Effects, TextFollowsACurve) {
  Player player;
  auto node = Node::Make("Title", UIRoot::Instance().ViewRoot());
  RectOf(node).SetSizeDelta({900, 200});
  auto label = node->Add<Label>();
  label->SetStyle("title", "red");
  label->SetText("Treasure found!");
  auto bend = node->Add<TMTextWrap>();
  // The middle key has height 1, which CurveScale turns into 40, so the middle letter must rise by
  // more than 35. The ends stay at 0 and lean in opposite directions.
  bend->VertexCurve = "0 0, 0.5 1 out-sine, 1 0 in-sine";
  bend->CurveScale = 40;
  player.Play(0.1);
  player.Picture("text-wrap");
  auto& letters = label->Block().Characters();
  EXPECT_NEAR(letters[0].moved.y, 0, 0.1f);
  EXPECT_GT(letters[0].turn, 5);
  EXPECT_GT(letters[letters.size() / 2].moved.y, 35);
  EXPECT_LT(letters.back().turn, -5);
  label->SetTextColor({1, 0, 0});
  player.Play(0.1);
  EXPECT_LT(label->Block().Characters().back().turn, -5) << "the text stays curved after its colour has changed";
  DestroyNow(node);
}

TEST(Effects, PolygonIsTouchableOnlyInsideItsShape) {
  auto node = Node::Make("Shape");
  RectOf(node);
  // Kept inactive until points is set, so the component first becomes active with its whole shape.
  node->SetActive(false);
  auto shape = node->Add<UIPolygon>();
  shape->points = "-50 0, 50 0, 0 80";
  node->SetActive(true);
  EXPECT_TRUE(shape->Contains({0, 40}));
  // At height 40 the triangle reaches only 25 to each side, so x 40 is outside although the
  // bounding box contains it.
  EXPECT_FALSE(shape->Contains({40, 40}));
  DestroyNow(node);
}

TEST(Effects, ProgressBarAnimatesToItsNewValue) {
  Player player;
  auto bar = Instantiate("Prefabs/UI/Common/ProgressBar", UIRoot::Instance().ViewRoot());
  auto slider = bar->Add<CKSlider>();
  slider->SetSliderValue(10, 50);
  // With a duration the text still reads 10/50 right after the call. Once 0.4 seconds are over it
  // reads 30/50, and the slider stands at 0.6.
  slider->SetSliderValue(30, 50, 0.4f);
  EXPECT_EQ(player.Text("ProgressBar(Clone)/Text"), "10/50");
  player.Play(0.5);
  EXPECT_EQ(player.Text("ProgressBar(Clone)/Text"), "30/50");
  EXPECT_NEAR(bar->Get<Slider>()->Value(), 0.6f, 1e-4f);
}

}  // namespace
