#include "engine/motion/animator.h"

#include <gtest/gtest.h>

#include "engine/object/loop.h"
#include "engine/ui/canvas.h"

using namespace engine;

namespace {

constexpr const char* kXml = R"(<Animator>
  <Clip name="Appear">
    <Track path="Box" value="scale" keys="0 0.5, 0.2 1.2, 0.4 1"/>
    <Track path="Box" value="alpha" keys="0 0, 0.4 1"/>
    <Track path="Box" value="Image.grey" keys="0 1, 0.4 0"/>
    <Track path="Nowhere" value="scale" keys="0 1"/>
    <Track path="Box" value="at" keys="broken"/>
    <Event at="0" call="Begin"/>
    <Event at="0.3" call="Shine" text="gold"/>
    <Event at="0.4" call="End"/>
  </Clip>
  <Clip name="Breathe" length="1" loop="true">
    <Track path="Box" value="turn" keys="0 0, 0.5 10, 1 0"/>
    <Event at="0.5" call="Breath"/>
  </Clip>
  <State name="Appear" next="Breathe"/>
  <When trigger="hide" to="Breathe"/>
</Animator>)";

struct AnimatorTest : testing::Test, Object {
  Ref<Node> root = Node::Make("Root");
  Ref<Node> box = Node::Make("Box", root);
  Ref<Image> image = box->Add<Image>();
  Ref<Animator> animator;
  std::string called;
  void OnCalled(std::string_view call, std::string_view text) { (called += call) += text; }
  AnimatorTest() {
    root->SetActive(false);
    animator = root->Add<Animator>();
    animator->data = std::static_pointer_cast<AnimatorData>(AnimatorData::Decode(kXml, "Test"));
    animator->Called.Add(
        {static_cast<Object*>(this), [this](std::string_view c, std::string_view t) { OnCalled(c, t); }});
    root->SetActive(true);
  }
  ~AnimatorTest() override { DestroyNow(root); }
  void Run(double seconds) {
    for (double t = 0; t < seconds - 1e-6; t += 0.05) Step(0.05);
  }
};

TEST_F(AnimatorTest, PlaysItsFirstStateAndGoesOnToTheNext) {
  animator->Advance(0);
  EXPECT_NEAR(box->Scale().x, 0.5f, 1e-4);
  EXPECT_EQ(called, "Begin");
  Run(0.2);
  EXPECT_NEAR(box->Scale().y, 1.2f, 1e-3);
  EXPECT_NEAR(box->Get<CanvasGroup>()->Alpha(), 0.5f, 1e-3);
  EXPECT_NEAR(*image->grey, 0.5f, 1e-3);
  Run(0.25);
  EXPECT_EQ(called, "BeginShinegoldEnd");
  EXPECT_EQ(animator->Current(), "Breathe");
  Run(2);
  EXPECT_EQ(called, "BeginShinegoldEndBreathBreath");
}

TEST_F(AnimatorTest, DamagedClipsDontCrashOrHang) {
  for (const char* damage : {R"(<State name="A" layer="-1"/>)", R"(<State name="A" layer="2147483647"/>)",
                             R"(<State name="A" speed="1e30"/>)", R"(<State name="A" speed="inf"/>)",
                             R"(<State name="A" speed="-1e30"/>)"}) {
    SCOPED_TRACE(damage);
    std::string xml = R"(<Animator><Clip name="A" length="0.001" loop="true"><Event at="0" call="E"/>
      <Track path="Box" value="position" keys="0 1, 1 2"/><Track path="Box" value="scale" keys="0 nan"/></Clip>)";
    animator->data = std::static_pointer_cast<AnimatorData>(AnimatorData::Decode(xml + damage + "</Animator>", "Test"));
    called.clear();
    ASSERT_TRUE(animator->Play("A"));
    Run(0.2);
    EXPECT_LT(called.size(), 100u);
    EXPECT_NEAR(box->Position().x, 1, 0.1f);
    EXPECT_EQ(box->Scale().x, 1);
  }
}

TEST_F(AnimatorTest, RestartsWhenItIsShownAgain) {
  Run(0.5);
  root->SetActive(false);
  root->SetActive(true);
  EXPECT_EQ(animator->Current(), "Appear");
  EXPECT_FALSE(animator->Play("Unknown"));
  EXPECT_FLOAT_EQ(animator->ClipLength("Appear"), 0.4f);
  EXPECT_FLOAT_EQ(animator->ClipLength("Unknown"), 1);
  animator->Trigger("hide");
  EXPECT_EQ(animator->Current(), "Breathe");
  animator->CrossFade("Appear", 0.1f);
  Step(0.05);
  EXPECT_GT(box->Scale().x, 0.5f);
}

}  // namespace
