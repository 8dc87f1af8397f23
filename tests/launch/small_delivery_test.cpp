#include <gtest/gtest.h>

#include "assets/file_paths.h"
#include "assets/version_manager.h"
#include "core/settings/configuration_controller.h"
#include "decoration/map/downloads.h"
#include "engine/ui/label.h"
#include "net/protocol/error_code.pb.h"
#include "tests/launch/installed_game.h"
#include "tests/net/game_server.h"
#include "ui/audio/audio_manager.h"

using namespace engine;

namespace {

// What the app came without and the device has by now.
int64_t Fetched() {
  int64_t bytes = 0;
  for (auto& file : std::filesystem::recursive_directory_iterator(FilePathTools::platformDownloadPath())) {
    const std::string name = file.path().filename();
    if (name == "hd.ab" || name == "bgm.ab") bytes += int64_t(file.file_size());
  }
  return bytes;
}

TEST(SmallDelivery, FetchesLittleBeforeTheFirstLevelAndTheRestBesideIt) {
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
  for (auto& label : labels) EXPECT_EQ(label->Text().find("UI_"), std::string::npos) << "it has the first words, too";
  device.Agree();
  ASSERT_TRUE(device.Waits(&InstalledGame::AtHome));
  EXPECT_TRUE(FilePathTools::IsFileExists("spriteatlas/deco101atlas/hd.ab")) << "the town is seen at its best";
  EXPECT_LT(Fetched(), kLittle);
  EXPECT_TRUE(VersionManager::Instance().GetUpdateFilesDict("OneLine").empty()) << "the little games have come along";
  auto plays = [] { return AudioManager::Instance().AnyMusicPlaying(); };
  EXPECT_TRUE(device.Waits(plays)) << "as soon as it has come";

  const int64_t before = Fetched();
  device.Start();
  ASSERT_TRUE(device.Waits(&InstalledGame::AtHome));
  EXPECT_LT(Fetched() - before, kLittle) << "nor does the next start wait for the rest";
}

// The network was missing at the start, and has told of new pictures since then.
TEST(SmallDelivery, OldPicturesOfTheTownWillDo) {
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
  EXPECT_FALSE(AssetCheckDecoration::IsMissing(101)) << "he can build";
}

}  // namespace
