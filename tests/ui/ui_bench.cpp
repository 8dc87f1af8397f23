#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/sub_system_manager.h"
#include "engine/draw/renderer.h"
#include "engine/object/loop.h"
#include "engine/ui/label.h"
#include "launch/launching.h"
#include "tests/bench.h"
#include "tests/built_content.h"
#include "ui/fly/fly_system.h"
#include "ui/lists/scroll_rect_table.h"
#include "ui/lists/table_view.h"
#include "ui/notices/notice.h"
#include "ui/rewards/reward_views.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr double kFrame = 1.0 / 60;

struct Game : Object {
  SubSystemManager systems;
  Ref<TableView> list;
  Ref<ScrollRectTable> chat;
  Game() {
    UseBuiltContent();
    Renderer::ExpectNone();
    systems.AddGroup("Framework");
    systems.AddSubSystem<UIViewSystem>();
    systems.AddSubSystem<GameConfigManager>();
    LocalizationManager::Instance();
    ReadStartTables();
    UIRoot::Instance();
    Step(kFrame);
  }
  static Game& Get() {
    static auto* game = new Own<Game>(New<Game>());
    return **game;
  }

  // A list of 5,000 ranks, as the leaderboards show it.
  int32_t Count() { return 5000; }
  float Height(int32_t) { return 144; }
  Ref<TableViewCell> Row(int32_t index) { return list->CellFrom("Prefabs/UI/Common/ListRow", index); }
  void Fill(Ref<TableViewCell> cell, int32_t index) { FillRow(index, cell->node()); }
  void FillRow(int32_t index, Ref<Node> row) {
    row->Find<Label>("Rank")->SetText(std::to_string(index + 1));
    row->Find<Label>("Count")->SetText(std::to_string(5000 - index));
  }
  static Ref<Node> View() {
    auto view = Node::Make("Ranks", UIRoot::Instance().ViewRoot());
    RectOf(view).SetSizeDelta({900, 1400});
    view->Add<TouchField>();
    RectOf(Node::Make("Content", view));
    view->Add<ScrollView>();
    return view;
  }
  TableView& Ranks() {
    if (list) return *list;
    auto view = View();
    list = view->Add<TableView>();
    list->Init({.numberOfCells = {this, &Game::Count},
                .sizeOfIndex = {this, &Game::Height},
                .transformOfIndex = {this, &Game::Row},
                .onInitCell = {this, &Game::Fill}});
    list->ReloadData();
    return *list;
  }
  // The same rows in a list that doesn't know their heights beforehand.
  ScrollRectTable& Chat() {
    if (chat) return *chat;
    auto content = View()->Find("Content");
    chat = content->Add<ScrollRectTable>();
    chat->m_Item = Instantiate("Prefabs/UI/Common/ListRow", content);
    chat->m_Item->SetActive(false);
    chat->m_Axis = ScrollRectTable::Axis::Vertical;
    chat->onRender = {this, &Game::FillRow};
    chat->SetData(5000);
    return *chat;
  }
};

void CloseAll() {
  UIViewSystem::Instance()->CloseAll({});
  for (int i = 0; i < 60; ++i) Step(0.1);
}

template <class V, class Make>
std::function<void(int)> Opening(Make make) {
  return [make](int) {
    Game::Get();
    UIViewSystem::Instance()->Open<V>(make());
    Step(kFrame);
  };
}

BENCH(opening_a_notice, .ours = Opening<NoticeController>([] { return NoticeController::Sample(); }), .phoneMs = 50,
      .times = 1, .after = &CloseAll);
BENCH(opening_a_reward, .ours = Opening<UIGetRewardNoLimitView>([] { return UIGetRewardNoLimitView::Sample(); }),
      .phoneMs = 50, .times = 1, .after = &CloseAll);

BENCH(
    a_frame_of_200_flying_rewards,
    .ours =
        [](int times) {
          Game::Get();
          auto& fly = FlySystem::Instance();
          for (int i = 0; i < 20; ++i) fly.FlyItem(1, 10, {0, -300}, {0, 700}, nullptr, false);
          for (int i = 0; i < times; ++i) Step(0.01);
        },
    .phoneMs = 5, .times = 100, .after = &CloseAll);

void Fling(ScrollView& list, int times) {
  Vec2 at = list.Content()->Rectangle()->AnchoredPosition();
  for (int i = 0; i < times; ++i) {
    list.ScrollTo({at.x, at.y += 150});
    Step(kFrame);
  }
}
BENCH(
    a_frame_of_a_flung_list_of_5000, .ours = [](int times) { Fling(Game::Get().Ranks().ScrollRect(), times); },
    .phoneMs = 5, .times = 200);
BENCH(
    a_frame_of_a_flung_chat_of_5000,
    .ours = [](int times) { Fling(*Game::Get().Chat().node()->GetAbove<ScrollView>(), times); }, .phoneMs = 5,
    .times = 200);

}  // namespace
