// From the tap on the icon to the lobby, as players get it: everything but the window.
#include <gtest/gtest.h>

#include <filesystem>

#include "assets/asset_pack.h"
#include "assets/helpers/view_helpers.h"
#include "core/services/currency_service.h"
#include "engine/data/preferences.h"
#include "engine/draw/renderer.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "launch/my_main.h"
#include "launch/privacy_model.h"
#include "net/api_manager.h"
#include "net/protocol/account.pb.h"
#include "net/protocol/error_code.pb.h"
#include "storage/common.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/built_content.h"
#include "tests/scripted_platform.h"
#include "ui/loading/loading_screen.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// A device that the game is installed on, started and killed.
struct StartTest : testing::Test {
  std::string folder = std::filesystem::temp_directory_path() / ("game-start" + std::to_string(getpid()));
  std::function<wire::ErrorCode(const PendingRequest&, Message&)> server;
  Ref<Node> game;

  StartTest() { std::filesystem::remove_all(folder); }
  ~StartTest() override {
    End();
    Platform::Use(nullptr);
    Preferences::Open("");
    UseBuiltContent();
    std::filesystem::remove_all(folder);
  }
  void Start() {
    End();
    MakeFolder(folder);
    auto device = New<ScriptedPlatform>();
    device->data_folder = folder;
    device->content_folder = BuiltContent();
    device->reach = server ? Reach::Local : Reach::None;
    Platform::Use(std::move(device));
    Preferences::Open(folder + "/preferences");
    UseAssetPack(BuiltContent() + "/assetpack");
    Renderer::ExpectNone();
    StorageManager::Instance().Release();
    Node::Make("Requests")->Add<APIManager>()->Init({.stand_in = server});
    StartGame();
    game = Main::Game() ? Ref<Node>(Node::Roots().back()) : nullptr;
    Step(0.02);
  }
  void End() {
    std::vector<Ref<Node>> roots;
    for (auto& root : Node::Roots()) roots.push_back(root);
    for (auto root : roots) DestroyNow(root);
    Shutdown();
  }
  static bool Waits(const std::function<bool()>& until, double seconds = 200) {
    for (double t = 0; t < seconds && !until(); t += 0.02) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));  // files are read and copied beside the game
      Step(0.02);
    }
    return until();
  }
  static Ref<PrivacyPolicyController> Consent() {
    return UIRoot::Instance().mRootCanvas->node()->GetBelow<PrivacyPolicyController>();
  }
  static void Agree() { Consent()->node()->Find<Button>("PrivacyPolicy/UI/AgreeButton")->Clicked(); }
  static bool AtHome() { return Main::Game()->IsInDecoration() && CommonUtils::TryGetLobbyView(); }
};

TEST_F(StartTest, AFreshDeviceWithoutNetworkGetsHome) {
  const int faults = FaultCount();
  Start();
  ASSERT_TRUE(Waits([] { return bool(Consent()); }));
  EXPECT_FALSE(Waits(&AtHome, 3)) << "nothing goes on without consent";
  EXPECT_TRUE(UILoadingController::Shown());
  Agree();
  EXPECT_TRUE(Waits(&AtHome));
  EXPECT_FALSE(UILoadingController::Shown());
  EXPECT_FALSE(UIViewSystem::Instance()->HasPopup());
  EXPECT_EQ(Currency::Get().MainLevel(), 1);

  GetStorage<StorageTMatch>().mainLevel = 12;
  StorageManager::Instance().SaveChanges();
  Start();
  EXPECT_TRUE(Waits(&AtHome, 4));
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 12);
  EXPECT_EQ(FaultCount(), faults);
}

}  // namespace
