#include "engine/motion/tween.h"

#include <gtest/gtest.h>

#include "engine/object/loop.h"

using namespace engine;

namespace {

struct Witness : Object {
  std::string seen;
  void Start() { seen += "s"; }
  void Done() { seen += "c"; }
  void Killed() { seen += "k"; }
  void One() { seen += "1"; }
  void Two() { seen += "2"; }
  Task<> Watch(Tween tween) {
    co_await tween;
    seen += "w";
  }
};

struct TweenTest : testing::Test {
  Ref<Node> node = Node::Make("Star");
  Own<Witness> witness = New<Witness>();
  ~TweenTest() override { DestroyNow(node); }
  void Run(double seconds) {
    for (double t = 0; t < seconds - 1e-6; t += 0.05) Step(0.05);
  }
  Tween Watched(Tween t) {
    return t.OnComplete({witness.get(), &Witness::Done}).OnKill({witness.get(), &Witness::Killed});
  }
};

TEST_F(TweenTest, ReachesItsEndAndReportsCompletionOnce) {
  Watched(MoveTo(node, {10, 0}, 0.5f).SetEase(Ease::Linear));
  Run(0.25);
  EXPECT_NEAR(node->Position().x, 5, 1e-3);
  Run(0.5);
  EXPECT_EQ(node->Position().x, 10);
  EXPECT_EQ(witness->seen, "ck");
}

TEST_F(TweenTest, IsKilledWithoutCompletingWhenItsTargetIsDestroyed) {
  Watched(ScaleTo(node, 2.f, 0.5f));
  witness->Watch(ScaleTo(node, 2.f, 0.5f)).Detach();
  Run(0.1);
  Destroy(node);
  Run(0.2);
  EXPECT_EQ(witness->seen, "kw");
}

TEST_F(TweenTest, CompleteTweensCallsBackImmediately) {
  Watched(MoveTo(node, {10, 0}, 5));
  CompleteTweens(node);
  EXPECT_EQ(witness->seen, "ck");
  EXPECT_EQ(node->Position().x, 10);
  EXPECT_FALSE(IsTweening(node));
}

TEST_F(TweenTest, LoopsBackAndForth) {
  MoveTo(node, {10, 0}, 0.2f).SetEase(Ease::Linear).SetLoops(2, true);
  Run(0.3);
  EXPECT_NEAR(node->Position().x, 5, 1e-3);
  Run(0.2);
  EXPECT_NEAR(node->Position().x, 0, 1e-3);
}

TEST_F(TweenTest, SequencePlaysItsPartsInOrder) {
  Sequence all;
  all.Append(MoveTo(node, {10, 0}, 0.2f).SetEase(Ease::Linear))
      .Call({witness.get(), &Witness::One})
      .Interval(0.1f)
      .Append(MoveTo(node, {10, 10}, 0.2f).SetEase(Ease::Linear))
      .Join(ScaleTo(node, 3.f, 0.1f))
      .Call({witness.get(), &Witness::Two});
  Watched(all);
  Run(0.2);
  EXPECT_EQ(witness->seen, "1");
  Run(0.2);
  EXPECT_NEAR(node->Position().y, 5, 1e-3);
  EXPECT_NEAR(node->Scale().x, 3, 1e-3);
  Run(0.15);
  EXPECT_EQ(witness->seen, "12ck");
  EXPECT_EQ(node->Position(), Vec3(10, 10));
}

TEST_F(TweenTest, KillingASequenceResumesTasksAwaitingItsTweens) {
  auto later = ScaleTo(node, 2.f, 0.2f);
  Sequence all;
  all.Append(MoveTo(node, {10, 0}, 0.2f)).Append(later);
  witness->Watch(later).Detach();
  Run(0.1);
  all.Kill();
  EXPECT_EQ(witness->seen, "w");
}

TEST_F(TweenTest, KillTweensAlsoStopsTweensInSequences) {
  Sequence all;
  all.Append(MoveTo(node, {10, 0}, 0.1f)).Append(MoveTo(node, {0, 0}, 0.1f)).SetLoops(-1);
  Run(0.05);
  EXPECT_TRUE(IsTweening(node));
  KillTweens(node);
  EXPECT_FALSE(IsTweening(node));
  const Vec3 at = node->Position();
  Run(0.5);
  EXPECT_EQ(node->Position(), at);
  all.Kill();
}

TEST_F(TweenTest, OnlyUnscaledTweensRunWhileGameTimeIsPaused) {
  SetTimeScale(0);
  MoveTo(node, {10, 0}, 0.1f);
  CallLater(0.1f, {witness.get(), &Witness::One}, true);
  Run(0.3);
  SetTimeScale(1);
  EXPECT_EQ(node->Position().x, 0);
  EXPECT_EQ(witness->seen, "1");
}

TEST_F(TweenTest, RotateByCanExceedAFullTurn) {
  RotateBy(node, {0, 0, 720}, 1).SetEase(Ease::Linear);
  Run(0.25);
  EXPECT_NEAR(node->Angles().z, 180, 0.1);
}

TEST_F(TweenTest, RotateToTakesTheShortestWay) {
  node->SetAngles({0, 0, 350});
  RotateTo(node, {0, 0, 20}, 1).SetEase(Ease::Linear);
  Run(0.5);
  EXPECT_NEAR(node->Angles().z, 5, 0.1);
  Run(0.6);
  EXPECT_NEAR(node->Angles().z, 20, 0.1);
}

TEST_F(TweenTest, FollowsAPathAtEvenSpeed) {
  MoveAlong(node, {{1, 0}, {10, 0}}, 1, Path::Straight).SetEase(Ease::Linear);
  Run(0.5);
  EXPECT_NEAR(node->Position().x, 5, 1e-3);
  Run(0.6);
  EXPECT_EQ(node->Position().x, 10);
}

}  // namespace
