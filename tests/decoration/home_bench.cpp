#include <algorithm>
#include <stdexcept>

#include "config/game_system_config_manager.h"
#include "config/hub/modules.h"
#include "core/composition.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "decoration/actors/town_life.h"
#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/pinch_map.h"
#include "engine/data/preferences.h"
#include "engine/draw/renderer.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "progress/home_param.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "tests/bench.h"
#include "tests/built_content.h"
#include "tests/scripted_platform.h"
#include "ui/quality_mgr.h"
#include "ui/view_helpers.h"

using namespace engine;

namespace {

constexpr double kFrame = 1.0 / 60;

class TownGame : public Framework::Game {
  void OnInit() override {
    AddSubSystems(SubSystems());
    JoinHub();
  }
};
class TownMain : public Main {
  Own<Framework::Game> createGame() override { return New<TownGame>(); }
};

// The whole town, built and busy, seen from as far away as a player can go.
struct Town : Object {
  Ref<DecoMap> map;
  Town() {
    Platform::Use(New<ScriptedPlatform>());
    Preferences::Open("");
    UseBuiltContent();
    Renderer::Open({.width = 1080, .height = 1920, .window = false, .samples = 0});
    SetScreenSize({1080, 1920});
    QualityMgr::Level = QualityMgr::QualityLevel::VeryHigh;
    Node::Make("Main")->Add<TownMain>();
    Step(kFrame);
    auto& home = *DecoManager::Instance();
    for (auto next = home.CurrentWorld()->GetNormalSuggestNode(); next;
         next = home.CurrentWorld()->GetNormalSuggestNode()) {
      Currency::Get().Add(next->Config().costType, next->Config().price, {});
      if (!home.Build(next->Id(), 0)) throw std::runtime_error("the town can't be built");
    }
    for (auto& area : home.CurrentWorld()->Areas()) area->RemoveMask();
    map = DecoMap::Make(*home.CurrentWorld());
    map->PinchMap().FocusTargetPosition({8, 8}, 1.9f);
    for (int i = 0; i < 600; ++i) Step(kFrame);
    std::printf("%zu move in the town\n", map->Town().Count());
  }
  static Town& Get() {
    static auto* town = new Own<Town>(New<Town>());
    return **town;
  }
};

BENCH(
    TownFrame,
    .ours =
        [](int times) {
          Town::Get();
          for (int i = 0; i < times; ++i) Step(kFrame);
        },
    .most_ms = 3, .times = 60);
// What a player waits for when he comes home, beside the lobby.
BENCH(
    HomeAgain,
    .ours =
        [](int times) {
          auto home = Town::Get().map->node();
          for (int i = 0; i < times; ++i) {
            home->SetActive(false);
            Step(kFrame);
            home->SetActive(true);
            Step(kFrame);
          }
        },
    .most_ms = 30, .times = 10);

// Every button that the lobby has a place for, each with something to say.
struct Many : LobbyEntry {
  bool Shown() override { return true; }
  void OnTap() override {}
  int64_t LeftMs() override { return 5 * 3600'000; }
  bool HasClaim() override { return true; }
  float Part() override { return 0.5f; }
};
IUILobbyView& FullLobby() {
  static IUILobbyView* lobby = [] {
    Town::Get();
    for (int32_t side : {1, 2})
      for (auto& row : GameSystemConfigManager::Instance()->GetButtonOrders(side)) {
        const bool known = std::ranges::count(LobbyEntries(), row->ButtonNameString, &LobbySlot::name) > 0;
        if (!known) RegisterLobbyEntry({row->ButtonNameString, &kViewKind<Many>});
      }
    CommonUtils::OpenLobbyView();
    for (int i = 0; i < 60; ++i) Step(kFrame);
    return CommonUtils::TryGetLobbyView();
  }();
  return *lobby;
}
BENCH(
    FullLobbyFrame,
    .ours =
        [](int times) {
          FullLobby();
          Town::Get().map->node()->SetActive(false);
          for (int i = 0; i < times; ++i) Step(kFrame);
        },
    .most_ms = 3, .times = 60);
BENCH(
    TownFrameWithFullLobby,
    .ours =
        [](int times) {
          FullLobby();
          for (int i = 0; i < times; ++i) Step(kFrame);
        },
    .most_ms = 6, .times = 60);
BENCH(
    LobbyAgain,
    .ours =
        [](int times) {
          for (int i = 0; i < times; ++i) {
            FullLobby().Hide();
            Step(kFrame);
            FullLobby().Show();
            Step(kFrame);
          }
        },
    .most_ms = 30, .times = 10);
// Behind the clouds, from the end of a level to a lobby that answers.
BENCH(
    HomeFromALevel,
    .ours =
        [](int times) {
          static const bool lives = [] {
            FullLobby();
            Framework::Fsm::SetTransition(nullptr);
            AddStates(Main::Game()->Fsm());
            GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
            return true;
          }();
          for (int i = 0; lives && i < times; ++i) {
            bool home = false;
            auto param = std::make_shared<FsmParamDecoration>(FsmStateType::TripleMatch);
            param->OnEnterFinish = [&] { home = true; };
            GoHome(param);
            do Step(kFrame);
            while (!home);
          }
        },
    .most_ms = 300, .times = 5);

}  // namespace
