#include "assets/version_info.h"

#include <gtest/gtest.h>

namespace {

using Manifest = ::Asset::VersionInfo;

AssetBundleInfo Entry(const std::string& name, const std::string& hash) {
  AssetBundleInfo entry;
  entry.AssetBundleName = name;
  entry.HashString = hash;
  return entry;
}
std::shared_ptr<VersionItemInfo> Group(std::initializer_list<AssetBundleInfo> entries) {
  auto group = std::make_shared<VersionItemInfo>();
  for (auto& entry : entries) group->Add(entry.AssetBundleName, entry);
  return group;
}

}  // namespace

TEST(VersionInfo, IsWrittenAsItWasRead) {
  const std::string json =
      R"({"Version":"v1_2_0","ResGroups":{"ui":{"AssetBundles":{"ui/shop.ab":{"AssetBundleName":"ui/shop.ab",)"
      R"("DependenciesBundleNames":["ui/common.ab"],"HashString":"ab","Md5":"cd","Crc":4294967295,"State":1,)"
      R"("FromOutside":true,"AssetBundleNameOutside":"lib","AssetBundleGroupOutside":null,)"
      R"("AssetBundlePathOutside":null}},"Version":"3","UpdateWholeGroup":true}},"UniqueID":null,)"
      R"("EngineVersion":"2021.1.0","ResPublicLibraryCommits":[{"CustomName":"lib","Res_Server_URL_Release":"https://r",)"
      R"("Res_Server_URL_Beta":"https://b","Commit":"77"}]})";
  auto manifest = Manifest::Parse(json);
  ASSERT_TRUE(manifest);
  EXPECT_EQ(manifest->ToJson(), json);
  EXPECT_EQ(manifest->ResPublicLibraryCommits[0].GetResServerURL(false), "https://b/android/77/v10000_0_1");
  EXPECT_EQ(manifest->ResPublicLibraryCommits[0].GetVersionFileUrl(true), "https://r/android/77/Version.10000.txt");
}

TEST(VersionInfo, AcceptsIncompleteJsonAndRefusesInvalidJson) {
  auto sparse = Manifest::Parse(R"({"More":[1,{"a":2}],"Version":"v1"})");
  ASSERT_TRUE(sparse);
  EXPECT_EQ(sparse->Version, "v1");
  EXPECT_EQ(sparse->ResGroups.size(), 0u);
  for (const char* text : {"", "[]", "null", "{", R"({"ResGroups":{"a":{"AssetBundles":{"x":)", "<html>"})
    EXPECT_FALSE(Manifest::Parse(text)) << text;
}

TEST(VersionInfo, RefreshKeepsEntriesThatAreNotReplaced) {
  Manifest manifest;
  manifest.Add("g", Group({Entry("a", "1"), Entry("b", "1")}));
  manifest.GetVersionItemInfo("g")->UpdateWholeGroup = true;
  manifest.Refresh("g", *Group({Entry("b", "2"), Entry("c", "2")}));
  EXPECT_EQ(manifest.GetAssetBundlesByKey("g"), (std::vector<std::string>{"a", "b", "c"}));
  EXPECT_EQ(manifest.GetAssetBundleHash("g", "b"), "2");
  EXPECT_TRUE(manifest.GetVersionItemInfo("g")->UpdateWholeGroup);
  // A group refreshed from itself stays whole.
  manifest.Refresh("g", *manifest.GetVersionItemInfo("g"));
  manifest.GetVersionItemInfo("g")->Refresh(manifest.GetVersionItemInfo("g")->AssetBundles);
  EXPECT_EQ(manifest.GetAssetBundlesByKey("g").size(), 3u);
}

TEST(VersionInfo, ChangingACopyLeavesTheOriginalUnchanged) {
  Manifest manifest;
  manifest.Add("g", Group({Entry("a", "1")}));
  auto copy = manifest.Clone();
  copy->GetVersionItemInfo("g")->Refresh("a", Entry("a", "2"));
  EXPECT_EQ(manifest.GetAssetBundleHash("g", "a"), "1");
}

TEST(VersionInfo, ReturnsEmptyValuesForUnknownBundles) {
  Manifest manifest;
  manifest.Add("one", Group({Entry("a", "1")}));
  manifest.Add("two", Group({Entry("a", "2")}));
  EXPECT_EQ(manifest.Find("a")->HashString, "1") << "found in the first group that has the bundle";
  EXPECT_EQ(manifest.GetAssetBundleByKeyAndName("one", "x"), "");
  EXPECT_EQ(manifest.GetAssetBundleMd5("none", "a"), "");
  EXPECT_FALSE(manifest.GetAssetBundleFromOutside("x"));
  EXPECT_EQ(manifest.GetVersionItemInfo("none"), nullptr);
}
