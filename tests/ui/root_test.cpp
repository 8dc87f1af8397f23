#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/scene/camera.h"
#include "tests/play/player.h"
#include "ui/reserved/rect_extension.h"
#include "ui/reserved/skeleton_player.h"
#include "ui/reserved/tip_text.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

TEST(Root, CurtainCoversTheScreenAndDisappearsByItself) {
  Player player;
  auto& root = UIRoot::Instance();
  player.Open("Prefabs/UI/Sample/Home");
  root.ShowMaskLoading(1);
  player.Play(0.6);
  player.Picture("curtain");
  auto curtain = player.Find("Curtain");
  ASSERT_TRUE(curtain);
  EXPECT_EQ(curtain->Get<Graphic>()->Alpha(), 1);
  player.Play(1);
  EXPECT_FALSE(player.Sees("Curtain"));
}

TEST(Root, UICameraClearsOnlyWithoutAWorldCamera) {
  Player player;
  auto& root = UIRoot::Instance();
  EXPECT_TRUE(*root.mUICamera->clears);
  auto world = Node::Make("World Camera");
  world->Add<Camera>();
  player.Play(0.1);
  EXPECT_FALSE(*root.mUICamera->clears);
  DestroyNow(world);
  player.Play(0.1);
  EXPECT_TRUE(*root.mUICamera->clears);
}

TEST(Root, IsNeverSmallerThanTheReferenceSize) {
  if (std::getenv("GAME_PICTURES")) GTEST_SKIP() << "while pictures are drawn, the window decides on the size";
  Player player;
  auto& root = UIRoot::Instance();
  for (Vec2 screen : {Vec2{450, 1000}, {768, 1024}, {540, 960}}) {
    SetScreenSize(screen);
    player.Play(0.1);
    EXPECT_GE(root.RootWidth(), 1079.9f);
    EXPECT_GE(root.RootHeight(), 1919.9f);
    EXPECT_NEAR(root.RootWidth() / root.RootHeight(), screen.x / screen.y, 1e-3f);
  }
}

TEST(Root, FloatingNodesAreKeptOnTheScreen) {
  Player player;
  auto& root = UIRoot::Instance();
  auto thing = Node::Make("Thing", root.ViewRoot());
  RectOf(thing).SetSizeDelta({100, 100});
  EXPECT_FALSE(root.FitUIPos(thing, 20, 20, 20, 20));
  thing->SetPosition({root.RootWidth() / 2 - 60, 0, 0});
  EXPECT_TRUE(root.FitUIPos(thing, 20, 20, 20, 20));
  EXPECT_NEAR(thing->Position().x, root.RootWidth() / 2 - 70, 0.1f);
  DestroyNow(thing);
}

TEST(Root, HiddenCurtainDoesNotComeBack) {
  Player player;
  auto& root = UIRoot::Instance();
  root.ShowMaskLoading(1);
  player.Play(0.3);
  auto curtain = player.Find("Curtain");
  ASSERT_TRUE(curtain);
  root.HideMaskLoading();
  player.Play(0.4);
  for (int i = 0; i < 30; ++i, player.Play(0.03))
    ASSERT_FALSE(curtain->Active()) << "the curtain comes back when its time is up";
  root.HideMaskLoading();
  EXPECT_FALSE(curtain->Active());
}

TEST(Root, TipsAreShownOneAfterTheOther) {
  Player player;
  TipTextNoticeController::Show("first tip", 1);
  TipTextNoticeController::Show("second tip", 1);
  player.Play(0.5);
  player.Picture("tip");
  EXPECT_TRUE(player.Sees("first tip"));
  EXPECT_TRUE(player.Waits([&] { return player.Sees("second tip"); }, 2));
  player.Play(2);
}

TEST(Root, MarginsCountFromTheParentsEdges) {
  auto parent = Node::Make("Parent"), child = Node::Make("Child", parent);
  RectOf(parent).SetSizeDelta({400, 300});
  UIRect& rect = RectOf(child);
  rect.SetSizeDelta({100, 50});
  RectTransformExtension::SetMargin(rect, AnchorType::LEFT_TOP, {10, 20});
  EXPECT_EQ(child->Position(), (Vec3{-140, 105, 0}));
  RectTransformExtension::SetAnchorWithMargin(rect, AnchorType::RIGHT_BOTTOM, {10, 20});
  EXPECT_EQ(child->Position(), (Vec3{140, -105, 0}));
  DestroyNow(parent);
}

struct FigureTest : testing::Test, Object {
  Player player;
  int ends = 0;
  Ref<Node> node = Node::Make("Figure", UIRoot::Instance().ViewRoot());
  Ref<ZEZoduvOredod> figure;
  FigureTest() {
    node->SetActive(false);
    RectOf(node);
    node->Add<SkeletonGraphic>()->data = std::static_pointer_cast<SkeletonData>(SkeletonData::Decode(
        R"(<Skeleton><Bone name="hip"/><Skin name="plain"/><Skin name="hat"/>
             <Animation name="idle" length="1"><Bone name="hip" at="0 0 0, 1 100 0 linear"/></Animation>
             <Animation name="wave" length="0.5"><Event at="0.2" name="clap"/></Animation></Skeleton>)",
        "Figure"));
    figure = node->Add<ZEZoduvOredod>();
    node->SetActive(true);
  }
  ~FigureTest() override { DestroyNow(node); }
  Callback<void()> Ends() {
    auto* self = static_cast<FigureTest*>(this);
    return {self, [self] { ++self->ends; }};
  }
};

TEST_F(FigureTest, ReportsOnlyItsFirstEndButEveryEvent) {
  figure->AddEventListener("clap", Ends());
  figure->Play("wave", Ends(), true);
  player.Play(1.9);
  EXPECT_EQ(ends, 1 + 4);
  figure->Play("nobody", false);
  EXPECT_EQ(figure->CurAniName(), "wave");
}

TEST_F(FigureTest, ListenerCanRemoveAllListeners) {
  auto* self = static_cast<FigureTest*>(this);
  figure->AddEventListener("clap", {self, [self] { self->figure->RemoveAllEventListener(); }});
  figure->AddEventListener("clap", Ends());
  figure->Play("wave", true);
  player.Play(1.2);
  EXPECT_EQ(ends, 0);
}

TEST_F(FigureTest, PlaysAnAnimationRequestedWhileInactive) {
  node->SetActive(false);
  auto other = Copy(node);
  other->Get<ZEZoduvOredod>()->Play("wave", Ends());
  other->SetActive(true);
  player.Play(0.6);
  EXPECT_EQ(ends, 1);
  DestroyNow(other);
}

TEST_F(FigureTest, PlaysAPartOfAnAnimation) {
  figure->SetComleteAct(Ends());
  figure->SetToTime("idle", 0.3f, 0.6f);
  player.Play(0.5);
  auto& pose = node->Get<SkeletonGraphic>()->pose;
  EXPECT_NEAR(pose.TrackTime(), 0.3f, 1e-4f);
  figure->SetComleteAct(Ends());
  figure->Resume();
  player.Play(0.5);
  EXPECT_NEAR(pose.BoneAt("hip").Place().x, 60, 1e-3f);
  EXPECT_EQ(ends, 1);
  figure->Play("idle", true);
  player.Play(0.3);
  EXPECT_GT(pose.TrackTime(), 0.2f) << "the next animation isn't frozen";
}

}  // namespace
