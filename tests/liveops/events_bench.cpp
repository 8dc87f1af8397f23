#include <stdexcept>

#include "config/hub/modules.h"
#include "core/composition.h"
#include "core/game.h"
#include "core/services/server_time_service.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/draw/renderer.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "liveops/framework/activity_model.h"
#include "liveops/framework/event_entry.h"
#include "liveops/passes/season_pass/pass_view.h"
#include "progress/clock.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/bench.h"
#include "tests/built_content.h"
#include "tests/scripted_platform.h"
#include "ui/lists/table_view.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr double kFrame = 1.0 / 60;

class EventsGame : public Framework::Game {
  void OnInit() override {
    AddSubSystems(SubSystems());
    JoinHub();
  }
};
class EventsMain : public Main {
  Own<Framework::Game> createGame() override { return New<EventsGame>(); }
};

ListedEvent Running(EActivityType kind, std::string tables) {
  const uint64_t now = ServerTime::Get().NowMs();
  return {.kind = kind,
          .id = "run-" + std::to_string(int(kind)),
          .tables = std::move(tables),
          .start = now - 3600'000,
          .end = now + 86400'000,
          .rewardEnd = now + 86400'000};
}

// Stands for an event that isn't written yet.
struct OtherEvent : LiveEvent {
  using LiveEvent::LiveEvent;
  EventTable<GoldenPassBase> base{*this, "base"};
};
struct OtherEntry : EventEntry {
  explicit OtherEntry(LiveEvent& event) : event(event) {}
  LiveEvent& event;
  LiveEvent& Event() override { return event; }
  std::string Icon() const override { return "star"; }
  void OnTap() override {}
  LobbyFace Face() override { return WithTime({.claim = true, .part = 0.5f}); }
};
struct Lobby : UIView {
  std::vector<std::unique_ptr<OtherEvent>> others;
  void Add(LiveEvent& event) {
    auto entry = New<OtherEntry>(event);
    entry->SetupView(kind, nullptr, MakeChild("Common/Entry", SceneObject(), false));
    entry->OnViewOpen(nullptr);
    entries.push_back(std::move(entry));
  }
  ViewKind kind{"OtherEntry", "", "", false, nullptr, nullptr};
  std::vector<Own<OtherEntry>> entries;
};

constexpr int32_t kLevels = 40;
const PassCopy& Season() { return kPassCopies[6]; }
std::string PassTables() {
  std::string rows;
  for (int32_t level = 0; level < kLevels; ++level)
    rows += Format(R"({0}{{"Id":{1},"GroupId":1,"Level":{2},"Point":{3},"FreeRewardID":[1],"FreeRewardCnt":[5],)"
                   R"("PayRewardID":[12],"PayRewardCnt":[2],"BuyLevelCoin":100}})",
                   level ? "," : "", level + 1, level, 80 * level);
  return Format(
      R"({{"base":[{{"Id":1,"OpenLevel":1,"ShopId":707,"EnergyMax":8,"DifficultToPoint":[10,20,30]}}],)"
      R"("rewards":[{0}],"cyclicrewards":[{{"Id":1,"GroupId":1,"NeedPoint":120,"PayRewardID":[1],"PayRewardCnt":[9],)"
      R"("PayRewardWeight":[100],"BoxType":[3]}}]}})",
      rows);
}

struct Game {
  Own<Lobby> lobby;
  Game() {
    Platform::Use(New<ScriptedPlatform>());
    Preferences::Open("");
    UseBuiltContent();
    Renderer::ExpectNone();
    SetScreenSize({1080, 1920});
    Node::Make("Main")->Add<EventsMain>();
    Step(kFrame);
    GetStorage<StorageTMatch>().mainLevel = 100;
    std::vector<ListedEvent> list{Running(Season().kind, PassTables())};
    ActivityModel::Instance().Take(list);
    if (!PassOf(Season()).IsOpen()) throw std::runtime_error("the pass isn't open");
  }
  static Game& Get() {
    static auto* game = new Game;
    return *game;
  }
  void ListSixty() {
    if (lobby) return;
    lobby = New<Lobby>();
    lobby->SetupView(kViewKind<Lobby>, nullptr, Instantiate("Prefabs/UI/Common/Entry", UIRoot::Instance().ViewRoot()));
    std::vector<ListedEvent> list;
    for (int kind = 1; kind <= 60; ++kind) {
      lobby->others.push_back(std::make_unique<OtherEvent>(EActivityType(kind)));
      list.push_back(Running(EActivityType(kind), R"({"base":[{"Id":1}]})"));
    }
    ActivityModel::Instance().Take(list);
    for (auto& event : lobby->others) lobby->Add(*event);
    Step(kFrame);
  }
};

// Events are updated once a second. Even if all are updated in the same frame, they may take no more than this. Spread
// over the frames of a second, each frame takes a sixtieth of it.
BENCH(
    a_second_of_sixty_events,
    .ours =
        [](int times) {
          Game::Get().ListSixty();
          for (int i = 0; i < times; ++i) TimeTickModel::Instance()->Update(1);
        },
    .mostMs = 1, .times = 100);

BENCH(
    a_pass_of_40_levels_opens,
    .ours =
        [](int) {
          Game::Get();
          OpenPassMain(Season());
          Step(kFrame);
        },
    .phoneMs = 50, .times = 1,
    .after =
        [] {
          UIViewSystem::Instance()->CloseAll({});
          for (int i = 0; i < 60; ++i) Step(kFrame);
        });

BENCH(
    a_frame_of_a_flung_pass,
    .ours =
        [](int times) {
          static Ref<TableView> list = [] {
            Game::Get();
            OpenPassMain(Season());
            for (int i = 0; i < 90; ++i) Step(kFrame);
            return UIRoot::Instance().ViewRoot()->FindDeep("List")->Get<TableView>();
          }();
          auto& scroll = list->ScrollRect();
          const Vec2 at = scroll.Content()->Rectangle()->AnchoredPosition();
          for (int i = 0; i < times; ++i) {
            const int step = i % 60;
            scroll.ScrollTo({at.x, float(step < 30 ? step : 60 - step) * 150});
            Step(kFrame);
          }
        },
    .mostMs = 1, .times = 60);

}  // namespace
