#include "engine/ui/layout.h"

#include "engine/ui/label.h"
#include "screen_fixture.h"

using namespace engine;

namespace {

using LayoutTest = ScreenFixture;

UIRect& At(Ref<Node> root, std::string_view path) { return *root->Find(path)->Rectangle(); }

TEST_F(LayoutTest, RectanglesFollowTheirParents) {
  auto a = Node::Make("A", canvas);
  UIRect& outer = RectOf(a);
  outer.Set({0.5f, 0.5f}, {0.5f, 0.5f}, {0, 0}, {10, 20}, {400, 300});
  auto b = Node::Make("B", a);
  UIRect& inner = RectOf(b);
  inner.Set({0, 1}, {1, 1}, {0.5f, 1}, {0, -10}, {-20, 50});
  EXPECT_EQ(inner.Size(), (Vec2{380, 50}));
  EXPECT_EQ(b->Position(), (Vec3{200, 290, 0}));
  outer.SetSize({600, 100});
  EXPECT_EQ(inner.Size(), (Vec2{580, 50}));
  EXPECT_EQ(inner.OffsetMin(), (Vec2{10, -60}));
  EXPECT_EQ(inner.OffsetMax(), (Vec2{-10, -10}));
  // Moving the node moves its rectangle, and the other way round.
  b->SetPosition({300, 50, 7});
  EXPECT_EQ(inner.AnchoredPosition(), (Vec2{0, -50}));
  inner.SetAnchoredPosition({5, -40});
  EXPECT_EQ(b->Position(), (Vec3{305, 60, 7}));
  inner.SetInsetAndSize(Edge::Left, 30, 100);
  inner.SetInsetAndSize(Edge::Bottom, 5, 40);
  EXPECT_EQ(inner.Area(), (Rect{-50, -40, 100, 40}));
  EXPECT_EQ(b->Position().xy(), (Vec2{80, 45}));
  Vec3 corners[4];
  inner.WorldCorners(corners);
  EXPECT_EQ(corners[0].xy(), (Vec2{40, 25}));
  EXPECT_EQ(corners[2].xy(), (Vec2{140, 65}));
  outer.SetPivot({1, 1});
  EXPECT_EQ(b->Position().xy(), (Vec2{80 - 600, 45 - 100})) << "children move with the rectangle";
}

TEST_F(LayoutTest, NewParentKeepsWorldOrAnchoredPosition) {
  auto made = Show(R"(<Screen>
    <Node name="A" size="100 100" pivot="0 0"><Node name="X" anchor="left bottom" at="3 4" size="10 10"/></Node>
    <Node name="B" size="300 300" pivot="0 0"/>
  </Screen>)");
  auto x = made->Find("A/X");
  Vec3 before = x->WorldPosition();
  // Both parents have the same origin, so the local position stays the same. Their upper right corners differ, and the
  // anchors are there.
  At(made, "A/X").SetAnchors({1, 1}, {1, 1});
  x->SetWorldPosition(before);
  x->SetParent(made->Find("B"), Keep::World);
  EXPECT_EQ(x->WorldPosition(), before);
  Vec2 held = x->Rectangle()->AnchoredPosition();
  x->SetParent(made->Find("A"));
  EXPECT_EQ(x->Rectangle()->AnchoredPosition(), held);
}

TEST_F(LayoutTest, RowIsLaidOutAgainWhenItsChildrenChange) {
  auto made = Show(R"(<Screen><Row name="Row" size="500 100" gap="10" across="left" down="top">
    <Node name="A" size="100 100"/><Node name="B" size="50 40"/><Node name="C" size="100 100"/></Row></Screen>)");
  auto row = made->Find("Row");
  auto left = [&](const char* name) { return row->Find(name)->Position().x + 250 - At(row, name).Size().x / 2; };
  EXPECT_EQ(left("B"), 110);
  EXPECT_EQ(left("C"), 170);
  EXPECT_EQ(row->Find("B")->Position().y, 50 - 20);
  row->Find("B")->SetActive(false);
  EXPECT_EQ(left("C"), 110);  // in the same call
  row->Find("B")->SetActive(true);
  At(row, "B").SetSize({70, 40});
  EXPECT_EQ(left("C"), 190);
  row->Find("C")->SetFirst();
  EXPECT_EQ(left("A"), 110);
  auto added = Node::Make("D", row);
  RectOf(added);  // has the default size, so its size doesn't change
  EXPECT_EQ(left("D"), 300);
  row->Find("A")->SetParent(made);
  EXPECT_EQ(left("D"), 190);
  Destroy(row->Find("C"));
  Step(0.02);
  EXPECT_EQ(left("D"), 80);
  DestroyNow(row->Find("B"));
  EXPECT_EQ(left("D"), 0);
  row->Find("D")->SetPosition({7, 0, 0});  // a tween may move what the group placed
  Step(0.02);
  EXPECT_EQ(row->Find("D")->Position().x, 7);
}

TEST_F(LayoutTest, ChildrenShareTheAvailableSpace) {
  auto made = Show(R"(<Screen>
    <Row name="Row" size="500 100" gap="10" fill="true">
      <Node name="A" size="100 20"/><Node name="B" add="LayoutElement" share="1 0" least="60 -1"/><Node name="C" size="90 20"/></Row>
    <Column name="Column" size="100 330" gap="15" grow="true" reversed="true"><Node name="A"/><Node name="B"/></Column>
  </Screen>)");
  EXPECT_EQ(At(made, "Row/B").Size(), (Vec2{290, 100}));
  At(made, "Row").SetSize({300, 80});
  EXPECT_EQ(At(made, "Row/B").Size(), (Vec2{90, 80}));
  At(made, "Row").SetSize({100, 80});
  EXPECT_EQ(At(made, "Row/B").Size(), (Vec2{60, 80}));
  EXPECT_EQ(At(made, "Column/A").Size().y, 157.5f);
  EXPECT_LT(made->Find("Column/A")->Position().y, made->Find("Column/B")->Position().y);
}

TEST_F(LayoutTest, GridWrapsItsCellsIntoLines) {
  auto made =
      Show(R"(<Screen><Grid name="Grid" size="330 400" cell="100 50" gap="10 20" across="left" down="top" last="middle"
    add="SizeFitter" SizeFitter.width="false"><Node/><Node/><Node/><Node/></Grid></Screen>)");
  auto grid = made->Find("Grid");
  EXPECT_EQ(At(made, "Grid").Size(), (Vec2{330, 120}));
  EXPECT_EQ(grid->Child(2)->Position().xy(), (Vec2{-165 + 270, 35}));
  EXPECT_EQ(grid->Child(3)->Position().xy(), (Vec2{-165 + 160, -35}));
  DestroyNow(grid->Child(3));
  EXPECT_EQ(At(made, "Grid").Size().y, 50);
}

TEST_F(LayoutTest, RowShrinksWhileItsChildrenDoNotFit) {
  auto row = Show(R"(<Screen>
    <Row name="Row" anchor="left" size="200 100" scale="2" add="ShrinkToFit">
      <Node size="100 100"/><Node size="100 100"/><Node size="100 100"/><Node size="100 100"/>
    </Row>
  </Screen>)")
                 ->Find("Row");
  const auto left = [&] {
    UpdateLayout();
    Vec3 corners[4];
    row->Child(0)->Rectangle()->WorldCorners(corners);
    return corners[0].x;
  };
  const float edge = left();
  EXPECT_EQ(row->Scale().x, 1);
  for (size_t i : {2u, 3u}) row->Child(i)->SetActive(false);
  EXPECT_FLOAT_EQ(left(), edge);
  EXPECT_EQ(row->Scale().x, 2);
}

TEST_F(LayoutTest, RowOfMinimumSizeCentresItsChildren) {
  auto made = Show(R"(<Screen><Row name="Row" size="0 80" gap="10" across="middle" add="SizeFitter LayoutElement"
    SizeFitter.height="false" least="300 -1"><Node size="100 80"/></Row></Screen>)");
  EXPECT_EQ(At(made, "Row").Size(), (Vec2{300, 80}));
  EXPECT_EQ(made->Find("Row")->Child(0)->Position().x, 0);
  for (int i = 0; i < 2; ++i) Copy(made->Find("Row")->Child(0));
  EXPECT_EQ(At(made, "Row").Size(), (Vec2{320, 80}));
}

TEST_F(LayoutTest, ParentsGrowWithTheirChildren) {
  auto made = Show(
      R"(<Screen><Column name="List" anchor="top" size="400 10" fill="true" down="top" gap="5" add="SizeFitter" SizeFitter.width="false">
    <Row name="Bubble" size="400 10" left="10" right="10" top="4" bottom="4" fill="false" add="SizeFitter" SizeFitter.width="false">
      <Node name="Head" size="30 30"/></Row>
    <Node name="Line" size="20 25"/></Column></Screen>)");
  EXPECT_EQ(At(made, "List").Size(), (Vec2{400, 38 + 5 + 25}));
  At(made, "List/Bubble/Head").SetSize({30, 100});
  EXPECT_EQ(At(made, "List").Size(), (Vec2{400, 108 + 5 + 25}));
  EXPECT_EQ(made->Find("List/Line")->Position().y, -108 - 5 - 12.5f);
}

TEST_F(LayoutTest, GridHeightFollowsTheWidthItIsGiven) {
  auto made = Show(
      R"(<Screen><Column name="List" size="330 10" fill="true" grow="true" add="SizeFitter" SizeFitter.width="false">
    <Grid cell="100 50" gap="10 20"><Node/><Node/><Node/><Node/></Grid></Column></Screen>)");
  EXPECT_EQ(At(made, "List").Size(), (Vec2{330, 120}));
}

TEST_F(LayoutTest, CanvasTakesTheProportionsOfTheScreen) {
  EXPECT_EQ(canvas->Rectangle()->Size(), (Vec2{1080, 1920}));
  SetScreenSize({2160, 1920});
  Step(0.02);
  Vec2 size = canvas->Rectangle()->Size();
  EXPECT_NEAR(size.x / size.y, 1.125f, 1e-3);
  EXPECT_NEAR(size.x, 1080 * std::sqrt(2.f), 0.1f);
  EXPECT_NEAR(*camera->Get<Camera>()->half_height, size.y / 2, 1e-3);
}

}  // namespace
