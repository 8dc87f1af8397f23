#include <gtest/gtest.h>

#include "sdk/ads/ad_config.h"
#include "sdk/plugins/native_messages.h"
#include "sdk/plugins/service_group.h"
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

TEST(AdDispatcher, TakesTheDearestThenTheHeaviest) {
  std::vector<AdsUnitDefine> units{{"a", "", 0.2f, 9}, {"b", "", 0.5f, 1}, {"c", "", 0.5f, 4}};
  AdsUnitDefine picked;
  std::string order;
  while (AdDispatcher::PickAdsUnitDefine(units, picked, true)) order += picked.param;
  EXPECT_EQ(order, "cba");
}

TEST(AdConfig, KeepsOnlyNetworksThatCount) {
  Player player;
  auto& config = AdConfig::Instance();
  using enum AdConfig::Kind;
  config.Update(Interstitial, {{"AppLovin", 0}, {"IronSource", 3}});
  EXPECT_EQ(config.Of(Interstitial).size(), 1u);
  config.Update(Interstitial, {{"IronSource", 0}});
  EXPECT_EQ(config.Weight(Interstitial, "IronSource"), 3);
  EXPECT_EQ(config.Weight(Interstitial, "AppLovin"), 0);
}

TEST(NativeMessages, CarryRecordsAsFlatText) {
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
