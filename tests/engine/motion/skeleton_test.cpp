#include "engine/motion/skeleton.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct SkeletonTest : testing::Test, Object {
  SkeletonPose pose;
  std::string seen;
  SkeletonTest() {
    pose.SetData(std::static_pointer_cast<SkeletonData>(SkeletonData::Decode(R"(<Skeleton>
        <Bone name="hip" at="0 10"/><Bone name="neck" parent="hip" at="0 5"/>
        <Slot name="eye" bone="neck" picture="open"/>
        <Animation name="nod"><Bone name="hip" turn="0 0, 1 90"/><Slot name="eye" picture="0.5 closed"/><Event at="0.5" name="blink"/></Animation>
        <Animation name="rest" length="1"/></Skeleton>)",
                                                                             "Test")));
    auto* self = static_cast<Object*>(this);
    pose.Completed.Add({self, [this](int, std::string_view name) { (seen += name) += ";"; }});
    pose.Happened.Add({self, [this](std::string_view name) { seen += name; }});
  }
};

TEST_F(SkeletonTest, BonesFollowTheirParents) {
  EXPECT_NEAR(pose.BoneAt("neck").Place().y, 15, 1e-4);
  pose.Play(0, "nod", false);
  pose.Advance(1);
  EXPECT_NEAR(pose.BoneAt("neck").Place().x, -5, 1e-3);
  EXPECT_NEAR(pose.BoneAt("neck").Place().y, 10, 1e-3);
  EXPECT_EQ(seen, "blinknod;");
}

TEST_F(SkeletonTest, LoopsReportEachRoundAndQueuedAnimationsFollow) {
  pose.Play(0, "nod", true);
  for (int i = 0; i < 21; ++i) pose.Advance(0.1f);
  EXPECT_EQ(seen, "blinknod;blinknod;");
  pose.Play(0, "nod", false);
  pose.Queue(0, "rest", true);
  for (int i = 0; i < 12; ++i) pose.Advance(0.1f);
  EXPECT_EQ(pose.Current(), "rest");
}

TEST_F(SkeletonTest, AnimationStartedInAnEventIsNotCompletedEarly) {
  auto* self = static_cast<Object*>(this);
  pose.Happened.Add({self, [this](std::string_view) { pose.Play(0, "rest", false); }});
  pose.Play(0, "nod", false);
  pose.Advance(1);
  EXPECT_EQ(seen, "blink");
  pose.Advance(1);
  EXPECT_EQ(seen, "blinkrest;");
}

TEST_F(SkeletonTest, UnknownAnimationCompletesImmediately) {
  pose.Play(0, "fly", false);
  EXPECT_EQ(seen, "fly;");
  EXPECT_TRUE(pose.Current().empty());
}

}  // namespace
