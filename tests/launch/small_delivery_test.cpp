#include <gtest/gtest.h>

#include "assets/file_paths.h"
#include "assets/version_manager.h"
#include "core/settings/configuration_controller.h"
#include "decoration/manager.h"
#include "decoration/map/area_pictures.h"
#include "decoration/map/downloads.h"
#include "engine/ui/label.h"
#include "net/protocol/error_code.pb.h"
#include "progress/home_param.h"
#include "tests/launch/installed_game.h"
#include "tests/net/game_server.h"
#include "ui/audio/audio_manager.h"

using namespace engine;

namespace {

// Returns how many bytes the device has downloaded of the files that didn't come with the app.
int64_t Fetched() {
  int64_t bytes = 0;
  for (auto& file : std::filesystem::recursive_directory_iterator(FilePathTools::platformDownloadPath())) {
    const std::string name = file.path().filename();
    if (name == "hd.ab" || name == "bgm.ab") bytes += int64_t(file.file_size());
  }
  return bytes;
}

TEST(SmallDelivery, DownloadsLittleBeforeTheLobbyAndTheRestLater) {
  constexpr int64_t kLittle = 7'000'000;
  GameServer resources("--files " + BuiltContent() + "/server");
  ConfigurationController::Instance().Res_Server_URL_Beta = resources.Address() + "/files/";
  InstalledGame device;
  device.content = BuiltContent() + "/split";
  device.server = [](const PendingRequest&, Message&) { return wire::UNKNOWN_ERROR; };
  device.Start();
  ASSERT_TRUE(device.Waits([] { return bool(InstalledGame::Consent()); }));
  std::vector<Ref<Label>> labels;
  UIRoot::Instance().mRootCanvas->node()->CollectBelow(labels);
  for (auto& label : labels)
    EXPECT_EQ(label->Text().find("UI_"), std::string::npos) << "the small app must contain the first texts, too";
  device.Agree();
  ASSERT_TRUE(device.Waits(&InstalledGame::AtHome));
  EXPECT_TRUE(FilePathTools::IsFileExists("spriteatlas/deco101atlas/hd.ab"))
      << "the town's large pictures must be there when the lobby opens";
  EXPECT_LT(Fetched(), kLittle);
  EXPECT_TRUE(VersionManager::Instance().GetUpdateFilesDict("OneLine").empty())
      << "the mini-games must come with the app";
  auto plays = [] { return AudioManager::Instance().AnyMusicPlaying(); };
  EXPECT_TRUE(device.Waits(plays)) << "the music must start once it is downloaded";

  const int64_t before = Fetched();
  device.Start();
  ASSERT_TRUE(device.Waits(&InstalledGame::AtHome));
  EXPECT_LT(Fetched() - before, kLittle) << "the next start must not wait for the rest either";
}

// The server also lacks the first file, the music. Once there is room, the others must be downloaded all the same.
TEST(SmallDelivery, DownloadsNothingWhileTheDiskIsNearlyFull) {
  constexpr const char* kTown = "spriteatlas/deco101atlas/hd.ab";
  InstalledGame device;
  const std::string files = device.folder + "/server";
  const auto published = std::filesystem::absolute(BuiltContent() + "/server");
  for (auto& file : std::filesystem::recursive_directory_iterator(published)) {
    const auto link = files / file.path().lexically_relative(published);
    std::filesystem::create_directories(link.parent_path());
    if (file.is_regular_file() && link.filename() != "bgm.ab") std::filesystem::create_symlink(file.path(), link);
  }
  GameServer resources("--files " + files);
  ConfigurationController::Instance().Res_Server_URL_Beta = resources.Address() + "/files/";
  device.content = BuiltContent() + "/split";
  device.server = [](const PendingRequest&, Message&) { return wire::UNKNOWN_ERROR; };
  device.freeBytes = 49'999'999;
  device.Start();
  ASSERT_TRUE(device.Waits([] { return bool(InstalledGame::Consent()); }));
  device.Agree();
  ASSERT_TRUE(device.Waits(&InstalledGame::AtHome)) << "the lobby must open with small pictures";
  device.Waits([] { return false; }, 5);
  EXPECT_EQ(Fetched(), 0);

  auto house = [] { return DecoPicture(*DecoManager::Instance()->FindNode(101001)->Items().front()); };
  auto visit = [&] {
    Main::Game()->Fsm().ChangeState(FsmStateType::CG);
    ASSERT_TRUE(device.Waits([] { return Main::Game()->IsIn(FsmStateType::CG); }));
    GoHome(FsmStateType::CG);
    ASSERT_TRUE(device.Waits(&InstalledGame::AtHome));
  };
  const auto small = house();
  visit();
  EXPECT_EQ(house(), small);
  static_cast<ScriptedPlatform&>(Platform::Get()).freeBytes = 50'000'000;
  visit();
  EXPECT_TRUE(device.Waits([] { return FilePathTools::IsFileExists(kTown); }))
      << "the download must start once there is room";
  visit();
  EXPECT_NE(house()->uv, small->uv) << "the town must show the large pictures";
}

// The game was started without a network, and has heard of newer pictures since then.
TEST(SmallDelivery, OutdatedTownPicturesStillAllowBuilding) {
  InstalledGame device;
  device.Start();
  ASSERT_TRUE(device.Waits([] { return bool(InstalledGame::Consent()); }));
  device.Agree();
  ASSERT_TRUE(device.Waits(&InstalledGame::AtHome));
  auto& versions = VersionManager::Instance();
  auto newest = ::Asset::VersionInfo::Parse(versions.GetLocalVersion()->ToJson());
  for (auto& [name, group] : newest->ResGroups)
    for (auto bundle = group->AssetBundles.begin(); bundle != group->AssetBundles.end(); ++bundle)
      bundle.value().HashString = "new";
  versions.SetRemoteVersion(newest);
  ASSERT_FALSE(versions.GetUpdateFilesDict(AssetCheckDecoration::GetResRequired(101)).empty());
  EXPECT_FALSE(AssetCheckDecoration::IsMissing(101)) << "outdated pictures must not count as missing";
}

}  // namespace
