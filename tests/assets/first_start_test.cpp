#include <sys/stat.h>

#include <csignal>

#include "assets/resources_manager.h"
#include "core/device/sdk_events.h"
#include "game_folders.h"

using namespace engine;

namespace {

constexpr const char* kHere = "device/DownLoad/android/";

struct FirstStart : GameFolders {
  std::string asked;
  Callback<void()> onOk;  // of the window that asks the player

  FirstStart() { EventManager::Instance().Subscribe(this, &FirstStart::OnConfirm); }
  void OnConfirm(const SDKEvents::ConfirmWindowEvent& question) {
    asked += question.DescString;
    onOk = question.OKCallback;
  }
  bool Patch() {
    bool done = false;
    versions().PatchVersionAfterOverLayInstall({this, [&] { done = true; }});
    return RunUntil([&] { return done; });
  }
  // Resumes the copying by hand, as the start of the game does.
  bool Export(bool force = false) {
    auto copy = versions().CheckInInitialPacketExport(force);
    return RunUntil([&] { return !copy.Step(); });
  }
};

}  // namespace

TEST_F(FirstStart, CopiesTheAppsBundlesOnce) {
  const Bundles mine{{"UI/Shop", "1"}, {"ui/team", "1"}};
  Install(Describe("v1", mine), {{"ui/shop", "1"}, {"ui/team", "1"}});
  EXPECT_TRUE(versions().IsFirstInstall());
  EXPECT_TRUE(versions().IsNeedPatchVersionAfterOverLayInstall());
  EXPECT_TRUE(versions().IsNeedCopyFilesToDownloadPath());
  EXPECT_TRUE(Patch());
  EXPECT_EQ(OnDevice(), "ui/shop.ab=1 ui/team.ab=1 ");
  EXPECT_FALSE(versions().IsFirstInstall());
  EXPECT_FALSE(versions().IsNeedPatchVersionAfterOverLayInstall());
  EXPECT_FALSE(versions().IsNeedCopyFilesToDownloadPath());

  Write(std::string(kHere) + "ui/shop.ab", "2");
  StartGame();
  EXPECT_TRUE(Export());
  EXPECT_EQ(OnDevice(), "ui/shop.ab=2 ui/team.ab=1 ") << "the bundles aren't copied a second time";
  EXPECT_TRUE(Export(true));
  EXPECT_EQ(OnDevice(), "ui/shop.ab=1 ui/team.ab=1 ");
}

// To save space, the device keeps only one resolution of each atlas: the one that it shows.
TEST_F(FirstStart, KeepsOneResolutionOfEachAtlas) {
  const Bundles mine{{"spriteatlas/a/hd", "1"}, {"spriteatlas/a/sd", "2"}, {"spriteatlas/b/sd", "3"}, {"ui/shop", "4"}};
  Install(Describe("v1", mine), mine);
  EXPECT_TRUE(Patch());
  EXPECT_EQ(OnDevice(), "spriteatlas/a/hd.ab=1 spriteatlas/b/sd.ab=3 ui/shop.ab=4 ");
  Write(std::string(kHere) + "spriteatlas/b/hd.ab", "5");  // a download
  StartGame();
  EXPECT_TRUE(Export());
  EXPECT_EQ(OnDevice(), "spriteatlas/a/hd.ab=1 spriteatlas/b/hd.ab=5 ui/shop.ab=4 ");
  ResourcesManager::Instance().UseSDAtlas(true);
  EXPECT_TRUE(Export(true));
  ResourcesManager::Instance().UseSDAtlas(false);
  EXPECT_EQ(OnDevice(),
            "spriteatlas/a/hd.ab=1 spriteatlas/a/sd.ab=2 spriteatlas/b/hd.ab=5 spriteatlas/b/sd.ab=3 "
            "ui/shop.ab=4 ")
      << "the other resolution is deleted at the next start";
}

// One flipped bit on the device's disk must not cost the player the shop forever, nor undo an update.
TEST_F(FirstStart, RestoresDamagedBundlesAtTheNextStart) {
  const Bundles mine{{"ui/duel", "1"}, {"ui/shop", "1"}, {"ui/team", "1"}};
  const Bundles newest{{"ui/duel", "2"}, {"ui/shop", "1"}, {"ui/team", "2"}};
  Install(Describe("v1", mine, true), mine);
  EXPECT_TRUE(Patch());
  for (auto name : {"ui/duel.ab", "ui/team.ab"}) Write(std::string(kHere) + name, "2");
  versions().SetRemoteVersion(Describe("v2", newest, true));
  versions().RefreshRemoteToLocal({"ui/duel.ab", "ui/team.ab"});
  for (auto name : {"ui/duel.ab", "ui/shop.ab"}) Write(std::string(kHere) + name, "damaged");
  int opened = 0;
  for (auto name : {"ui/duel.ab", "ui/shop.ab", "ui/team.ab"})  // these texts aren't bundles: none opens
    ResourcesManager::Instance().LoadAssetBundleAsync(name, [&](auto bundle) { opened += 1 + bool(bundle); });
  EXPECT_TRUE(RunUntil([&] { return opened == 3 && OnDevice() == "ui/team.ab=2 "; }));
  Play(0.2);
  StartGame();
  EXPECT_TRUE(Export());
  EXPECT_EQ(OnDevice(), "ui/duel.ab=1 ui/shop.ab=1 ui/team.ab=2 ");
  versions().LoadLocalVersionFile();
  versions().SetRemoteVersion(Describe("v2", newest, true));
  EXPECT_EQ(versions().GetUpdateFiles("ui"), std::vector<std::string>{"ui/duel.ab"})
      << "the restored bundle is outdated and must be updated";
}

TEST_F(FirstStart, CompletesIfTheAppHasNoBundles) {
  Install(Describe("v1", {}), {});
  EXPECT_TRUE(Patch());
  EXPECT_TRUE(Preferences::Get().Has("InInitialPacketExported"));
}

TEST_F(FirstStart, KeepsUnchangedBundlesOfAnOlderBuild) {
  const Bundles old{{"g/kept", "1"}, {"g/changed", "1"}, {"g/nameless", "1"}, {"g/gone", "1"}};
  const Bundles mine{{"g/kept", "1"}, {"g/changed", "2"}, {"g/nameless", "1"}, {"g/far", "1"}};
  auto older = Describe("v1", old);
  auto entry = *older->Find("g/nameless.ab");
  entry.HashString = "";
  older->GetVersionItemInfo("g")->Refresh("g/nameless.ab", entry);
  Write(std::string(kHere) + "Version.txt", older->ToJson());
  for (auto& [path, text] : old) Write(kHere + path + ".ab", text);
  Install(Describe("v2", mine), {});
  EXPECT_TRUE(Patch());
  EXPECT_EQ(OnDevice(), "g/gone.ab=1 g/kept.ab=1 g/nameless.ab=1 ");
  StartGame();
  versions().LoadLocalVersionFile();
  EXPECT_EQ(versions().GetLocalVersion()->Version, "v2");
  EXPECT_EQ(versions().GetAssetBundleInfo("g/kept.ab").State, AssetState::ExistInDownLoad);
  EXPECT_EQ(versions().GetAssetBundleInfo("g/far.ab").State, AssetState::NotExist);
}

TEST_F(FirstStart, DeletesBundlesInAnIncompatibleFormat) {
  struct {
    const char *then, *now;
    bool kept;
  } cases[] = {
      {"2020.3.33", "2020.3.34f1", false}, {"2020.3.34f1", "2020.3.35", true}, {"2019.4.40", "2020.3.34", false},
      {"2020.3.1", "2020.2.9", true},      {"2020.3.34", "2021", false},       {"", "2020.3.34", false},
  };
  const Bundles all{{"g/a", "1"}};
  for (auto& c : cases) {
    auto older = Describe("v1", all), mine = Describe("v2", all);
    older->EngineVersion = c.then, mine->EngineVersion = c.now;
    Write(std::string(kHere) + "Version.txt", older->ToJson());
    Write(std::string(kHere) + "g/a.ab", "1");
    Install(mine, {});
    EXPECT_TRUE(Patch());
    EXPECT_EQ(OnDevice(), c.kept ? "g/a.ab=1 " : "") << c.then;
  }
  // An unreadable manifest says nothing about the files beside it, and mustn't prevent the start.
  Write(std::string(kHere) + "Version.txt", R"({"Version":"v2","Uniq)");
  Write(std::string(kHere) + "g/a.ab", "?");
  EXPECT_TRUE(versions().IsNeedPatchVersionAfterOverLayInstall());
  EXPECT_TRUE(Patch());
  EXPECT_EQ(OnDevice(), "");
  EXPECT_FALSE(versions().IsNeedPatchVersionAfterOverLayInstall());
}

TEST_F(FirstStart, ContinuesCopyingAfterTheGameWasKilled) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  setenv("GAME_FOLDERS", folder_.c_str(), 1);
  const Bundles mine{{"g/a", "1"}, {"g/b", "1"}, {"g/c", "1"}};
  Install(Describe("v1", mine), mine);
  // The copying gets stuck at a pipe that nobody writes to.
  const std::string pipe = folder_ + "/app/assetpack/g/b.ab";
  std::filesystem::remove(pipe);
  ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
  EXPECT_EXIT(
      {
        Preferences::Get().SetText("InInitialPacketExported", "v1-build");  // copied once, and since then deleted
        versions().PatchVersionAfterOverLayInstall();
        RunUntil([&] { return OnDevice() == "g/a.ab=1 "; });
        raise(SIGKILL);
      },
      testing::KilledBySignal(SIGKILL), "");
  unsetenv("GAME_FOLDERS");
  std::filesystem::remove(pipe);
  Install(Describe("v1", mine), mine);
  EXPECT_EQ(OnDevice(), "g/a.ab=1 ");
  StartGame();
  EXPECT_FALSE(versions().IsNeedPatchVersionAfterOverLayInstall());
  EXPECT_TRUE(Export());
  EXPECT_EQ(OnDevice(), "g/a.ab=1 g/b.ab=1 g/c.ab=1 ");
}

TEST_F(FirstStart, AsksThePlayerToFreeDiskSpace) {
  const Bundles mine{{"g/a", "1"}, {"g/b", "1"}};
  Install(Describe("v1", mine), mine);
  MakeFolder(folder_ + "/" + kHere + "g");
  auto fill = [&] {
    for (auto name : {"Version.txt.new", "g/b.ab.new"})
      std::filesystem::create_symlink("/dev/full", folder_ + "/" + kHere + name);
  };
  fill();
  bool done = false;
  versions().PatchVersionAfterOverLayInstall({this, [&] { done = true; }});
  RunUntil([&] { return !asked.empty(); });
  EXPECT_EQ(asked, "Oops, your phone storage is full, please clean up and try again.");
  Step(1);
  EXPECT_FALSE(done);
  onOk();
  EXPECT_TRUE(RunUntil([&] { return done; }));
  EXPECT_EQ(OnDevice(), "g/a.ab=1 g/b.ab=1 ");
  EXPECT_FALSE(versions().IsFirstInstall()) << "the version file was written, too";

  // If the window disappears without an answer, the game goes on, and the next start tries again.
  std::filesystem::remove(folder_ + "/" + kHere + "g/b.ab");
  Preferences::Get().Delete("InInitialPacketExported");
  fill(), asked = "", done = false;
  versions().CheckInInitialPacketExport(false, {this, [&] { done = true; }}).Detach();
  RunUntil([&] { return !asked.empty(); });
  onOk = nullptr;
  EXPECT_TRUE(RunUntil([&] { return done; }));
  EXPECT_TRUE(Export());
  EXPECT_EQ(OnDevice(), "g/a.ab=1 g/b.ab=1 ");
}
