#include "engine/scene/pool.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "screen_fixture.h"

using namespace engine;

// Templates can only use components that exist. This one has all kinds of settings.
class Spinner : public Component {
 public:
  Setting<float> speed_{90};
  Setting<Ref<Node>> target;
  Setting<Ref<Label>> label;
  std::string diary;
  void OnCreated() override { diary += target.Value() ? "created with target;" : "created;"; }
};
GAME_COMPONENT(Spinner);

namespace {

using TemplateTest = ScreenFixture;

TEST_F(TemplateTest, MakesNodesWithRectanglesAndSettings) {
  auto made = Show(R"(<Screen>
    <Node name="Bar" anchor="wide bottom" at="0 74" size="-20 148" add="Spinner" speed="5" target="Icon" label="../Title"/>
    <Label name="Title" anchor="top" at="0 -10" size="600 80" text="Hello" font="title" Label.lines="2"/>
    <Node name="Asleep" active="false" scale="2" turn="90" add="CanvasGroup" alpha="0.5"/>
    <Thing name="Far" at="1 2 3"><Spinner at="4 5 6"/><Label/></Thing>
    <Node name="Mirrored" scale="-1 1"/>
  </Screen>)");
  EXPECT_EQ(log, std::vector<std::string>{"Test:2: nothing found at 'Icon'"});
  EXPECT_EQ(made->Name(), "Test(Clone)");
  EXPECT_EQ(made->Rectangle()->Size(), (Vec2{1080, 1920}));
  auto bar = made->Find("Bar");
  EXPECT_EQ(bar->Rectangle()->Size(), (Vec2{1060, 148}));
  EXPECT_EQ(bar->Position().y, -960 + 74);
  auto spinner = bar->Get<Spinner>();
  EXPECT_EQ(*spinner->speed_, 5);
  EXPECT_EQ(*spinner->label, made->Find<Label>("Title"));
  EXPECT_EQ(spinner->diary, "created;");
  EXPECT_EQ(made->Find<Label>("Title")->Text(), "Hello");
  EXPECT_FALSE(made->Find("Asleep")->Active());
  EXPECT_EQ(made->Find("Asleep")->Scale().x, 2);
  EXPECT_NEAR(made->Find("Asleep")->Angles().z, 90, 1e-3);
  EXPECT_EQ(made->Find<CanvasGroup>("Asleep")->Alpha(), 0.5f);
  EXPECT_EQ(made->Find("Mirrored")->Scale(), (Vec3{-1, 1, 1}));
  EXPECT_FALSE(made->Find("Far")->Rectangle());
  EXPECT_EQ(made->Find("Far")->Position(), (Vec3{1, 2, 3}));
  EXPECT_FALSE(made->Find("Far/Spinner")->Rectangle());
  EXPECT_EQ(made->Find("Far/Spinner")->Position(), (Vec3{4, 5, 6}));
  EXPECT_TRUE(made->Find("Far/Label")->Rectangle());
}

TEST_F(TemplateTest, PoolReusesReturnedNodes) {
  templates["star"] = R"(<Node><Label name="Text" text="new"/></Node>)";
  auto holder = Node::Make("Holder");
  auto pool = New<Pool>("Star", holder);
  auto a = pool->Take(), b = pool->Take();
  EXPECT_EQ(pool->Unused(), 1u);  // the second batch was of two
  EXPECT_TRUE(a->Active());
  a->Find<Label>("Text")->SetText("used");
  a->SetParent(canvas);
  EXPECT_TRUE(pool->Return(a));
  EXPECT_FALSE(pool->Return(a));
  EXPECT_FALSE(pool->Return(canvas));
  EXPECT_FALSE(a->Active());
  EXPECT_EQ(a->Parent(), holder.get());
  EXPECT_NE(pool->Take(), a);  // another one has rested longer
  EXPECT_EQ(pool->Take(), a);
  EXPECT_EQ(a->Find<Label>("Text")->Text(), "used");
  DestroyNow(b);
  pool->ReturnAll();
  EXPECT_EQ(pool->Unused(), 2u);
  DestroyNow(a);  // as if the holder had been emptied
  EXPECT_TRUE(pool->Take());
  EXPECT_TRUE(pool->Take());
  pool->Clear();
  Step(0.02);
  EXPECT_EQ(holder->ChildCount(), 0u);
  for (int i = 0; i < 20; ++i) DestroyNow(pool->Take());  // as if their screens had been destroyed with them
  EXPECT_EQ(pool->Unused(), 0u);
  EXPECT_TRUE(log.empty());
  auto none = New<Pool>("Missing", holder);
  EXPECT_FALSE(none->Take());
  EXPECT_FALSE(none->Take());
  EXPECT_EQ(log.size(), 1u);
  DestroyNow(holder);
}

TEST_F(TemplateTest, PartsAcceptValuesChangesAndChildren) {
  templates["prefabs/ui/common/box"] = R"(<Node size="{size:300 200}" add="Button">
    <Label name="Text" text="{text:none}"/>
    <Node name="Inside" slot="true"/>
  </Node>)";
  templates["prefabs/ui/common/frame"] =
      R"(<Node><Box name="Outer" size="500 400" slot="true"/><Box name="Close"/></Node>)";
  auto made = Show(R"(<Screen>
    <Box name="A" size="100 50" text="hi" at="5 6" interactable="false" add="Spinner" speed="7">
      <Node name="Child"/>
      <At path="Text" letters="20"><Node name="More"/></At>
    </Box>
    <Use part="Common/Box"/>
    <Frame><Node name="Content"/></Frame>
  </Screen>)");
  EXPECT_EQ(log, std::vector<std::string>());
  auto a = made->Find("A");
  EXPECT_EQ(a->Rectangle()->Size(), (Vec2{100, 50}));
  EXPECT_EQ(a->Rectangle()->AnchoredPosition(), (Vec2{5, 6}));
  EXPECT_FALSE(*a->Get<Button>()->interactable);  // the part has no value of that name, so it applies to the node
  EXPECT_EQ(*a->Get<Spinner>()->speed_, 7);
  EXPECT_EQ(a->Find<Label>("Text")->Text(), "hi");
  EXPECT_EQ(*a->Find<Label>("Text")->letters, 20);
  EXPECT_TRUE(a->Find("Inside/Child"));
  EXPECT_TRUE(a->Find("Text/More"));
  EXPECT_EQ(made->Find<Label>("Box/Text")->Text(), "none");
  EXPECT_TRUE(made->Find("Frame/Outer/Inside/Content"));  // not in the Close box, which has an Inside of its own
}

TEST_F(TemplateTest, ErrorsNameTheirLineAndTheRestIsLoaded) {
  templates["prefabs/ui/common/round"] = "<Node><Round/></Node>";
  auto made = Show(R"(<Screen colour="red">
    <Nonsense name="A" size="10 10" what="x"><Label name="In" text="here"/></Nonsense>
    <Use part="Common/Missing" name="B"/>
    <Label name="C" letters="big" anchor="upwards" add="Nobody"/>
    <Image name="D" Nobody.speed="1" sprite="Icons/"/>
    <At path="A"/>
    <Label name="Last" text="&lt;fine&gt;" text="twice"/>
  </Screen>)");
  std::vector<std::string> expected{
      "Test:2: there is no element 'Nonsense'",
      "Test:3: there is no part 'Common/Missing'",
      "Test:7: text is given twice",
      "Test:6: At is allowed only directly in the use of a part",
      "Test:1: Screen has no 'colour'",
      "Test:4: no anchor is called 'upwards'",
      "Test:4: no component is called 'Nobody'",
      "Test:4: 'big' is no value for Label.letters",
      "Test:5: nothing has a setting 'Nobody.speed'",
  };
  EXPECT_EQ(log, expected);
  EXPECT_EQ(made->Find<Label>("A/In")->Text(), "here");
  EXPECT_TRUE(made->Find("B"));
  EXPECT_EQ(made->Find<Label>("Last")->Text(), "<fine>");
  log.clear();
  EXPECT_TRUE(Show("<Round/>"));  // a part that contains itself must end somewhere
  EXPECT_EQ(log.size(), 1u);
  EXPECT_FALSE(Show("<Screen><Label></Screen>"));
  EXPECT_FALSE(Instantiate("Nowhere", canvas));
}

TEST_F(TemplateTest, AlphaFadesNodesWithAndWithoutChildren) {
  auto made = Show(R"(<Screen>
    <Image name="Leaf" alpha="0.5" tint="#FFFFFF80"/>
    <Image name="Branch" alpha="0.5"><Node/></Image>
  </Screen>)");
  EXPECT_NEAR(made->Find<Image>("Leaf")->Alpha(), 0.25f, 0.01f);
  EXPECT_FALSE(made->Find<CanvasGroup>("Leaf"));
  EXPECT_EQ(made->Find<CanvasGroup>("Branch")->Alpha(), 0.5f);
  EXPECT_EQ(made->Find<Image>("Branch")->Alpha(), 1);
}

// Adds components and nodes to the node that it is copied from.
struct Offshoot : Component {
  static inline Ref<Node> from;
  void OnAttached() override {
    for (int i = 0; from && i < 9; ++i) from->Add<CanvasGroup>(), Node::Make("", from);
  }
};
TEST_F(TemplateTest, HooksOfACopyCanChangeTheOriginal) {
  auto node = Node::Make("A", canvas);
  node->Add<Offshoot>();
  node->Add<CanvasGroup>();
  Offshoot::from = node;
  EXPECT_EQ(Copy(node)->ChildCount(), 9u);
  Offshoot::from = nullptr;
}

}  // namespace
