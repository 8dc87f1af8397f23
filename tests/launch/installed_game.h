#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <thread>

#include "assets/asset_config.h"
#include "assets/asset_pack.h"
#include "core/game.h"
#include "engine/data/preferences.h"
#include "engine/draw/renderer.h"
#include "engine/files/files.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "launch/my_main.h"
#include "launch/privacy_model.h"
#include "net/api_manager.h"
#include "storage/storage_manager.h"
#include "tests/built_content.h"
#include "tests/scripted_platform.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"

// A device on which the game is installed, started and killed. Everything but the window runs as it does for players,
// from the tap on the icon to the lobby.
class InstalledGame {
 public:
  std::string folder = std::filesystem::temp_directory_path() / ("game-start" + std::to_string(getpid()));
  std::function<wire::ErrorCode(const PendingRequest&, Message&)> server;  // null: there is no network

  int32_t version = 1;
  std::string content = BuiltContent();  // what came with the app
  std::string silent;                    // the address of a server that never answers, used instead of `server`
  int64_t freeBytes = -1;

  InstalledGame() { std::filesystem::remove_all(folder); }
  ~InstalledGame() {
    End();
    engine::Platform::Use(nullptr);
    engine::Preferences::Open("");
    UseBuiltContent();
    std::filesystem::remove_all(folder);
  }
  void Start() {
    End();
    engine::MakeFolder(folder);
    auto device = engine::New<engine::ScriptedPlatform>();
    device->dataFolder = folder;
    device->contentFolder = content;
    device->versionCode = version;
    device->freeBytes = freeBytes;
    device->reach = server || !silent.empty() ? engine::Reach::Local : engine::Reach::None;
    engine::Platform::Use(std::move(device));
    void ReadSettings(std::string_view name, void* settings, const engine::Fields& fields);
    ReadSettings("AssetConfigController", &(AssetConfigController::Instance() = {}),
                 engine::FieldsOf<AssetConfigController>());
    engine::Preferences::Open(folder + "/preferences");
    UseAssetPack(content + "/assetpack");
    engine::Node::Make("Requests")
        ->Add<APIManager>()
        ->Init({.url = silent, .standIn = silent.empty() ? server : nullptr});
    StartGame();
    engine::Step(0.02);
  }
  void End() {
    std::vector<engine::Ref<engine::Node>> roots;
    for (auto& root : engine::Node::Roots()) roots.push_back(root);
    for (auto root : roots) DestroyNow(root);
    engine::Shutdown();
    StorageManager::Instance().Release();
  }
  static bool Waits(const std::function<bool()>& until, double seconds = 200) {
    for (double t = 0; t < seconds && !until(); t += 0.02) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));  // files are read and copied beside the game
      engine::Step(0.02);
    }
    return until();
  }
  // Taps a node like a finger.
  static void Tap(std::string_view name) {
    auto node = UIRoot::Instance().mRootCanvas->node()->FindDeep(name);
    if (!node || !node->Active()) throw std::runtime_error("there is no " + std::string(name));
    const engine::Vec3 middle(node->Rectangle()->Area().Center());
    const engine::Vec2 at = engine::Canvas::CameraOf(*node)->WorldToScreen(node->ToWorld(middle)).xy();
    engine::Touches::Feed({1, engine::TouchPhase::Began, at});
    engine::Touches::Feed({1, engine::TouchPhase::Ended, at});
    engine::Step(0.02);
  }
  static engine::Ref<PrivacyPolicyController> Consent() {
    return UIRoot::Instance().mRootCanvas->node()->GetBelow<PrivacyPolicyController>();
  }
  static void Agree() {
    Waits([] { return false; }, 0.1);  // until the button has its place
    Tap("AgreeButton");
  }
  static bool AtHome() { return Main::Game()->IsInDecoration() && CommonUtils::TryGetLobbyView(); }
};
