#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "engine/files/files.h"
#include "engine/platform/platform.h"
#include "sdk/ads/ad_config.h"
#include "sdk/reserved/native_messages.h"
#include "sdk/reserved/service_group.h"
#include "sdk/sdk.h"
#include "tests/play/player.h"

using namespace engine;

TEST(ServiceGroup, AsksUntilOneAnswers) {
  struct Source : Object {
    explicit Source(std::string id) : id(std::move(id)) {}
    std::string id;
    int asked = 0;
  };
  Own<Source> empty = New<Source>(""), a = New<Source>("A"), b = New<Source>("B");
  ServiceGroup<Source> group;
  auto ask = [&] { return group.First([](Source& source) { return ++source.asked, source.id; }); };
  EXPECT_EQ(ask(), "");
  for (auto& source : {Ref<Source>(empty), Ref<Source>(a), Ref<Source>(b), Ref<Source>(a)}) group.Add(source);
  EXPECT_EQ(ask(), "A");
  EXPECT_EQ(b->asked, 0);
  int told = 0;
  a = nullptr;
  group.Each([&](Source&) { ++told; });
  EXPECT_EQ(told, 2);
}

TEST(AdDispatcher, PicksTheHighestPriceThenTheHighestWeight) {
  std::vector<AdsUnitDefine> units{{"a", "", 0.2f, 9}, {"b", "", 0.5f, 1}, {"c", "", 0.5f, 4}};
  AdsUnitDefine picked;
  std::string order;
  while (AdDispatcher::PickAdsUnitDefine(units, picked, true)) order += picked.param;
  EXPECT_EQ(order, "cba");
}

TEST(AdConfig, IgnoresNetworksWithoutWeight) {
  Player player;
  auto& config = AdConfig::Instance();
  using enum AdConfig::Kind;
  config.Update(Interstitial, {{"AppLovin", 0}, {"IronSource", 3}});
  EXPECT_EQ(config.Of(Interstitial).size(), 1u);
  config.Update(Interstitial, {{"IronSource", 0}});
  EXPECT_EQ(config.Weight(Interstitial, "IronSource"), 3);
  EXPECT_EQ(config.Weight(Interstitial, "AppLovin"), 0);
}

TEST(NativeMessages, EncodeAndDecodeRecordsAsText) {
  using PluginStructs::ProductInfo, PluginStructs::UserInfo;
  const std::vector<std::string> fields{"p1", "1", "99", "", "Coins", "p2", "2", "5", "", "", "rest"};
  const std::string text = Util::EncodeStructString(fields);
  EXPECT_EQ(Util::DecodeStructString(text), fields);
  EXPECT_EQ(Util::DecodeUnityMessage(text + "\2").size(), 2u);
  EXPECT_TRUE(Util::DecodeStructString("").empty());

  auto products = ProductInfo::DecodeMany(fields);
  ASSERT_EQ(products.size(), 2u);
  EXPECT_EQ(products[0].price, 99);
  EXPECT_EQ(products[0].title, "Coins");
  EXPECT_EQ(products[1].Encode(), std::vector<std::string>(fields.begin() + 5, fields.begin() + 10));
  EXPECT_FALSE(ProductInfo::Decode(std::span(fields).first(4)));
  EXPECT_FALSE(ProductInfo::Decode(std::span(fields).subspan(1)));  // "99" is a kind, "" is no price

  const std::vector<std::string> tim{"7", "Tim", "token", "tim@toybox.example", "2", "1,x,4"};
  auto user = UserInfo::Decode(tim);
  ASSERT_TRUE(user);
  EXPECT_EQ(user->userPermissions, (std::vector<int32_t>{1, 4}));
  EXPECT_EQ(UserInfo::Decode(std::span(tim).first(2))->userName, "Tim");
  EXPECT_FALSE(UserInfo::Decode({}));

  struct {
    float part;
    int32_t one, other, whole;
  } cases[] = {{0.5f, 0, 10, 5}, {0.01f, 0, 10, 1}, {1.7f, 0, 10, 10}, {0.5f, 10, 0, 5}, {-0.5f, 0, 10, -5}};
  for (auto& c : cases) EXPECT_EQ(Util::Float01MapToInteger(c.part, c.one, c.other), c.whole) << c.part;
}

// Replaces the system's program for notifications by one that writes them to a file.
TEST(TestNotices, ShowRemindersWhileTheGameIsAway) {
  Player player;
  const std::string folder = std::filesystem::temp_directory_path() / ("notices" + std::to_string(getpid()));
  MakeFolder(folder);
  ReplaceFile(folder + "/notify-send", "#!/bin/sh\nprintf '%s|' \"$@\" >\"$0.shown\"\n");
  std::filesystem::permissions(folder + "/notify-send", std::filesystem::perms::owner_all);
  const std::string path = std::getenv("PATH");
  setenv("PATH", (folder + ":" + path).c_str(), 1);
  SDK::GetInstance().words["notices"] = "5";
  Platform::Get().ShowLater({.id = 1, .title = "$(id)", .text = "Your lives are back", .atMs = 1ll << 60});
  player.Play(4);
  EXPECT_EQ(Platform::Get().PendingNotices().size(), 1u);
  player.Play(2);
  EXPECT_TRUE(Platform::Get().PendingNotices().empty());
  std::string shown;
  for (int i = 0; i < 3000 && shown.empty(); ++i) {
    ReadFile(folder + "/notify-send.shown", shown);
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  EXPECT_EQ(shown, "--|$(id)|Your lives are back|");
  setenv("PATH", path.c_str(), 1);
  SDK::GetInstance().words.clear();
  std::filesystem::remove_all(folder);
}
