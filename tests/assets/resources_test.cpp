#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <semaphore>
#include <thread>

#include "assets/asset_config.h"
#include "assets/file_paths.h"
#include "assets/reading_thread.h"
#include "assets/resources.h"
#include "assets/version_info.h"
#include "engine/draw/font.h"
#include "engine/files/files.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "tests/built_content.h"

using namespace engine;

namespace {

// A folder of bundles of its own for every test.
class Resources : public testing::Test, public Object {
 protected:
  Resources() {
    folder_ = std::filesystem::temp_directory_path() / ("resources" + std::to_string(getpid()));
    std::filesystem::remove_all(folder_);
    FilePathTools::UseBundleFolder(folder_);
    SetLocalManifest(std::make_shared<::Asset::VersionInfo>());
    LocalManifest()->Add("Group", std::make_shared<VersionItemInfo>());
    manager().Clear();
  }
  ~Resources() override {
    FilePathTools::UseBundleFolder("");
    SetLocalManifest(nullptr);
    Shutdown();
    std::filesystem::remove_all(folder_);
  }
  static ResourcesManager& manager() { return ResourcesManager::Instance(); }
  void Put(const std::string& bundle, std::vector<BundleItem> items, std::vector<std::string> needs = {}) {
    ASSERT_TRUE(WriteBundle(folder_ + "/" + bundle, bundle, std::move(items)));
    AssetBundleInfo entry;
    entry.AssetBundleName = bundle;
    entry.DependenciesBundleNames = std::move(needs);
    LocalManifest()->GetVersionItemInfo("Group")->Refresh(bundle, entry);
  }
  static std::string TextAt(std::string_view path, std::string_view deep = {}) {
    auto text = LoadResource<TextAsset>(path, true, deep);
    return text ? text->Text() : "none";
  }
  static void Pass(double seconds) {
    for (double t = 0; t < seconds; t += 0.1) Step(0.1);
  }
  // Runs frames until the reading thread has answered.
  template <class F>
  static bool Until(F answered) {
    for (int i = 0; i < 100'000 && !answered(); ++i) {
      std::this_thread::yield();
      Step(0);
    }
    return answered();
  }

  std::string folder_;
};

}  // namespace

TEST_F(Resources, AreFoundByPathIgnoringCase) {
  Put("configs/usergroup.ab", {{"foo", "text", "a table"}, {"foo", "template", "<Node/>"}});
  EXPECT_EQ(TextAt("Configs/UserGroup/Foo"), "a table");
  EXPECT_EQ(LoadResource<TextAsset>("configs\\usergroup\\foo"), LoadResource<TextAsset>("Configs/UserGroup/Foo"));
  EXPECT_EQ(manager().AssetBundleCache().RefCount("configs/usergroup.ab"), 0) << "the second load came from the cache";
}

TEST_F(Resources, ItemOrderDoesNotChangeABundle) {
  std::string pixels(70'000, 'p'), first, second;
  Put("a.ab", {{"icon", "texture", pixels}, {"table", "text", "[1, 2]"}});
  ASSERT_EQ(ReadFile(folder_ + "/a.ab", first), FileResult::Done);
  Put("a.ab", {{"table", "text", "[1, 2]"}, {"icon", "texture", pixels}});
  ASSERT_EQ(ReadFile(folder_ + "/a.ab", second), FileResult::Done);
  EXPECT_TRUE(first == second);
  auto bundle = Bundle::OpenMemory(first);
  ASSERT_TRUE(bundle);
  EXPECT_EQ(bundle->Name(), "a.ab");
  EXPECT_EQ(bundle->Entries().size(), 2u);
  std::string read;
  EXPECT_TRUE(bundle->Read("icon", "texture", read));
  EXPECT_TRUE(read == pixels);
  EXPECT_FALSE(bundle->Read("icon", "text", read));
}

TEST_F(Resources, BundleEntryWithAWrongSizeIsRejected) {
  std::string file, read;
  Put("a.ab", {{"table", "text", "[1, 2]"}});
  ASSERT_EQ(ReadFile(folder_ + "/a.ab", file), FileResult::Done);
  const size_t entry = file.find("PK\1\2"), size = entry + 24;
  ASSERT_NE(entry, file.npos);
  file.replace(size, 4, "\xFF\xFF\xFF\xDA");
  auto bundle = Bundle::OpenMemory(file);
  ASSERT_TRUE(bundle);
  EXPECT_FALSE(bundle->Read("table", "text", read));
}

TEST_F(Resources, EncryptedBundlesOpenOnlyWithTheirSecret) {
  SetBundleSecret("open sesame");
  Put("sealed.ab", {{"table", "text", "a secret"}, {"icon", "texture", "a secret"}});
  std::string file, read;
  ASSERT_EQ(ReadFile(folder_ + "/sealed.ab", file), FileResult::Done);
  EXPECT_EQ(file.find("a secret"), file.npos);
  EXPECT_EQ(TextAt("sealed/table"), "a secret");
  EXPECT_TRUE(Bundle::OpenMemory(file)->Read("icon", "texture", read));
  EXPECT_EQ(read, "a secret");
  SetBundleSecret("");
  EXPECT_FALSE(Bundle::OpenMemory(file)->Read("table", "text", read));
}

TEST_F(Resources, DevelopersCanUseFilesWithoutBundles) {
  manager().RegisterTypeSuffix("text", {".never"});  // has no effect, because this kind already has its endings
  ReplaceFile(folder_ + "/configs/loose.json", "[]");
  AssetConfigController::Instance().UseAssetBundle = false;
  EXPECT_EQ(TextAt("Configs/Loose"), "[]");
  EXPECT_EQ(TextAt("Configs/Missing"), "none");
  AssetConfigController::Instance().UseAssetBundle = true;
}

TEST_F(Resources, DeepPathsAreFoundInTheBundleAboveThem) {
  Put("tmatch/mess.ab", {{"match3dscene", "text", "scene"}});
  EXPECT_EQ(TextAt("TMatch/Mess/Match3DScene/Match3DScene", "Match3DScene"), "scene");
  EXPECT_EQ(TextAt("TMatch/Mess/Match3DScene/Match3DScene", "Elsewhere"), "scene") << "from the cache";
  EXPECT_EQ(TextAt("TMatch/Other/Thing", "Elsewhere"), "none");
}

TEST_F(Resources, MissingAndDamagedResourcesReturnNull) {
  Put("a.ab", {{"there", "text", std::string(5000, 'x')}});
  EXPECT_EQ(TextAt("a/missing"), "none");
  EXPECT_EQ(TextAt("nowhere/there"), "none");
  EXPECT_EQ(TextAt("there"), "none");
  EXPECT_EQ(TextAt("../a/there"), "none") << "paths can't leave the folder";
  std::string bytes;
  ASSERT_EQ(ReadFile(folder_ + "/a.ab", bytes), FileResult::Done);
  manager().Clear();
  for (size_t length : {size_t(0), size_t(10), bytes.size() / 2, bytes.size() - 30}) {
    ReplaceFile(folder_ + "/a.ab", bytes.substr(0, length));
    EXPECT_EQ(TextAt("a/there"), "none") << length;
    manager().Clear();
  }
  bytes[bytes.size() / 3] ^= 0x55;
  ReplaceFile(folder_ + "/a.ab", bytes);
  EXPECT_EQ(TextAt("a/there"), "none");
}

TEST_F(Resources, BundlesCloseAWhileAfterTheLastUse) {
  Put("ui.ab", {{"a", "text", "A"}, {"b", "text", "B"}, {"c", "text", "C"}});
  auto& open = manager().AssetBundleCache();
  TextAt("ui/a");
  EXPECT_TRUE(open.CheckAssetBundleExists("ui.ab"));
  Pass(21);
  EXPECT_FALSE(open.CheckAssetBundleExists("ui.ab"));
  manager().Clear();
  TextAt("ui/a"), TextAt("ui/b"), TextAt("ui/c");
  Pass(21);
  EXPECT_EQ(open.RefCount("ui.ab"), 1) << "two later uses keep the bundle open";
  manager().ReleaseRes("UI/A");
  EXPECT_FALSE(open.CheckAssetBundleExists("ui.ab"));
  manager().ReleaseRes("UI/Never");
}

TEST_F(Resources, CacheDropsOldResourcesAtTheNextMiss) {
  Put("ui.ab", {{"a", "text", "A"}, {"b", "text", "B"}});
  std::weak_ptr<TextAsset> a = LoadResource<TextAsset>("ui/a");
  Pass(119);
  TextAt("ui/b");
  EXPECT_FALSE(a.expired());
  Pass(2);
  EXPECT_EQ(TextAt("ui/a"), "A") << "a cached resource is returned whatever its age";
  TextAt("ui/missing");
  EXPECT_TRUE(a.expired());
}

TEST_F(Resources, DependenciesAreOpenedUpToSevenLevelsDeep) {
  for (int i = 0; i < 9; ++i)
    Put("d" + std::to_string(i) + ".ab", {{"x", "text", "x"}}, {"d" + std::to_string(i + 1) + ".ab"});
  EXPECT_EQ(TextAt("d0/x"), "x");
  EXPECT_TRUE(manager().AssetBundleCache().CheckAssetBundleExists("d6.ab"));
  EXPECT_FALSE(manager().AssetBundleCache().CheckAssetBundleExists("d7.ab"));
}

TEST_F(Resources, ReplacedBundleIsReadAgain) {
  Put("ui.ab", {{"a", "text", "old"}});
  auto held = LoadResource<TextAsset>("ui/a");
  Put("ui.ab", {{"a", "text", "new"}, {"b", "text", "new"}});
  manager().BundleReplaced("ui.ab");
  EXPECT_EQ(TextAt("ui/a"), "new");
  EXPECT_EQ(held->Text(), "old");

  // The same while the old bundle, open or closed, is being read on another thread.
  for (const std::string now : {"newer", "newest"}) {
    std::string told;
    LoadResourceAsync<TextAsset>("ui/b", {this, [&](std::shared_ptr<TextAsset> text) { told = text->Text(); }});
    std::binary_semaphore read(0);
    RunOnReadThread([&] { read.release(); }, [] {});
    read.acquire();
    Put("ui.ab", {{"b", "text", now}});
    manager().BundleReplaced("ui.ab");
    EXPECT_TRUE(Until([&] { return !told.empty(); }));
    EXPECT_EQ(told, now);
    EXPECT_EQ(TextAt("ui/b"), now);
    manager().Clear();
  }
}

TEST_F(Resources, FontDownloadedLaterIsFound) {
  auto shows = [] {
    auto font = FontFor("th", U'ก');
    return font && font->Has(U'ก');
  };
  EXPECT_FALSE(shows());
  FilePathTools::UseBundleFolder(BuiltContent() + "/assetpack");
  Pass(2);
  EXPECT_TRUE(shows());
}

TEST_F(Resources, AsyncLoadingAnswersEveryCallerOnce) {
  Put("base.ab", {{"x", "text", "x"}});
  Put("ui.ab", {{"a", "text", "A"}, {"b", "template", "<Node/>"}}, {"base.ab"});
  Put("broken.ab", {{"a", "text", "A"}});
  ReplaceFile(folder_ + "/broken.ab", "not a bundle");
  std::map<std::string, std::string> answers;
  auto ask = [&](const std::string& who, std::string_view path) {
    LoadResourceAsync<TextAsset>(path, {this, [&answers, who](std::shared_ptr<TextAsset> text) {
                                          answers[who] += text ? text->Text() : "none";
                                        }});
  };
  ask("first", "ui/a"), ask("second", "UI/A"), ask("other kind", "ui/b"), ask("broken", "broken/a");
  EXPECT_TRUE(answers.empty());
  ask("unknown", "unknown/a");
  EXPECT_EQ(answers["unknown"], "none") << "answered immediately, because the manifest doesn't list the bundle";
  EXPECT_TRUE(Until([&] { return answers.size() == 5; }));
  Pass(1);
  ask("late", "ui/a");
  EXPECT_EQ(answers, (std::map<std::string, std::string>{{"first", "A"},
                                                         {"second", "A"},
                                                         {"other kind", "none"},
                                                         {"broken", "none"},
                                                         {"unknown", "none"},
                                                         {"late", "A"}}));
  EXPECT_TRUE(manager().AssetBundleCache().CheckAssetBundleExists("base.ab"));
}
