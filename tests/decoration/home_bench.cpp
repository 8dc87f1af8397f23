#include <algorithm>
#include <stdexcept>

#include "assets/resources_manager.h"
#include "config/game_system_config_manager.h"
#include "config/hub/modules.h"
#include "core/composition.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "decoration/actors/town_life.h"
#include "decoration/catalogue/select_popup.h"
#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/pinch_map.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/draw/mesh.h"
#include "engine/draw/painter.h"
#include "engine/draw/renderer.h"
#include "engine/draw/texture_use.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "progress/home_param.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "tests/bench.h"
#include "tests/built_content.h"
#include "tests/scripted_platform.h"
#include "ui/notices/notice.h"
#include "ui/quality_mgr.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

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
    .phoneMs = 3, .times = 60);
// What players wait for when they come home, without the lobby.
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
    .phoneMs = 50, .times = 10);

// A button for every place in the lobby, each with something to show.
struct Many : LobbyEntry {
  bool Shown() override { return true; }
  void OnTap() override {}
  LobbyFace Face() override { return {.leftMs = 5 * 3600'000, .claim = true, .part = 0.5f}; }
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
    .phoneMs = 3, .times = 60);
BENCH(
    TownFrameWithFullLobby,
    .ours =
        [](int times) {
          FullLobby();
          for (int i = 0; i < times; ++i) Step(kFrame);
        },
    .phoneMs = 6, .times = 60);
// Opens the catalogue for the first time, when none of it has been unpacked yet.
BENCH(
    CatalogueFirst,
    .ours =
        [](int) {
          FullLobby();
          UIViewSystem::Instance()->Open<DecorationSelectPopup>(DecorationSelectPopup::Sample());
          Step(kFrame);
        },
    .phoneMs = 50, .times = 1,
    .after =
        [] {
          UIViewSystem::Instance()->Close<DecorationSelectPopup>();
          for (int i = 0; i < 60; ++i) Step(kFrame);
          ResourcesManager::Instance().UnLoadAllCache();
        });

// Measures how often each pixel is painted on average.
struct Area : Painter {
  Camera& camera;
  double pixels = 0;
  explicit Area(Camera& eye) : camera(eye) {}
  Vec2 ToPixels(Vec3 world) const override { return camera.WorldToScreen(world).xy(); }
  void Mask(const DrawState&, std::span<const Vertex>, std::span<const uint16_t>, bool) override {}
  void Triangles(const DrawState& state, std::span<const Vertex> corners, std::span<const uint16_t> indices) override {
    const Rect clip = state.clip.width > 0 ? state.clip : Rect{0, 0, ScreenSize().x, ScreenSize().y};
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
      std::vector<Vec2> shape;
      for (size_t k = 0; k < 3; ++k) shape.push_back(ToPixels(corners[indices[i + k]].at));
      shape = Inside(Inside(shape, clip.x, clip.Right(), &Vec2::x), clip.y, clip.Top(), &Vec2::y);
      double twice = 0;
      for (size_t k = 0; k < shape.size(); ++k) {
        const Vec2 a = shape[k], b = shape[(k + 1) % shape.size()];
        twice += double(a.x) * b.y - double(b.x) * a.y;
      }
      pixels += std::abs(twice) / 2;
    }
  }
  // Returns the part of a shape that lies between two lines.
  static std::vector<Vec2> Inside(std::vector<Vec2> shape, float low, float high, float Vec2::* axis) {
    for (auto [edge, way] : {std::pair(low, 1.f), {high, -1.f}}) {
      std::vector<Vec2> left;
      for (size_t i = 0; i < shape.size(); ++i) {
        const Vec2 a = shape[i], b = shape[(i + 1) % shape.size()];
        const float from = (a.*axis - edge) * way, to = (b.*axis - edge) * way;
        if (from >= 0) left.push_back(a);
        if ((from >= 0) != (to >= 0)) left.push_back(Lerp(a, b, from / (from - to)));
      }
      shape = std::move(left);
    }
    return shape;
  }
};
double PixelsPainted() {
  double pixels = 0;
  MeshPass solids;
  for (Camera* camera : Camera::All()) {
    Area area(*camera);
    for (Drawable* thing : Drawable::All()) {
      Ref<Drawable> seenWith = thing;
      while (auto canvas = seenWith->CanvasAbove()) seenWith = canvas;
      if (!(uint32_t(*camera->layers) >> seenWith->node()->Layer() & 1)) continue;
      thing->Paint(area);
      thing->AddMeshes(solids);
    }
    pixels += area.pixels;
  }
  // A ground paints no pixel twice, because it leaves out what other ground hides.
  return pixels / (ScreenSize().x * ScreenSize().y) + double(solids.Grounds().size());
}
BENCH(
    PixelsPaintedAtHome,
    .amount =
        [] {
          FullLobby();
          return PixelsPainted();
        },
    .most = 3);
BENCH(
    PixelsPaintedUnderAWindow,
    .amount =
        [] {
          FullLobby();
          UIViewSystem::Instance()->Open<NoticeController>(NoticeController::Sample());
          for (int i = 0; i < 60; ++i) Step(kFrame);
          return PixelsPainted();
        },
    .most = 5);

// While the player reads a window above the whole town, few frames are drawn, so that the phone stays cool.
BENCH(
    FramesDrawnOf300UnderAWindow,
    .amount =
        [] {
          FullLobby();
          UIViewSystem::Instance()->Open<NoticeController>(NoticeController::Sample());
          for (int i = 0; i < 120; ++i) Step(kFrame);
          const int before = Renderer::LastFrame().frames;
          for (int i = 0; i < 300; ++i) Step(kFrame);
          return double(Renderer::LastFrame().frames - before);
        },
    .most = 150);

// The memory of the graphics processor in MB.
BENCH(
    TexturesOfTheTown,
    .amount =
        [] {
          FullLobby();
          return double(Textures().bytes) / (1 << 20);
        },
    .most = 75);
BENCH(
    TexturesAfterSixtyWindows,
    .amount =
        [] {
          FullLobby();
          size_t most = 0, shown = 0;
          for (auto* kind : AllViewKinds()) {
            if (!std::string_view(kind->address).starts_with("Activities/") || ++shown > 60) continue;
            auto window = Instantiate(Format("Prefabs/UI/{0}", kind->address), UIRoot::Instance().ViewRoot());
            Step(kFrame);
            most = std::max(most, Textures().bytes);
            if (window) DestroyNow(window);
          }
          return double(most) / (1 << 20);
        },
    .most = 100);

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
    .phoneMs = 50, .times = 10);
// The time behind the clouds, from the end of a level to a lobby that reacts.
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
    .phoneMs = 300, .times = 5);

}  // namespace
