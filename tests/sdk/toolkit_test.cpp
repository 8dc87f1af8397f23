#include <gtest/gtest.h>

#include "sdk/ads/ad_config.h"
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
