#include <gtest/gtest.h>

#include "engine/object/loop.h"
#include "tests/play/player.h"
#include "ui/lists/pageable.h"
#include "ui/lists/table_view.h"
#include "ui/reserved/loop_scroll_list.h"
#include "ui/reserved/ui_list.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

struct ListTest : testing::Test, Object {
  Player player;
  std::string filled;
  Ref<Node> view = Node::Make("List", UIRoot::Instance().ViewRoot()), content = Node::Make("Content", view);
  ListTest() {
    RectOf(view).SetSizeDelta({400, 350});
    RectOf(content);
    view->Add<TouchField>();
  }
  ~ListTest() override { DestroyNow(view); }
  void Fill(int32_t index, Ref<Node>) { filled += std::to_string(index) + " "; }
};

TEST_F(ListTest, GridCreatesOnlyVisibleRows) {
  auto pattern = Node::Make("Item", view);
  RectOf(pattern).SetSizeDelta({100, 100});
  view->Add<ScrollView>();
  auto list = view->Add<LoopScrollList>();
  list->MaxPerLine = 4;
  list->item = pattern;
  list->onItemRender = {static_cast<ListTest*>(this), &ListTest::Fill};
  list->SetChildCount(5000);
  EXPECT_EQ(content->ChildCount(), 20u);
  EXPECT_EQ(RectOf(content).Size().y, 125000);
  filled.clear();
  view->Get<ScrollView>()->ScrollTo({0, 130});
  EXPECT_EQ(filled, "20 21 22 23 ");
  list->ScrollTo(4001);
  EXPECT_EQ(RectOf(content).AnchoredPosition().y, 100000);
  list->BackBottom();
  EXPECT_TRUE(filled.ends_with("4999 ")) << filled;
  list->SetChildCount(3);
  EXPECT_EQ(RectOf(content).AnchoredPosition().y, 0);
}

TEST_F(ListTest, GridAdaptsToItsViewAndItsSettings) {
  auto pattern = Node::Make("Item", view), small = Node::Make("Small", view);
  RectOf(pattern).SetSizeDelta({100, 100});
  RectOf(small).SetSizeDelta({50, 50});
  view->Add<ScrollView>();
  auto list = view->Add<LoopScrollList>();
  list->align = Align::Middle;
  list->item = pattern;
  list->SetChildCount(8);
  EXPECT_TRUE(list->VScrollingNeeded());
  EXPECT_FALSE(list->HScrollingNeeded());
  auto first = [&] { return RectOf(content->Find("0")).AnchoredPosition().x; };
  EXPECT_EQ(first(), 150);
  RectOf(view).SetSize({600, 350});
  player.Play(0.1);
  EXPECT_EQ(first(), 250);
  list->BackBottom();
  list->SetMaxPerLine(4);
  EXPECT_EQ(first(), 100);
  EXPECT_FALSE(list->VScrollingNeeded());
  list->SetItem(small);
  player.Play(0.1);
  EXPECT_EQ(first(), 200);
  EXPECT_EQ(content->ChildCount(), 8u);
}

TEST_F(ListTest, InactiveListIsFilledOnceItIsActivated) {
  auto tab = Node::Make("Tab", view->Parent());
  tab->SetActive(false);
  view->SetParent(tab);
  auto pattern = Node::Make("Item", view);
  RectOf(pattern).SetSizeDelta({100, 100});
  view->Add<ScrollView>();
  auto grid = view->Add<LoopScrollList>();
  grid->item = pattern;
  grid->onItemRender = {static_cast<ListTest*>(this), &ListTest::Fill};
  grid->SetChildCount(2);
  auto rows = view->Add<TableView>();
  rows->Init({.numberOfCells = {this, [] { return 1; }}, .sizeOfIndex = {this, [](int32_t) { return 50.f; }}});
  rows->ReloadData();
  tab->SetActive(true);
  EXPECT_EQ(filled, "0 1 ");
  DestroyNow(tab);
}

TEST_F(ListTest, EnlargedListShowsMoreRows) {
  auto* self = static_cast<ListTest*>(this);
  view->Add<ScrollView>();
  auto rows = view->Add<TableView>();
  rows->Init({.numberOfCells = {self, [] { return 100; }},
              .sizeOfIndex = {self, [](int32_t) { return 50.f; }},
              .transformOfIndex = {self, [=](int32_t i) { return rows->CellFrom("Prefabs/UI/Common/ListRow", i); }}});
  rows->ReloadData();
  EXPECT_EQ(rows->LastShown(), 8);
  RectOf(view).SetSize({400, 600});
  player.Play(0.1);
  EXPECT_EQ(rows->LastShown(), 13);
}

struct NameItem : UIListItem<std::string> {
  Bound<Node> node{this, ""};
  void OnBindData(const std::string& name) override {
    node->SetName(name);
    Context<ListTest>()->filled += name;
  }
  void OnSelected(bool selected) override { node->SetScale(selected ? 2 : 1); }
  void OnDispose() override { GetGameObject()->SetName("free"); }
  void OnDistancePercentFromViewCenter(float part) override { node->SetAngles({0, 0, part * 100}); }
};

TEST_F(ListTest, SelectsOneItemAtATime) {
  auto pattern = Node::Make("Item", view);
  RectOf(pattern).SetSizeDelta({100, 100});
  view->Add<ScrollView>();
  auto grid = view->Add<LoopScrollList>();
  grid->item = pattern;
  auto names = New<UIList<std::string, NameItem>>(grid, static_cast<ListTest*>(this));
  names->SetDatas({"Ann", "Ben", "Cem"});
  EXPECT_EQ(names->GetItem(2)->GetGameObject()->Name(), "Cem");
  EXPECT_EQ(filled, "AnnBenCem");
  EXPECT_FALSE(names->GetItem(3));
  names->Select(1);
  EXPECT_EQ(content->Find("Ben")->Scale().x, 2);
  names->Select(2);
  EXPECT_EQ(content->Find("Ben")->Scale().x, 1);
  EXPECT_EQ(*names->GetSelectedData(), "Cem");
  EXPECT_NEAR(content->Find("Ben")->Angles().z, 96.9f, 0.1f) << "the item is 25 of 400 units away from the middle";
  names->Datas().pop_back();
  names->ApplyData();
  EXPECT_FALSE(names->GetSelectedData());
  EXPECT_EQ(grid->ChildCount(), 2);
  grid->SetItem(Copy(pattern));
  player.Play(0.1);
  names->Select(0);
  EXPECT_EQ(content->Find("Ann")->Scale().x, 2) << "a new node shows the selection, too";
  names->ClearDatas();
  EXPECT_TRUE(content->Find("free"));
  EXPECT_FALSE(names->GetSelectedData());
}

TEST_F(ListTest, PagedListStopsAtWholePages) {
  RectOf(content).SetSizeDelta({2000, 350});
  auto scroll = view->Add<ScrollView>();
  scroll->horizontal = true;
  scroll->vertical = false;
  view->SetActive(false);
  auto pages = view->Add<UIPageable>();
  pages->Init(5, 2);
  view->SetActive(true);
  EXPECT_NEAR(scroll->Normalized().x, 0.5f, 1e-3f);
  pages->Init(5);
  player.Drag("List", {-90, 0}, 0.2);
  player.Play(0.5);
  EXPECT_EQ(pages->CurrentPage(), 0);
  EXPECT_NEAR(scroll->Normalized().x, 0, 1e-3f);
  player.Drag("List", {-190, 0}, 0.2);
  player.Play(0.5);
  EXPECT_EQ(pages->CurrentPage(), 1);
  EXPECT_NEAR(scroll->Normalized().x, 0.25f, 1e-3f);
  EXPECT_FALSE(pages->Moving());
}

TEST_F(ListTest, AlbumTurnsOnePagePerSwipe) {
  auto* self = static_cast<ListTest*>(this);
  std::string turned;
  auto scroll = view->Add<ScrollView>();
  scroll->horizontal = true;
  scroll->vertical = false;
  auto album = view->Add<TableView>();
  album->PageScroll = true;
  album->onPageChanged = {self, [&](int32_t page) { turned += std::to_string(page); }};
  album->Init({.numberOfCells = {self, [] { return 4; }}, .sizeOfIndex = {self, [](int32_t) { return 400.f; }}});
  album->ReloadData();
  auto page = [&](float swipe) {
    player.Drag("List", {swipe, 0}, 0.2);
    player.Play(0.5);
    return scroll->Normalized().x * 3;
  };
  SetTimeScale(0);  // as during a paused level
  EXPECT_NEAR(page(-200), 1, 0.01f);
  SetTimeScale(1);
  EXPECT_NEAR(page(-80), 1, 0.01f);
  EXPECT_EQ(turned, "1") << "a short swipe doesn't turn the page";
  EXPECT_NEAR(page(-200), 2, 0.01f);
  album->ReloadData(TableView::ReloadType::ScrollTo, 0, false);
  EXPECT_NEAR(page(-200), 1, 0.01f) << "the swipe starts from the visible page";
  EXPECT_EQ(turned, "121");
}

}  // namespace
