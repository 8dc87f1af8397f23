#include "assets/asset_check.h"
#ifdef GAME_DEVTOOLS
#include "download_fixture.h"
#include "engine/data/text.h"
#include "engine/files/bundle.h"

using namespace engine;

namespace {

class AssetChecks : public Downloads {
 protected:
  std::string MakeBundle(const std::string& name, const std::string& asset, const char* kind = "template") {
    std::string bytes;
    WriteBundle(folder_ + "/bundle", name + ".ab", {{"screen", kind, asset}});
    ReadFile(folder_ + "/bundle", bytes);
    return bytes;
  }
  static std::string Run() {
    auto check = AssetCheck::CheckStart();
    EXPECT_TRUE(RunUntil([&] { return check && check->Done(); }));
    return check ? check->Lines() : "";
  }
};

TEST_F(AssetChecks, ReportMissingAndDamagedBundles) {
  Bundles packaged{{"ui/a", MakeBundle("ui/a", "<Screen/>")}}, newest = packaged;
  Install(Describe("v1", packaged), packaged);
  Publish(Describe("v2", newest), newest);
  Write("device/DownLoad/android/old.ab", "old");
  std::string lines = Run();
  EXPECT_TRUE(lines.ends_with("success!!!</color>\n")) << lines;
  EXPECT_FALSE(FileExists(Here("old.ab")));

  newest["ui/b"] = "no bundle";
  newest["ui/c"] = MakeBundle("ui/c", "<Screen add=\"NoSuchClass\"/>");
  newest["ui/d"] = MakeBundle("ui/d", "no picture", "texture");
  auto manifest = Describe("v2", newest);
  Publish(manifest, newest);
  DeleteFile(folder_ + "/server/android/v2/ui/a.ab");
  lines = Run();
  for (const char* part : {"can not download : ", "can not load bundle file : ui/b.ab",
                           "missing component in bundle ：ui/c", "null in bundle load : ui/d.ab", "fail!!!"})
    EXPECT_NE(lines.find(part), lines.npos) << part << lines;
}

TEST_F(AssetChecks, OpenAfterTenTapsOnEachSideTwice) {
  auto entry = Node::Make("Entry")->Add<EnterAssetCheck>();
  auto tap = [&](int left, int right) {
    while (left--) entry->LeftOnClick();
    while (right--) entry->RightOnClick();
    for (auto& root : Node::Roots())
      if (root->Name() == "AssetCheck") return true;
    return false;
  };
  EXPECT_FALSE(tap(10, 10));
  EXPECT_FALSE(tap(10, 9));
  EXPECT_TRUE(tap(0, 1));
}

}  // namespace
#endif
