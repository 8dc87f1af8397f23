#include "assets/download_manager.h"
#include "core/device/sdk_events.h"
#include "core/services/analytics_service.h"
#include "core/settings/atlas_config.h"
#include "engine/data/text.h"
#include "game_folders.h"
#include "net/protocol/others.pb.h"
#include "storage/common.h"
#include "tests/built_content.h"
#include "tests/engine/net/loopback_server.h"

using namespace engine;

namespace {

struct VersionTest : GameFolders {
  // Downloads what is missing and records it, as the game does. Returns the names.
  std::string Update(const std::string& group, const std::string& bundle = "") {
    versions().SetMaxDownloadsCount(1);
    std::string fetched;
    int open = 0;
    for (auto& [name, md5] : versions().GetUpdateFilesDict(group, bundle)) {
      ++open;
      DownloadManager::Instance().DownloadInSeconds(name, md5, {this, [&](DownloadInfo& file) {
                                                                  --open;
                                                                  if (file.result != DownloadResult::Success) return;
                                                                  fetched += file.fileName + " ";
                                                                  versions().RefreshRemoteToLocal({file.fileName});
                                                                }});
    }
    RunUntil([&] { return open == 0; });
    return fetched;
  }
};

}  // namespace

TEST_F(VersionTest, DownloadsOnlyChangedBundles) {
  const Bundles old{{"ui/shop", "1"}, {"ui/team", "1"}}, fresh{{"ui/shop", "1"}, {"ui/team", "2"}, {"ui/new", "1"}};
  Install(Describe("v1_0_0", old, true), old);
  Publish(Describe("v1_0_0", old, true), old);
  StartServer();
  versions().PatchVersionAfterOverLayInstall();
  RunUntil([&] { return Preferences::Get().Has("InInitialPacketExported"); });

  EXPECT_EQ(versions().GetResDesplayVersion(), "v0.0.0");
  EXPECT_EQ(Load(), "yes");
  EXPECT_EQ(versions().GetResDesplayVersion(), "v1.0.0");
  EXPECT_EQ(*GetStorage<StorageCommon>().resVersion, "v1_0_0");
  EXPECT_EQ(Update("ui"), "");

  Publish(Describe("v1_1_0", fresh, true), fresh);
  EXPECT_EQ(Load(), "yes") << "a loaded version list is valid for a day";
  EXPECT_EQ(versions().GetResRootVersion(), "v1_0_0");
  StartGame();
  EXPECT_EQ(Load(), "yes");
  EXPECT_EQ(Update("ui"), "ui/new.ab ui/team.ab ");
  EXPECT_EQ(OnDevice(), "ui/new.ab=1 ui/shop.ab=1 ui/team.ab=2 ");
  StartGame();
  EXPECT_EQ(Load(), "yes");
  EXPECT_EQ(Update("ui"), "");
  LoseServer();
  StartGame();
  EXPECT_EQ(Load(), "no");
  EXPECT_EQ(versions().GetUpdateFiles("ui"), std::vector<std::string>())
      << "without a server, newer bundles aren't replaced by the app's";
}

TEST_F(VersionTest, DownloadsBundlesThatTheBuildPublished) {
  const std::string built = BuiltContent();
  Platform::Get().contentFolder = built + "/split";
  std::filesystem::remove(folder_ + "/server");
  std::filesystem::create_directory_symlink(std::filesystem::absolute(built + "/server"), folder_ + "/server");
  StartServer();
  // This app is older than a home area that the server has.
  auto& atlases = AtlasConfigController::Instance();
  const std::string pictures = atlases.GetAtlasPath("Deco101Atlas")->HdPath;
  std::erase_if(atlases.AtlasPathNodeList, [](auto& node) { return node.AtlasName == "Deco101Atlas"; });
  EXPECT_EQ(Load(), "yes");
  ASSERT_TRUE(atlases.GetAtlasPath("Deco101Atlas"));
  EXPECT_EQ(atlases.GetAtlasPath("Deco101Atlas")->HdPath, pictures);
  // The smaller package lacks the music.
  Write("device/DownLoad/android/audio/sound.ab", "");
  EXPECT_EQ(Update("Audio"), "audio/bgm.ab ");
}

TEST_F(VersionTest, UsesTheAppsVersionListUntilTheServerAnswers) {
  const Bundles old{{"ui/shop", "1"}}, fresh{{"ui/shop", "2"}};
  Install(Describe("v1", old), old);
  GameServer& server = StartServer();
  EXPECT_EQ(Load(), "no") << "the server has no version list yet";
  EXPECT_EQ(versions().GetResRootVersion(), "v1");
  for (auto gateway : {"<html>", R"({"error": "log in first"})"}) {
    Write("server/android/Version.1.txt", gateway);
    EXPECT_EQ(Load(), "no");
  }
  LoseServer();
  EXPECT_EQ(Load(), "no");
  Publish(Describe("v2", fresh), fresh);
  StartServer();
  EXPECT_EQ(Load(), "yes");
  EXPECT_EQ(versions().GetResRootVersion(), "v2");
  EXPECT_EQ(versions().GetRemoteAssetBundleUrl("ui/shop.ab"), server.Address() + "/files/android/v2/ui/shop.ab");
}

// Otherwise it would download the old files, and the current ones at the next start.
TEST_F(VersionTest, BypassesCachesWhenLoadingTheVersionList) {
  const std::string old = Describe("v1", {})->ToJson(), fresh = Describe("v2", {})->ToJson();
  LoopbackServer cache([&](const std::string& request) {
    const std::string& list = request.find("Cache-Control: no-cache\r\n") == request.npos ? old : fresh;
    return Format("HTTP/1.1 200 OK\r\nContent-Length: {0}\r\n\r\n{1}", list.size(), list);
  });
  ConfigurationController::Instance().Res_Server_URL_Beta = cache.Address("/");
  EXPECT_EQ(Load(), "yes");
  EXPECT_EQ(versions().GetResRootVersion(), "v2");
}

TEST_F(VersionTest, ReleaseBuildsDownloadOnlyOverHttps) {
  const Bundles old{{"ui/shop", "1"}};
  Install(Describe("v1", old), old);
  versions().SetRemoteVersion(Describe("v2", old));
  auto& build = ConfigurationController::Instance();
  build.version = VersionStatus::RELEASE;
  build.Res_Server_URL_Release = "http://files/";
  EXPECT_EQ(versions().GetRemoteAssetBundleUrl("ui/shop.ab"), "");
  build.Res_Server_URL_Release = "https://files/";
  EXPECT_EQ(versions().GetRemoteAssetBundleUrl("ui/shop.ab"), "https://files/android/v2/ui/shop.ab");
  build.version = VersionStatus::DEBUG;
}

TEST_F(VersionTest, ProtectModeNeedsNoServer) {
  const Bundles old{{"ui/shop", "1"}}, fresh{{"ui/shop", "2"}, {"ui/new", "2"}, {"game/one", "2"}};
  Install(Describe("v1", old), old);
  StartServer();
  Publish(Describe("v2", fresh), fresh);
  versions().StartProtect();
  EXPECT_TRUE(versions().ProtectMode);
  EXPECT_EQ(Load(), "yes");
  EXPECT_EQ(versions().GetResRootVersion(), "v1");
  EXPECT_EQ(Read("device/DownLoad/android/Version.txt"), Read("app/versionfile/Version"));

  // Earlier downloads are still known, and each manifest has its own copy of them.
  versions().StartProtectAndMergeDownloadedVersions(Describe("v2", fresh));
  EXPECT_EQ(versions().GetLocalVersion()->GetAssetBundleMd5("ui", "ui/shop.ab"), Md5("1"));
  EXPECT_EQ(versions().GetFilesInGroup("ui"), (std::vector<std::string>{"ui/shop.ab", "ui/new.ab"}));
  versions().GetGroupVersion("game")->AssetBundles.clear();
  EXPECT_EQ(versions().GetRemoteVersion()->GetAssetBundlesByKey("game").size(), 1u);

  versions().EndProtect();
  EXPECT_EQ(Load(), "yes");
  EXPECT_EQ(versions().GetResRootVersion(), "v2");
}

TEST_F(VersionTest, OfflineModeEndsWhenTheNetworkReturns) {
  Install(Describe("v1", {}), {});
  Platform::Get().reach = Reach::None;
  Play(2);
  versions().StartOfflineMode();
  EXPECT_EQ(Load(), "yes");
  EXPECT_FALSE(versions().IsVersionInfoValid());
  Play(15);
  EXPECT_TRUE(versions().OfflineMode);
  Platform::Get().reach = Reach::Local;
  Play(3);
  EXPECT_FALSE(versions().OfflineMode);
}

TEST_F(VersionTest, ListsMissingAndOutdatedBundles) {
  // On the device, "same" is as on the server, "lost" has no file, and "old" is outdated.
  const Bundles here{{"g/same", "1"}, {"g/lost", "1"}, {"g/old", "1"}};
  const Bundles there{{"g/same", "1"}, {"g/lost", "1"}, {"g/old", "2"}, {"h/far", "1"}};
  struct {
    bool whole;
    const char *group, *bundle, *files;
  } cases[] = {
      {false, "g", "", ""},
      {false, "g", "g/same.ab", ""},
      {false, "g", "g/lost.ab", "g/lost.ab"},
      {false, "g", "g/old.ab", "g/old.ab"},
      {false, "g", "g/none.ab", ""},
      {true, "g", "", "g/lost.ab g/old.ab"},
      {true, "g", "g/old.ab", "g/lost.ab g/old.ab"},
      {false, "h", "", ""},
      {false, "h", "h/far.ab", "h/far.ab"},
      {true, "h", "", "h/far.ab"},
      {true, "none", "h/far.ab", ""},
  };
  for (const char* file : {"g/same", "g/old", "h/far"})
    Write(std::string("device/DownLoad/android/") + file + ".ab", "1");
  for (auto& c : cases) {
    SetLocalManifest(Describe("v1", here, c.whole));
    auto newest = Describe("v2", there, c.whole);
    auto same = *newest->Find("g/same.ab");
    same.HashString += " ";
    newest->GetVersionItemInfo("g")->Refresh("g/same.ab", same);
    versions().SetRemoteVersion(newest);
    EXPECT_EQ(Join(versions().GetUpdateFiles(c.group, c.bundle), " "), c.files) << c.whole << c.group << c.bundle;
  }
}

TEST_F(VersionTest, RecordsDownloadedBundles) {
  Bundles there{{"g/a", "2"}, {"g/b", "2"}, {"h/c", "2"}};
  SetLocalManifest(Describe("v1", {{"g/a", "1"}}));
  versions().SetRemoteVersion(Describe("v2", there, true));
  versions().RefreshRemoteToLocal({"g/a.ab", "h/c.ab"});
  EXPECT_EQ(versions().GetAssetBundleInfo("g/a.ab").Md5, Md5("2"));
  EXPECT_EQ(versions().GetAssetBundleInfo("g/b.ab").AssetBundleName, "");
  EXPECT_TRUE(versions().GetGroupVersion("h")->UpdateWholeGroup);
  StartGame();
  versions().LoadLocalVersionFile();
  EXPECT_EQ(versions().GetAssetBundleInfo("h/c.ab").Md5, Md5("2"));
}

TEST_F(VersionTest, SharedLibrariesHaveTheirOwnAddresses) {
  auto newest = Describe("v2", {{"g/a", "1"}, {"g/b", "1"}});
  newest->ResPublicLibraryCommits = {{"lib", "https://r", "http://b", "77"}};
  for (auto [name, library] : {std::pair("g/a.ab", "lib"), std::pair("g/b.ab", "none")}) {
    auto entry = *newest->Find(name);
    entry.FromOutside = true, entry.AssetBundleNameOutside = library, entry.AssetBundlePathOutside = "x/y.ab";
    newest->GetVersionItemInfo("g")->Refresh(name, entry);
  }
  versions().SetRemoteVersion(newest);
  EXPECT_EQ(versions().GetRemoteAssetBundleUrl("g/a.ab"), "http://b/android/77/v10000_0_1/x/y.ab");
  EXPECT_EQ(versions().GetRemoteAssetBundleUrl("g/b.ab"), "");
  EXPECT_EQ(versions().GetRemoteAssetBundleUrl("g/c.ab"), "");
}

namespace {

struct AppVersionTest : GameFolders, AnalyticsService {
  std::string oldest, diary;  // `oldest` is empty: the server can't be reached
  Service<AnalyticsService> analytics{this};

  AppVersionTest() { EventManager::Instance().Subscribe(this, &AppVersionTest::OnCheck); }
  wire::ErrorCode Answer(const PendingRequest& request, Message& answer) override {
    if (request.name != "CGetConfig" || oldest.empty()) return wire::NETWORK_ERROR;
    static_cast<wire::SGetConfig&>(answer).mutable_config()->set_json(oldest);
    return wire::SUCCESS;
  }
  void OnCheck(const SDKEvents::CheckUpdateEvent& check) {
    diary += "window" + std::to_string(int(check.updateResult)) + " ";
  }
  void SendCommonGameEvent(BiUtil::CommonGameEventType event, const std::vector<std::string>& arguments) override {
    diary += std::to_string(int32_t(event)) + (arguments.empty() ? "" : arguments[0]) + " ";
  }
  VersionManager::OnAppVersion Writes() {
    return {this, [this](AppUpdateResult result) { diary += "answer" + std::to_string(int(result)) + " "; }};
  }
  std::string Told(double seconds = 0.5) {
    Play(seconds);
    return std::exchange(diary, "");
  }
};

}  // namespace

TEST_F(AppVersionTest, ChecksForAnUpdateOnceADay) {
  struct {
    const char *config, *told;
  } cases[] = {
      {R"({"google": 100, "force": {"google": true}})", "5 window0 6Newest answer0 "},
      {R"({"google": "101"})", "5 window1 6Suggested answer1 "},
      {R"({"google": 101, "force": "{\"google\": \"true\"}"})", "5 window2 6Force answer2 "},
      {R"({"force": true})", "5 window0 6Newest answer0 "},
      {"{", "5 answer0 "},
      {"", "5 7NetworkError answer0 "},
  };
  for (auto& c : cases) {
    versions().EndProtect();
    oldest = c.config;
    versions().CheckAppVersionSync(Writes());
    EXPECT_EQ(Told(), c.told) << c.config;
    if (!*c.config) break;
    versions().CheckAppVersionSync(Writes());
    EXPECT_EQ(Told().substr(0, 6), "answer") << "the answer is remembered";
    StartGame();
  }
}

TEST_F(AppVersionTest, WaitsForTheServerOnlyAfterAForcedUpdate) {
  oldest = R"({"google": 101, "force": {"google": true}})";
  Preferences::Get().SetFloat("CheckAppVersionWaitTime", 0);
  versions().CheckAppVersion(Writes(), 3);
  Told();
  StartGame();
  // The next start gives the server three seconds.
  EXPECT_EQ(Preferences::Get().GetFloat("CheckAppVersionWaitTime"), 3);
  versions().CheckAppVersion(Writes(), 3);
  EXPECT_EQ(Told(), "5 window2 6Force answer2 ");
  EXPECT_EQ(Told(5), "") << "the callback is called only once";
}
