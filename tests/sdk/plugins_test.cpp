#include <gmock/gmock.h>

#include "analytics/bi_manager.h"
#include "analytics/changeable_config.h"
#include "core/device/sdk_events.h"
#include "core/services/attribution_service.h"
#include "engine/data/preferences.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "sdk/plugins/adjust_plugin.h"
#include "sdk/plugins/firebase_plugin.h"
#include "sdk/plugins/small_plugins.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"

using namespace engine;
using testing::Contains;
using testing::ElementsAre;
using testing::Pair;

namespace {

struct Told : EventSink {
  std::vector<std::string> names;
  void Log(const std::string& name, const Values&) override { names.push_back(name); }
  std::string RemoteValue(const std::string& key) const override { return key == "group" ? "12" : ""; }
};
struct Tracked : Tracker {
  std::vector<Revenue> revenues;
  std::vector<Values> values, owns;
  void Start(const std::string&) override {}
  std::string group;
  void SetPartnerParameter(const std::string& key, const std::string& value) override {
    if (key == "abtests") group = value;
  }
  void Track(const std::string&, const Values& v, const Values& own, const Revenue& revenue) override {
    revenues.push_back(revenue), values.push_back(v), owns.push_back(own);
  }
};
struct PluginsTest : testing::Test {
  Player player;
  Own<Told> told = New<Told>();
  Own<Tracked> tracked = New<Tracked>();
  Own<AdjustPlugin> adjust = New<AdjustPlugin>(tracked);
  FirebasePlugin& firebase = FirebasePlugin::Instance();
  void SetUp() override { firebase.Initialize(told); }
  void TearDown() override {
    firebase.Initialize(nullptr);
    SDK::GetInstance().words.clear();
  }
};

}  // namespace

TEST_F(PluginsTest, AdRevenuesAddUpUntilAThresholdIsReported) {
  for (double dollars : {0.004, 0.0059, 0.0002}) firebase.TrackAdRevenue({dollars});
  EXPECT_THAT(told->names, ElementsAre("ad_impression", "ad_impression", "Total_Ads_Revenue_001_NEW", "ad_impression"));
  told->names.clear();
  firebase.TrackAdRevenue({0.29});
  told->names.clear();
  firebase.TrackAdRevenue({0.40});
  EXPECT_THAT(told->names, ElementsAre("Total_Ads_Revenue_001_NEW", "AdLTV_OneDay_Top20Percent",
                                       "AdLTV_OneDay_Top30Percent", "AdLTV_OneDay_Top40Percent", "ad_impression"));
  firebase.TrackAdRevenue({-1});
  EXPECT_EQ(told->names.back(), "ad_impression");
}

TEST_F(PluginsTest, PurchasesAreTrackedWithTheirRevenue) {
  GetStorage<StorageCommon>().playerId = 7;
  const char* info = R"({"price": 4.99, "currency": "EUR", "transactionId": "t1", "isTest": %s})";
  for (const char* test : {"true", "false"}) {
    char json[200];
    std::snprintf(json, sizeof json, info, test);
    adjust->TrackEvent("purchase", 0, json);
  }
  adjust->TrackEvent("purchase", 0, "[1]");
  adjust->TrackEvent("nobody_knows_this", 0, "{}");
  ASSERT_EQ(tracked->revenues.size(), 2u);
  EXPECT_EQ(tracked->revenues[0].amount, 0);
  EXPECT_EQ(tracked->revenues[1].amount, 4.99);
  EXPECT_THAT(tracked->values[1], Contains(Pair("currency", "EUR")));
  EXPECT_THAT(tracked->owns[1], ElementsAre(Pair("playerId", "7")));

  told->names.clear();
  BIManager::Instance().OnThirdPartyTracking("purchasepack1499");  // neither case nor "_" matters
  BIManager::Instance().OnThirdPartyTracking("AdLTV_OneDay_Top10Percent");
  EXPECT_THAT(told->names, ElementsAre("purchasepack1499"));
  EXPECT_EQ(tracked->revenues.size(), 4u);
}

TEST_F(PluginsTest, GroupsWithSimilarNumbersStayApart) {
  auto& groups = ChangeableConfig::Instance();
  groups.SetGroupId("");
  EXPECT_EQ(groups.GetGroups(), "12");
  EXPECT_FALSE(groups.IsTargetPlayer());
  for (const char* id : {"12", "1", "12"}) groups.SetGroupId(id);
  EXPECT_TRUE(groups.IsTargetPlayer());
  EXPECT_EQ(Preferences::Get().GetText("groupAll"), "12,1");
  EXPECT_EQ(tracked->group, "12");
  EXPECT_EQ(groups.Value("locale_en", "built in"), "built in");
}

TEST_F(PluginsTest, DeepLinksAndInviteCodesAreReported) {
  struct Heard : Object {
    std::vector<std::string> routes;
    int changes = 0;
    void OnLink(const SDKEvents::DeepLinkEvent& link) { routes.push_back(link.route); }
    void OnOrigin(const SDKEvents::AdjustIdUpdatedEvent&) { ++changes; }
  } heard;
  EventManager::Instance().Subscribe(&heard, &Heard::OnLink);
  EventManager::Instance().Subscribe(&heard, &Heard::OnOrigin);
  Platform::Get().launchLink = "brimwell1://10001";
  SDK::GetInstance().Initialize();
  player.Play(2);
  EXPECT_EQ(Attribution::Get().InviteCode(), "10001");
  EXPECT_EQ(heard.changes, 1);
  Platform::Get().LinkOpened("brimwell://?route=coupon&couponId=WELCOME");
  Platform::Get().LinkOpened("brimwell://nothing");
  EXPECT_THAT(heard.routes, ElementsAre("coupon"));
  EXPECT_EQ(Preferences::Get().GetText("DeepLinkRawQueryString"), "route=coupon&couponId=WELCOME");
}

TEST_F(PluginsTest, LinksInPushMessagesAreReported) {
  struct Heard : Object {
    std::vector<std::string> routes;
    void OnLink(const SDKEvents::DeepLinkEvent& link) { routes.push_back(link.route); }
  } heard;
  auto& words = SDK::GetInstance().words;
  words["pushed"] = "brimwell://?route=coupon&couponId=FIRST";  // tapping this one has started the game
  words["push"] = "brimwell://?route=shop";
  SDK::GetInstance().Initialize();
  EventManager::Instance().Subscribe(&heard, &Heard::OnLink);
  player.Play(2);
  EXPECT_THAT(heard.routes, ElementsAre("coupon"));
  EXPECT_EQ(Preferences::Get().GetText("DeepLinkRawQueryString"), "route=coupon&couponId=FIRST");
  player.Play(5);
  EXPECT_THAT(heard.routes, ElementsAre("coupon", "shop"));
  firebase.Sink()->link("brimwell://?route=team");
  firebase.Sink()->message({{"MarketingURL", ""}});
  firebase.Sink()->message({{"Text", "Come back!"}});
  EXPECT_THAT(heard.routes, ElementsAre("coupon", "shop", "team"));
}

TEST_F(PluginsTest, ConsentIsRequestedWhereItIsRequired) {
  SDK::GetInstance().words["consent"] = "required";
  SDK::GetInstance().Initialize();
  player.Play(1);
  EXPECT_TRUE(player.Sees("Test consent"));
  EXPECT_TRUE(player.Tap("I agree"));
  player.Play(1);
  EXPECT_TRUE(UmpManager::Instance().Obtained);
  EXPECT_FALSE(player.Sees("Test consent"));
}
