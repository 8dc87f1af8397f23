#include "ui/view_helpers.h"

#include <gtest/gtest.h>

#include "engine/motion/animator.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "ui/reserved/view_helpers.h"

using namespace engine;
using namespace CommonUtils;

namespace {

struct ViewHelpers : testing::Test, Object {
  Ref<Node> root = Node::Make("Root");
  std::string told;
  Callback<void()> Tell(const char* what) {
    return {static_cast<Object*>(this), [this, what] { told += what; }};
  }
  ~ViewHelpers() override { DestroyNow(root); }
  static void Pass(double seconds) {
    for (double t = 0; t < seconds - 1e-6; t += 0.01) Step(0.01);
  }
};

}  // namespace

TEST_F(ViewHelpers, PopupGrowsFromZeroAndReportsItsPeak) {
  root->SetScale(0);
  TweenOpen(root, Tell("peak"));
  Pass(0.15);
  EXPECT_EQ(told, "");
  Pass(0.03);
  EXPECT_EQ(told, "peak");
  EXPECT_GT(root->Scale().x, 1.02f);
  Pass(0.1);
  EXPECT_NEAR(root->Scale().x, 1, 1e-4);
  root->SetScale(2);
  TweenClose(root, Tell(" closed"));
  Pass(0.2);
  EXPECT_EQ(told, "peak closed");
  EXPECT_NEAR(root->Scale().y, 2, 1e-4);
}

TEST_F(ViewHelpers, NumbersCountUpToTheExactValue) {
  auto label = root->Add<Label>();
  DoNumberJump(label, 0, 100, 1, "%", Tell("done")).Detach();
  EXPECT_EQ(label->Text(), "0%");
  Pass(0.5);
  EXPECT_NE(label->Text(), "0%");
  Pass(0.8);
  EXPECT_EQ(label->Text(), "100%");
  EXPECT_EQ(told, "done");
  DoNumberJump(label, 5, 7, 0, "", Tell(" at once")).Detach();
  Pass(0.05);
  EXPECT_EQ(label->Text(), "7");
  EXPECT_EQ(told, "done at once");
}

TEST_F(ViewHelpers, AnimationsFinishWhileGameTimeIsPaused) {
  auto animator = root->Add<Animator>();
  animator->data = std::static_pointer_cast<AnimatorData>(
      AnimatorData::Decode(R"(<Animator><Clip name="Leave" length="0.3"/><State name="Leave"/></Animator>)", "Test"));
  SetTimeScale(0);
  PlayAnimationAsync(animator, "Leave", Tell("left")).Detach();
  Pass(0.25);
  EXPECT_EQ(told, "");
  Pass(0.1);
  EXPECT_EQ(told, "left");
  SetTimeScale(1);
  PlayAnimationAsync(nullptr, "Leave", Tell(" nobody")).Detach();
  EXPECT_EQ(told, "left nobody");
}

TEST_F(ViewHelpers, ScrollToCenterStopsAtTheEnds) {
  RectOf(root).SetSize({400, 300});
  auto content = Node::Make("Content", root);
  auto view = root->Add<ScrollView>();
  view->content = content;
  RectOf(content).Set({0, 1}, {1, 1}, {0.5f, 1}, {}, {0, 1000});
  auto target = Node::Make("Target", content);
  auto at = [&](float y) {
    RectOf(target).Set({0.5f, 1}, {0.5f, 1}, {0.5f, 0.5f}, {0, -y}, {100, 100});
    ScrollToCenter(view, target);
    return RectOf(content).AnchoredPosition().y;
  };
  EXPECT_NEAR(at(50), 0, 1e-3);
  EXPECT_NEAR(at(500), 350, 1e-3);
  EXPECT_NEAR(at(980), 700, 1e-3);
}

TEST_F(ViewHelpers, FindMoveAndRemoveChildren) {
  auto a = Node::Make("A", root), b = Node::Make("B", root), deep = Node::Make("C", a);
  Node::Make("C", root);
  EXPECT_EQ(FindTransform(root, "C"), deep) << "a child's descendants are searched before its siblings";
  EXPECT_FALSE(FindTransform(nullptr, "C"));
  b->SetPosition({5, 5, 0});
  AddChild(a, b, false);
  EXPECT_EQ(b->Position().x, 5);
  AddChildTo(a, b);
  EXPECT_EQ(b->Position().x, 0);
  ClearChildObjects(root);
  EXPECT_EQ(root->ChildCount(), 0u);
}

TEST(ScreenShape, DetectsNotchesAndTablets) {
  Platform& device = Platform::Get();
  const Rect whole = device.safeArea;
  EXPECT_FALSE(IsNotch());
  EXPECT_EQ(GetSafeAreaOffset(), 0);
  device.safeArea = {0, 0, 1, 0.96f};
  EXPECT_TRUE(IsNotch());
  EXPECT_EQ(GetSafeAreaOffset(), -30);
  device.safeArea = whole;
  Vec2 window = ScreenSize();
  for (auto [size, tablet] : {std::pair{Vec2{2048, 1536}, true}, {{1920, 1200}, true}, {{1080, 1920}, false}}) {
    SetScreenSize(size);
    EXPECT_EQ(IsLE_16_10(), tablet) << size.x;
  }
  EXPECT_TRUE(IsWideScreenDevice());
  SetScreenSize(window);
}

TEST(Bezier, PassesThroughItsEnds) {
  Vec3 from{0, 0, 0}, to{10, 0, 0}, top{5, 10, 0};
  EXPECT_EQ(CalculateBezierPoint(0, from, to, top), from);
  EXPECT_EQ(CalculateBezierPoint(1, from, to, top, top), to);
  EXPECT_NEAR(CalculateBezierPoint(0.5f, from, to, top).y, 5, 1e-5);
  EXPECT_NEAR(CalculateBezierPoint(0.5f, from, to, top, top).y, 7.5f, 1e-5);
}
