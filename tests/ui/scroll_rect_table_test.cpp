#include "ui/lists/scroll_rect_table.h"

#include <gtest/gtest.h>

#include <random>

#include "tests/play/player.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

constexpr Vec2 kView{600, 800};
using Axis = ScrollRectTable::Axis;
using Corner = ScrollRectTable::Corner;

struct ScrollRectTableTest : testing::Test, Object {
  Player player;
  int rendered = 0, released = 0;
  std::string pulls;
  std::function<Vec2(int32_t)> size = [](int32_t) { return Vec2{100, 100}; };
  Ref<Node> view = Node::Make("List", UIRoot::Instance().ViewRoot());
  Ref<ScrollRectTable> list;
  Ref<Scrollbar> bar = Node::Make("Bar", view)->Add<Scrollbar>();
  ScrollRectTableTest() {
    RectOf(view).SetSizeDelta(kView);
    view->Add<TouchField>();
    auto content = Node::Make("Content", view);
    RectOf(content);
    auto cell = Node::Make("Cell", content);
    RectOf(cell);
    cell->SetActive(false);
    view->Add<ScrollView>();
    list = content->Add<ScrollRectTable>();
    list->m_Item = cell;
    auto* self = static_cast<ScrollRectTableTest*>(this);
    list->onRender = {self, &ScrollRectTableTest::OnRender};
    list->onRelease = {self, [self](int32_t, Ref<Node>) { ++self->released; }};
    list->onDragFront = {self, [self] { self->pulls += "front "; }};
    list->onEndDragFront = {self, [self] { self->pulls += "let go "; }};
    list->onDragBack = {self, [self] { self->pulls += "back "; }};
    list->onEndDragBack = {self, [self] { self->pulls += "let go there "; }};
  }
  ~ScrollRectTableTest() override { DestroyNow(view); }
  void OnRender(int32_t index, Ref<Node> cell) {
    ++rendered;
    cell->SetName(std::to_string(index));
    RectOf(cell).SetSize(size(index));
  }
  // Returns the area of a cell within the view, from the lower left corner.
  Rect AreaOf(int32_t index) {
    auto cell = list->GetCell(index);
    if (!cell || !cell->Active()) return {-9999, -9999, 0, 0};
    const Vec2 own = RectOf(cell).Size(),
               low = view->ToLocal(cell->ToWorld({})).xy() + RectOf(view).Size() / 2 - own / 2;
    return {low.x, low.y, own.x, own.y};
  }
  // The same from the corner where the list starts.
  Rect FromCorner(int32_t index) {
    Rect area = AreaOf(index);
    if (list->m_Corner >= Corner::RightTop) area.x = kView.x - area.Right();
    if (list->m_Corner == Corner::LeftTop || list->m_Corner == Corner::RightTop) area.y = kView.y - area.Top();
    return area;
  }
  bool Upright() const { return list->m_Axis == Axis::Vertical; }
  float Length() const { return Upright() ? kView.y : kView.x; }
  float Along(int32_t index) { return Upright() ? FromCorner(index).y : FromCorner(index).x; }
  float Across(int32_t index) { return Upright() ? FromCorner(index).x : FromCorner(index).y; }
};

// The newest row is at the lower edge, and high rows alternate with low ones.
struct ChatTest : ScrollRectTableTest {
  ChatTest() {
    size = [](int32_t index) { return Vec2{500, index % 2 ? 100.f : 150.f}; };
    list->m_Axis = Axis::Vertical;
    list->m_Center = true;
    list->m_Anchor = 1;
    list->m_Elastic = 0.1f;
  }
  float TopOf(int32_t index) { return AreaOf(index).Top(); }
};

TEST_F(ChatTest, StartsAtTheLastRowWithOnlyVisibleCells) {
  list->SetData(2000);
  player.Play(0.1);
  EXPECT_NEAR(TopOf(1999), 100, 0.1f);
  EXPECT_NEAR(AreaOf(1999).x, 50, 0.1f);
  EXPECT_LT(rendered, 10);
  RectOf(view).SetSizeDelta({600, 400});
  player.Play(0.1);
  EXPECT_NEAR(TopOf(1999), 100, 0.1f) << "the last row stays visible while a keyboard covers half of the screen";
  RectOf(view).SetSizeDelta(kView);
  for (int i = 0; i < 40; ++i) player.Drag("List", {0, -300}, 0.1);
  EXPECT_LT(list->startIndex(), 1950);
  EXPECT_LT(list->node()->ChildCount(), 20u);
  rendered = 0;
  list->SetIndex(1000.5f);
  player.Play(0.1);
  EXPECT_NEAR(TopOf(1000), 75, 1) << "the middle of the row lies at the lower edge";
  EXPECT_LT(rendered, 10) << "rows on the way aren't created";
}

TEST_F(ChatTest, NewRowsDontMoveOlderOnesBeingRead) {
  list->SetData(100);
  player.Play(0.1);
  list->SetData(101);
  EXPECT_NEAR(TopOf(100), 150, 0.1f) << "the list shows the newest row unless it was scrolled";
  list->SetIndex(50);
  const float base = list->baseIndex(), place = TopOf(48);
  EXPECT_NEAR(base, 50, 0.01f);
  list->SetData(103);
  EXPECT_NEAR(TopOf(48), place, 1);
  // Twenty older rows were added in front.
  list->SetData(123);
  list->SetIndex(base + 20);
  EXPECT_NEAR(TopOf(68), place, 1);
}

TEST_F(ChatTest, ShortListStartsAtTheTopAndReportsPulls) {
  list->SetData(3);
  player.Play(0.1);
  EXPECT_NEAR(TopOf(0), 800, 0.1f);
  EXPECT_EQ(list->startIndex(), 0);
  player.Drag("List", {0, -30}, 0.2);
  player.Play(0.5);
  EXPECT_EQ(pulls, "");
  player.Drag("List", {0, -390}, 0.3);
  EXPECT_EQ(pulls, "front let go ");
  EXPECT_GT(TopOf(0), 800 - 81) << "the list can be pulled only up to a limit";
  EXPECT_LT(TopOf(0), 800 - 20);
  player.Play(1);
  EXPECT_NEAR(TopOf(0), 800, 1);
  player.Drag("List", {0, 390}, 0.3);
  EXPECT_EQ(pulls, "front let go back let go there ");
}

TEST_F(ChatTest, FixedListDoesNotMoveWhileItFits) {
  list->m_Fixed = true;
  list->SetData(3);
  player.Drag("List", {0, -390}, 0.3);
  EXPECT_NEAR(TopOf(0), 800, 0.1f);
  EXPECT_EQ(pulls, "front let go ");
  list->SetData(30);
  player.Drag("List", {0, -100}, 0.3);
  EXPECT_LT(TopOf(29), 50);
}

TEST_F(ScrollRectTableTest, StartsAtItsCornerAndRunsAlongItsAxis) {
  struct Case {
    Axis axis;
    Corner corner;
    float bar;  // at the start; bars count from the left and the bottom
  };
  for (auto& c : {Case{Axis::Vertical, Corner::LeftTop, 1}, Case{Axis::Vertical, Corner::LeftBottom, 0},
                  Case{Axis::Vertical, Corner::RightTop, 1}, Case{Axis::Vertical, Corner::RightBottom, 0},
                  Case{Axis::Horizontal, Corner::LeftTop, 0}, Case{Axis::Horizontal, Corner::LeftBottom, 0},
                  Case{Axis::Horizontal, Corner::RightTop, 1}, Case{Axis::Horizontal, Corner::RightBottom, 1}})
    for (int32_t unit : {1, 3}) {
      SCOPED_TRACE(testing::Message() << "axis " << int(c.axis) << " corner " << int(c.corner) << " unit " << unit);
      list->m_Axis = c.axis;
      list->m_Corner = c.corner;
      list->m_Unit = unit;
      list->scrollbar = bar;
      list->SetData(100);
      list->SetIndex(0);
      player.Play(0.1);
      for (int32_t index : {0, 1, 4}) {
        EXPECT_NEAR(Along(index), float(index / unit) * 100, 0.1f);
        EXPECT_NEAR(Across(index), float(index % unit) * 100, 0.1f);
      }
      const float lines = std::ceil(100.f / float(unit)), seen = Length() / 100;
      EXPECT_EQ(list->startIndex(), 0);
      EXPECT_NEAR(list->endIndex(), seen * float(unit), 0.01f);
      EXPECT_EQ(bar->Value(), c.bar);
      EXPECT_NEAR(bar->Part(), seen / lines, 0.01f);

      bar->SetValue(1 - c.bar);
      player.Play(0.1);
      EXPECT_NEAR(Along(99), Length() - 100, 0.1f);
      EXPECT_NEAR(list->endIndex(), lines * float(unit), 0.01f);
      bar->SetValue(0.5f);
      EXPECT_NEAR(list->startIndex() + list->endIndex(), lines * float(unit), 0.1f);

      list->SetIndex(31.5f);
      EXPECT_EQ(list->index(), 31 / unit * unit);
      EXPECT_NEAR(list->baseIndex(), 31.5f, 0.01f);
      const int before = rendered;
      list->NearIndex(float(31 + unit));
      EXPECT_LE(rendered, before + 2 * unit) << "the other cells existed already";
      EXPECT_NEAR(list->baseIndex(), 31 + unit, 0.01f);

      const float from = list->startIndex();
      const float away = c.bar ? 200 : -200;
      player.Drag("List", Upright() ? Vec2{0, away} : Vec2{away, 0}, 0.3);
      EXPECT_GT(list->startIndex(), from + float(unit));
    }
}

TEST_F(ScrollRectTableTest, CellsFollowAlignmentAndSpacing) {
  size = [](int32_t index) { return index % 2 ? Vec2{200, 60} : Vec2{100, 100}; };
  list->m_Axis = Axis::Vertical;
  list->m_Unit = 2;
  list->m_Center = true;
  list->m_Align = 0.5f;
  list->m_Spacing = {20, 10};
  list->SetData(3);
  player.Play(0.1);
  auto expect = [&](int32_t index, float x, float y) {
    EXPECT_NEAR(FromCorner(index).x, x, 0.1f) << index;
    EXPECT_NEAR(FromCorner(index).y, y, 0.1f) << index;
  };
  expect(0, 140, 5);
  expect(1, 260, 25);
  expect(2, 250, 115);
}

TEST_F(ScrollRectTableTest, UnusedCellsAreDisabledOnceScrollingStops) {
  static int slept;
  slept = 0;
  struct Watch : Component {
    void OnDisabled() override { ++slept; }
  };
  list->m_Axis = Axis::Vertical;
  list->SetData(1000);
  for (int32_t i = 0; i < 8; ++i) list->GetCell(i)->Add<Watch>();
  auto scroll = view->Get<ScrollView>();
  for (int i = 1; i <= 30; ++i) {
    scroll->ScrollTo({0, float(i) * 70});
    player.Play(0.01);
  }
  EXPECT_EQ(slept, 0);
  list->SetData(2);
  player.Play(0.2);
  EXPECT_GT(slept, 4);
  list->maxRenderNumber = 3;
  list->SetData(1000);
  EXPECT_FALSE(list->IsVisible(3));
  scroll->ScrollTo(RectOf(list->node()).AnchoredPosition() + Vec2{0, 1000});
  EXPECT_TRUE(list->IsVisible(10));
  EXPECT_FALSE(list->IsVisible(13));
  list->scrollbar = bar;
  list->SetData(0);
  EXPECT_EQ(rendered, released);
  EXPECT_EQ(bar->Part(), 1);
  EXPECT_EQ(bar->Value(), 1);
}

TEST_F(ScrollRectTableTest, HasNoGapsAfterRandomChanges) {
  std::mt19937 random(7);
  auto pick = [&](int32_t below) { return int32_t(random() % uint32_t(below)); };
  size = [](int32_t index) { return Vec2{60.f + float(index * 7 % 90), 60.f + float(index * 13 % 110)}; };
  auto scroll = view->Get<ScrollView>();
  list->scrollbar = bar;
  int32_t count = 0;
  for (int n = 0; n < 1000; ++n) {
    const int32_t what = pick(n % 40 ? 6 : 7);
    switch (what) {
      case 0:
        list->SetIndex(float(pick(count + 1)) + 0.25f * float(pick(4)));
        break;
      case 1:
        list->NearIndex(list->baseIndex() + float(pick(20) - 10));
        break;
      case 2:
        bar->SetValue(float(pick(101)) / 100);
        break;
      case 3:
        scroll->ScrollTo(RectOf(list->node()).AnchoredPosition() +
                         Vec2{float(pick(4000) - 2000), float(pick(4000) - 2000)});
        player.Play(1);  // it springs back from an end that wasn't known before
        break;
      case 4:
        player.Drag("List", {float(pick(600) - 300), float(pick(600) - 300)}, 0.1);
        player.Play(0.1);
        scroll->Stop();
        player.Play(1);
        break;
      case 5:
        list->SetData(count = std::max(count + pick(9) - 4, 0));
        break;
      case 6:
        list->m_Axis = Axis(pick(2));
        list->m_Corner = Corner(pick(4));
        list->m_Unit = 1 + pick(4);
        list->m_Anchor = float(pick(3)) / 2;
        list->SetData(count = pick(200));
        break;
    }
    if (pick(2)) player.Play(0.01);
    SCOPED_TRACE(testing::Message() << "step " << n << " did " << what << " with " << count);
    int32_t first = -1, shown = 0;
    float at = 0, thick = 0;
    for (int32_t i = 0; i < count; ++i) {
      if (!list->IsVisible(i)) continue;
      ASSERT_EQ(list->GetCell(i)->Name(), std::to_string(i));
      if (first < 0) {
        first = i;
        at = Along(i);
        ASSERT_LT(at, 0.5f);
      } else if (i % list->m_Unit == 0) {
        at += std::exchange(thick, 0.f);
      }
      ASSERT_NEAR(Along(i), at, 0.5f) << i;
      thick = std::max(thick, Upright() ? size(i).y : size(i).x);
      ASSERT_EQ(first + shown++, i) << "a cell is missing";
    }
    ASSERT_EQ(rendered - released, shown);
    if (count > 0) ASSERT_GE(first, 0);
    if (first > 0 || shown < count) ASSERT_GT(at + thick, Length() - 0.5f) << "the end of the view is empty";
  }
}

}  // namespace
