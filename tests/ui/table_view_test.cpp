#include "ui/lists/table_view.h"

#include <gtest/gtest.h>

#include <random>
#include <utility>

#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/ui/canvas.h"

using namespace engine;

namespace {

struct TableTest : testing::Test, Object {
  int32_t count = 5000;
  int made = 0, filled = 0;
  Ref<Node> canvas = Node::Make("Canvas");
  Ref<TableView> table;
  Ref<ScrollView> scroll;
  int32_t Count() { return count; }
  float Size(int32_t i) { return i % 2 ? 50 : 100; }
  Ref<TableViewCell> Make(int32_t i) {
    if (auto old = table->DequeueReusabelCell(i)) return old;
    ++made;
    auto node = Node::Make("Cell", table->ScrollRect().Content());
    RectOf(node).SetSizeDelta({100, 100});
    return node->Add<TableViewCell>();
  }
  void Fill(Ref<TableViewCell> cell, int32_t i) {
    ++filled;
    cell->node()->SetName(std::to_string(i));
  }
  TableTest() {
    canvas->Add<Canvas>();
    auto view = Node::Make("List", canvas);
    RectOf(view).SetSizeDelta({400, 600});
    view->Add<TouchField>();
    auto content = Node::Make("Content", view);
    content->Add<UIRect>();
    scroll = view->Add<ScrollView>();
    table = view->Add<TableView>();
    auto* self = static_cast<TableTest*>(this);
    table->Init({.numberOfCells = {self, &TableTest::Count},
                 .sizeOfIndex = {self, &TableTest::Size},
                 .transformOfIndex = {self, &TableTest::Make},
                 .onInitCell = {self, &TableTest::Fill}});
  }
  ~TableTest() override { DestroyNow(canvas); }
};

TEST_F(TableTest, CreatesOnlyVisibleCellsAndReusesThem) {
  table->ReloadData(TableView::ReloadType::Keep);
  EXPECT_EQ(table->FirstShown(), 0);
  EXPECT_EQ(table->LastShown(),
            9);  // 600 units are 8 cells; the boundary belongs to the next one, and one more follows
  int first = made;
  for (int i = 0; i < 400; ++i) scroll->ScrollTo({0, float(i) * 130});
  EXPECT_LE(made, first + 2);
  EXPECT_EQ(table->GetCell(table->FirstShown() + 1)->node()->Name(), std::to_string(table->FirstShown() + 1));
  EXPECT_FALSE(table->GetCell(0));
  scroll->SetNormalized({0, 0});
  EXPECT_EQ(table->LastShown(), 4999);
}

TEST_F(TableTest, CanBeReloadedWhileItIsBeingFilled) {
  bool again = true;
  auto fill = [&](Ref<TableViewCell> cell, int32_t i) {
    Fill(cell, i);
    if (i == 3 && std::exchange(again, false)) {
      count = 5;
      table->ReloadData(TableView::ReloadType::Keep, 0, true, true);
    }
  };
  auto* self = static_cast<TableTest*>(this);
  table->Init({.numberOfCells = {self, &TableTest::Count},
               .sizeOfIndex = {self, &TableTest::Size},
               .transformOfIndex = {self, &TableTest::Make},
               .onInitCell = {self, fill}});
  table->ReloadData(TableView::ReloadType::Keep);
  Step(0.02);
  EXPECT_EQ(table->LastShown(), 4);
  EXPECT_EQ(table->GetCell(4)->node()->Name(), "4");
}

TEST_F(TableTest, NeverRequestsRowsThatNoLongerExist) {
  table->ReloadData();
  count = 3;  // the table hasn't been told
  auto* self = static_cast<TableTest*>(this);
  int32_t last = 0;
  auto fill = [&](Ref<TableViewCell> cell, int32_t i) { Fill(cell, last = std::max(last, i)); };
  table->Init({.numberOfCells = {self, &TableTest::Count},
               .sizeOfIndex = {self, &TableTest::Size},
               .transformOfIndex = {self, &TableTest::Make},
               .onInitCell = {self, fill}});
  scroll->ScrollTo({0, 900});
  EXPECT_EQ(last, 2);
}

TEST_F(TableTest, ScrollsToTheRequestedIndex) {
  table->ReloadData(TableView::ReloadType::Keep);
  table->ReloadData(TableView::ReloadType::ScrollTo, 100, true);
  EXPECT_LT(table->FirstShown(), 100);
  EXPECT_GT(table->LastShown(), 100);
  table->ReloadData(TableView::ReloadType::ScrollToCorrection, 4999);
  EXPECT_EQ(table->LastShown(), 4999);
  count = 3;
  table->ReloadData(TableView::ReloadType::Keep);
  EXPECT_EQ(table->LastShown(), 2);
  count = 0;
  table->ReloadData(TableView::ReloadType::Keep);
  EXPECT_TRUE(table->GetVisibleCells().empty());
}

TEST_F(TableTest, ScrollDurationGrowsWithTheDistance) {
  table->ReloadData(TableView::ReloadType::Keep);
  table->ScrollToTargetIndexCorrection(2, 9);
  for (int i = 0; i < 8; ++i) Step(0.05);
  EXPECT_LT(table->LastShown(), 14);
  for (int i = 0; i < 4; ++i) Step(0.05);
  // Its middle lies at 725, half a view below the upper edge.
  EXPECT_NEAR(scroll->Content()->Rectangle()->AnchoredPosition().y, 425, 0.1f);
  Step(0.05);
  EXPECT_GT(*scroll->wheel, 0) << "the mouse wheel works again";
}

// As if a player held the list: what is under the finger stays there.
TEST_F(TableTest, RowKeepsItsCellWhenTheTableIsReloaded) {
  table->ReloadData(TableView::ReloadType::ScrollTo, 100);
  auto cell = table->GetCell(102);
  struct Watch : Component {
    int slept = 0;
    void OnDisabled() override { ++slept; }
  };
  auto watch = cell->node()->Add<Watch>();
  filled = 0;
  table->ReloadData();
  EXPECT_EQ(table->GetCell(102), cell);
  EXPECT_GT(filled, 5);
  EXPECT_EQ(watch->slept, 0);
  count = 0;
  table->ReloadData();
  EXPECT_FALSE(cell->node()->ActiveSelf());
}

TEST_F(TableTest, CellMovesToADistantRow) {
  table->ReloadData();
  auto cell = table->GetCell(2);
  int arrived = 0;
  table->MoveCellToTargetIndex(2, 40, {static_cast<TableTest*>(this), [&] { ++arrived; }});
  bool seen = true;
  while (!arrived) {
    Step(0.05);
    seen = seen && (arrived || (cell->node()->Active() && cell->node()->Name() == "2"));
  }
  EXPECT_TRUE(seen) << "the moving cell stays visible even if its old row isn't";
  EXPECT_TRUE(table->GetCell(40));
  EXPECT_EQ(table->GetCell(40)->node()->Name(), "40");
}

TEST_F(TableTest, ScrollCallbackIsCalledExactlyOnce) {
  int ended = 0;
  Callback<void()> end{static_cast<TableTest*>(this), [&] { ++ended; }};
  table->ReloadData();
  table->ScrollToTargetIndex(0, 50, end);
  Step(0.3);
  table->ScrollToTargetIndex(0, 9, end);
  EXPECT_EQ(ended, 1);
  for (int i = 0; i < 20; ++i) Step(0.05);
  EXPECT_EQ(ended, 2);
  table->MoveCellToTargetIndex(5, 30, end);
  Step(0.1);
  table->MoveCellToTargetIndex(5, 3, end);
  EXPECT_EQ(ended, 3);
  Step(0.1);
  DestroyNow(scroll->node());
  Step(0.1);
  EXPECT_EQ(ended, 4) << "the callback is called even if the window closes";
}

// Cells can find their parts only when they are shown.
TEST_F(TableTest, IsFilledOnceItBecomesVisible) {
  canvas->SetActive(false);
  table->ReloadData(TableView::ReloadType::ScrollTo, 40);
  table->ReloadData();
  EXPECT_EQ(filled, 0);
  canvas->SetActive(true);
  Step(0.01);
  EXPECT_GT(filled, 0);
  EXPECT_TRUE(table->GetCell(40)) << "the table shows the index that was requested";
}

// Like the task of a window that waits for the row.
TEST_F(TableTest, CallbackDuringDestructionCanReloadTheTable) {
  table->ReloadData();
  table->MoveCellToTargetIndex(5, 30, {static_cast<TableTest*>(this), [list = Ref<TableView>(table)] {
                                         if (list) list->ReloadData();
                                       }});
  Step(0.1);
  DestroyNow(scroll->node());
  Step(0.1);
}

TEST_F(TableTest, JumpEndsARunningScroll) {
  int ended = 0;
  Callback<void()> end{static_cast<TableTest*>(this), [&] { ++ended; }};
  table->ReloadData();
  table->ScrollToTargetIndex(0, 50, end);
  Step(0.3);
  table->ReloadData(TableView::ReloadType::ScrollTo, 4, false);
  Step(0.3);
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(scroll->Content()->Rectangle()->AnchoredPosition().y, 300);
  count = 0;
  table->ReloadData();
  table->ScrollToTargetIndex(0, 50, end);
  EXPECT_EQ(ended, 2);
}

TEST_F(TableTest, FloatingRowStaysVisibleWhileScrolling) {
  int32_t own = 20;
  auto* self = static_cast<TableTest*>(this);
  table->SetFloatingTransformAndIndex({self, [&] { return Make(own); }}, {self, [&] { return own; }});
  table->ReloadData();
  auto copies = [&] {
    std::string shown;
    for (auto& child : table->node()->Children())
      if (child->Get<TableViewCell>() && child->Active())
        shown += child->Name() + (child->Rectangle()->AnchorMin().y > 0 ? " above " : " below ");
    return shown;
  };
  EXPECT_EQ(copies(), "20 below ");
  own = 21;  // the player fell back by one
  table->ReloadData();
  EXPECT_EQ(copies(), "21 below ");
  scroll->ScrollTo({0, 1300});
  EXPECT_EQ(copies(), "");
  scroll->ScrollTo({0, 1610});  // it begins at 1600
  EXPECT_EQ(copies(), "21 above ");
  count = 3;
  own = 2;
  table->ReloadData(TableView::ReloadType::ScrollTo);
  EXPECT_EQ(copies(), "") << "the whole list is visible";
}

TEST_F(TableTest, EveryVisibleRowExistsAfterRandomChanges) {
  std::mt19937 random(7);
  auto pick = [&](int32_t below) { return int32_t(random() % uint32_t(below)); };
  count = 20;
  table->ReloadData();
  for (int n = 0; n < 3000; ++n) {
    switch (pick(6)) {
      case 0:
        count = 1 + pick(80);
        table->ReloadData();
        break;
      case 1:
        table->ReloadData(TableView::ReloadType(pick(4)), pick(count));
        break;
      case 2:
        scroll->ScrollTo({0, float(pick(3000))});
        break;
      case 3:
        table->ScrollToTargetIndex(pick(count), pick(count));
        break;
      default:
        break;
    }
    Step(0.03);
    float from = scroll->Content()->Rectangle()->AnchoredPosition().y, top = 0;
    for (int32_t i = 0; i < count; top += Size(i++)) {
      if (top >= from + 600 || top + Size(i) <= from) continue;
      auto cell = table->GetCell(i);
      ASSERT_TRUE(cell && cell->node()->Active()) << "row " << i << " of " << count << " in step " << n;
      ASSERT_EQ(cell->node()->Name(), std::to_string(i));
      ASSERT_NEAR(cell->RectTrans().AnchoredPosition().y, -top - Size(i) / 2, 0.1f);
    }
  }
}

}  // namespace
