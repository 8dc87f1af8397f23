#include "ui/lists/scroll_rect_table.h"

#include <gtest/gtest.h>

#include "tests/play/player.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

struct ChatTest : testing::Test, Object {
  Player player;
  int rendered = 0, pulled = 0;
  Ref<Node> view = Node::Make("Chat", UIRoot::Instance().ViewRoot());
  Ref<ScrollRectTable> list;
  ChatTest() {
    RectOf(view).SetSizeDelta({600, 800});
    view->Add<TouchField>();
    auto content = Node::Make("Content", view);
    RectOf(content);
    auto cell = Node::Make("Cell", content);
    RectOf(cell);
    cell->SetActive(false);
    view->Add<ScrollView>();
    list = content->Add<ScrollRectTable>();
    list->m_Item = cell;
    list->m_Anchor = 1;
    list->m_Elastic = 0.1f;
    auto* self = static_cast<ChatTest*>(this);
    list->onRender = {self, &ChatTest::OnRender};
    list->onDragFront = {self, [self] { ++self->pulled; }};
  }
  ~ChatTest() override { DestroyNow(view); }
  void OnRender(int32_t index, Ref<Node> row) {
    ++rendered;
    row->SetName(std::to_string(index));
    RectOf(row).SetSize({500, index % 2 ? 100.f : 150.f});
  }
  float TopOf(int32_t index) {
    auto row = list->GetCell(index);
    return row ? view->ToLocal(row->ToWorld({0, RectOf(row).Size().y / 2})).y : -9999;
  }
};

TEST_F(ChatTest, RestsAtItsLastRowAndKeepsOnlyWhatIsSeen) {
  list->SetData(2000);
  player.Play(0.1);
  EXPECT_NEAR(TopOf(1999), -400 + 100, 0.1f);
  EXPECT_FALSE(list->IsVisible(1980));
  EXPECT_LT(rendered, 40);
  for (int i = 0; i < 40; ++i) player.Drag("Chat", {0, -300}, 0.1);
  EXPECT_LT(list->startIndex(), 1950);
  EXPECT_LT(list->node()->ChildCount(), 60u);
  list->SetIndex(1000.5f);
  player.Play(0.1);
  EXPECT_NEAR(TopOf(1000) - 75, -400, 1) << "its middle lies where the list rests";
  EXPECT_LT(list->node()->ChildCount(), 60u) << "also after a long way";
}

TEST_F(ChatTest, WhoeverReadsIsNotCarriedAwayByNewRows) {
  list->SetData(100);
  player.Play(0.1);
  list->SetData(101);
  EXPECT_NEAR(TopOf(100), -400 + 150, 0.1f) << "at rest it shows the newest";
  list->SetIndex(50);
  const float base = list->baseIndex(), place = TopOf(48);
  EXPECT_NEAR(base, 50, 0.01f);
  list->SetData(103);
  EXPECT_NEAR(TopOf(48), place, 1);
  // Twenty older ones came in front.
  list->SetData(123);
  list->SetIndex(base + 20);
  EXPECT_NEAR(TopOf(68), place, 1);
}

TEST_F(ChatTest, AShortOneBeginsAtTheTopAndCanBePulledForMore) {
  list->SetData(3);
  player.Play(0.1);
  EXPECT_NEAR(TopOf(0), 400, 0.1f);
  EXPECT_EQ(list->startIndex(), 0);
  player.Drag("Chat", {0, -30}, 0.2);
  player.Play(0.5);
  EXPECT_EQ(pulled, 0);
  player.Drag("Chat", {0, -390}, 0.3);
  EXPECT_EQ(pulled, 1);
  player.Play(1);
  EXPECT_NEAR(TopOf(0), 400, 1);
}

}  // namespace
