#include <gtest/gtest.h>

#include "assets/version_manager.h"
#include "config/localization_manager.h"
#include "engine/platform/platform.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "ui/notices/notice.h"

using namespace engine;

namespace {

struct LanguageNotice : testing::Test, Object {
  Player player;
  LocalizationManager& texts = LocalizationManager::Instance();
  int done = 0;
  void Check() {
    texts.CheckLanguage({static_cast<Object*>(this), [this] { ++done; }});
    player.Play(0.5);
  }
  void SetUp() override { texts.SetCurrentLocale("en"); }
  void TearDown() override {
    texts.SetCurrentLocale("en");
    VersionManager::Instance().EndProtect();
  }
};

TEST_F(LanguageNotice, OffersTheLanguageOfTheDeviceOnce) {
  Platform::Get().language = "ja-JP";
  Check();
  EXPECT_EQ(std::exchange(done, 0), 1) << "nothing is asked until the newest version is known";
  VersionManager::Instance().StartProtect();
  Check();
  ASSERT_TRUE(player.Sees("日本語"));
  EXPECT_EQ(done, 0);
  player.Picture("language_notice");
  player.Tap("NoButton");
  player.Play(0.5);
  EXPECT_EQ(done, 1);
  EXPECT_EQ(texts.GetCurrentLocale(), "jp");
  EXPECT_EQ(*StorageManager::Instance().GetStorage<StorageCommon>().locale, "jp");
  texts.SetCurrentLocale("en");
  Check();
  EXPECT_EQ(done, 2) << "the player has already chosen a language";
  EXPECT_FALSE(player.Sees("日本語"));

  auto& versions = VersionManager::Instance();
  GetStorage<StorageCommon>().resVersion = versions.GetResRootVersion();
  versions.EndProtect();
  versions.SetRemoteVersion(nullptr);
  texts.SaveLanguageCheckResult();
  versions.StartProtect();
  Check();
  EXPECT_FALSE(player.Sees("日本語")) << "a check that was made without a network isn't repeated";
}

}  // namespace
