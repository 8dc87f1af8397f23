#include <gtest/gtest.h>

#include "analytics/bi_util.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "core/utils.h"
#include "engine/data/preferences.h"
#include "engine/object/loop.h"
#include "engine/ui/button.h"
#include "engine/ui/touch.h"
#include "net/protocol/bi.pb.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/ads/ads_manager.h"
#include "sdk/ads/reserved/placement_monitor.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "tests/sdk/hears_of_ads.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

struct Clockwork : Component {
  int frames = 0, pauses = 0;
  void OnFrame(float) override { ++frames; }
  void OnPause(bool paused) override { pauses += paused ? 1 : 100; }
};
struct OneAd : AdNetwork {
  bool ready = false;
  Task<bool> Load(AD_Type) override { co_return ready = true; }
  bool IsReady(AD_Type) const override { return ready; }
  double Expected(AD_Type) const override { return 0.0123; }
  Task<AdEnd> Play(AD_Type kind, std::string) override {
    shown(kind);
    clicked(kind);
    clicked(AD_Type::Banner);  // the social network isn't told about banners
    co_return AdEnd::Earned;
  }
};
// The first load of each kind fails. Records with which bids it was asked to load.
struct Auction : AdNetwork {
  std::string told, bids[size_t(AD_Type::Count)];
  int loads[size_t(AD_Type::Count)] = {};
  Task<bool> Load(AD_Type kind) override {
    told += std::to_string(int(kind)) + std::exchange(bids[size_t(kind)], "") + " ";
    co_return ++loads[size_t(kind)] > 1;
  }
  bool IsReady(AD_Type kind) const override { return loads[size_t(kind)] > 1; }
  Task<AdEnd> Play(AD_Type, std::string) override { co_return AdEnd::Left; }
  void SetBid(AD_Type kind, const AdBid& bid) override { bids[size_t(kind)] = bid.offer; }
};
struct Bidder : AdBidder {
  Task<AdBid> Ask(AD_Type) override { co_return AdBid{.offer = "bid"}; }
};
// A subsystem that pays.
struct Payer : Object {
  int coins = 0;
  Task<> Watch(eAdReward place) {
    if (co_await AdLogicManager::Instance().TryShowRewardedVideo(place) == AdEnd::Earned) coins += 50;
    answered = true;
  }
  bool answered = false;
};

class AdsTest : public testing::Test, public AnalyticsService, public CurrencyService {
 protected:
  int32_t level = 8;
  int32_t MainLevel() const override { return level; }
  void OnThirdPartyTracking(std::string_view name) override { milestones += std::string(name) + " "; }
  void SendEvent(const google::protobuf::Message& payload) override {
    auto* ad = dynamic_cast<const wire::BiEventCommon::CommonMonetizationAdEvent*>(&payload);
    if (ad) toldAds += std::to_string(ad->monetization_event_type()) + ad->placement() + " ";
  }
  void Watch(double seconds, eAdReward place = eAdReward::BuyProp) {
    payer->answered = false;
    payer->Watch(place).Detach();
    player.Play(seconds);
  }
  void SetUp() override { player.Play(1); }
  void TearDown() override { SDK::GetInstance().words.clear(); }

  std::string milestones, toldAds;
  Player player;
  Service<AnalyticsService> told{this};
  Service<CurrencyService> purse{this};
  Own<Payer> payer = New<Payer>();
  AdLogicManager& rules = AdLogicManager::Instance();
  StorageAd& record = GetStorage<StorageGlobal>().ad;
};

}  // namespace

TEST_F(AdsTest, PauseTheGameUntilTheyAreClosed) {
  auto clock = Node::Make("clock")->Add<Clockwork>();
  Watch(0.2);
  int frames = clock->frames;
  double now = Time().now, real = Time().realNow;
  EXPECT_TRUE(player.Sees("Test ad"));
  EXPECT_EQ(clock->pauses, 1);
  player.Play(3);
  player.Picture("test_ad");
  EXPECT_EQ(clock->frames, frames);
  EXPECT_EQ(Time().now, now);
  EXPECT_EQ(Time().realNow, real);
  player.Play(3);
  EXPECT_TRUE(player.Tap("Close"));
  player.Play(0.2);
  EXPECT_EQ(payer->coins, 50);
  EXPECT_EQ(clock->pauses, 101);
  EXPECT_GT(clock->frames, frames);
  EXPECT_FALSE(player.Sees("Test ad"));
}

// Otherwise both would wait for each other, because the game stands still until the advertisement has closed.
TEST_F(AdsTest, CanBeClosedWhileTheGameIgnoresTouches) {
  const TouchLock clouds;
  Watch(6);
  EXPECT_TRUE(player.Tap("Close"));
  player.Play(0.2);
  EXPECT_FALSE(player.Sees("Test ad"));
  EXPECT_EQ(payer->coins, 50);
}

TEST_F(AdsTest, ReportTheirClicksAndExpectedRevenue) {
  auto network = New<OneAd>();
  auto social = HearsOfAds::Begin();
  AdsManager::Instance().Initialize(network);
  player.Play(0.2);
  EXPECT_EQ(Preferences::Get().GetText("ADS_REWARDED_VIDEO_REVENUE"), "0.0123");
  Watch(0.2);
  EXPECT_EQ(payer->coins, 50);
  EXPECT_EQ(social->ads, "AdImpression Rewarded AdClick Rewarded ");
}

TEST_F(AdsTest, AskBiddersForTheFirstVideoAndEveryBanner) {
  auto network = New<Auction>();
  auto bidder = New<Bidder>();
  AdsManager::Instance().LoadInterstitials();
  AdsManager::Instance().Initialize(network, nullptr, bidder);
  player.Play(2);
  EXPECT_EQ(network->told, "2bid 1bid 4bid 2 1 4bid ");
}

TEST_F(AdsTest, PayNothingIfClosedEarlyButAlwaysAnswer) {
  Watch(2);
  EXPECT_TRUE(player.Tap("Close"));
  player.Play(0.2);
  EXPECT_TRUE(payer->answered);
  EXPECT_EQ(payer->coins, 0);
  EXPECT_EQ(rules.GetRewardWatchedCount(eAdReward::BuyProp), 1);  // started ones count
  player.Play(61);

  SDK::GetInstance().words["ads"] = "fail";
  EXPECT_TRUE(rules.ShouldShowRV(eAdReward::BuyProp));
  Watch(0);
  EXPECT_TRUE(payer->answered);
  EXPECT_EQ(rules.GetRewardWatchedCount(eAdReward::BuyProp), 1);

  SDK::GetInstance().words["ads"] = "silent";
  player.Play(2);
  Watch(6);
  EXPECT_TRUE(player.Tap("Close"));
  player.Play(5);
  EXPECT_FALSE(payer->answered);
  player.Play(6);
  EXPECT_TRUE(payer->answered);
  EXPECT_EQ(payer->coins, 0);
}

TEST_F(AdsTest, RespectLevelsPausesAndDailyLimits) {
  constexpr auto kRevive = eAdReward::TMatchReviveTimeOut;
  level = 7;
  EXPECT_FALSE(rules.ShouldShowRV(kRevive));
  level = 8;
  EXPECT_TRUE(rules.ShouldShowRV(kRevive));
  level = 1;
  EXPECT_TRUE(rules.ShouldShowRV(kRevive));           // once open, it stays open
  EXPECT_FALSE(rules.ShouldShowRV(eAdReward::Free));  // has no row

  level = 40;
  Guard banner = rules.TryShowBanner(eAdBanner::TMatch);
  EXPECT_TRUE(banner);
  EXPECT_EQ(rules.BannerHeight(), 110);
  Watch(6, kRevive);
  EXPECT_EQ(rules.BannerHeight(), 0);
  EXPECT_TRUE(player.Tap("Close"));
  player.Play(1);
  EXPECT_EQ(rules.BannerHeight(), 110);
  EXPECT_FALSE(rules.ShouldShowRV(kRevive));  // pauses for a minute after a video
  player.Play(61);
  EXPECT_TRUE(rules.ShouldShowRV(kRevive));
  // The last video was watched while the clock ran ahead.
  record.rewardWatchLastTimeStamp.Set(int32_t(kRevive), Utils::TotalSeconds() + 3600);
  EXPECT_TRUE(rules.ShouldShowRV(kRevive));
  record.rewardWatchCount.Set(int32_t(kRevive), rules.GetRewardLimitPerDay(kRevive));
  EXPECT_FALSE(rules.ShouldShowRV(kRevive));
  record.resetStateTime = Utils::TotalSeconds() + 400 * 86400;  // by a clock that ran a year ahead
  EXPECT_TRUE(rules.ShouldShowRV(kRevive));

  static bool bought;
  bought = false;
  AdLogicManager::isRemoveAd = [](MixGamePlayType) { return bought; };
  EXPECT_EQ(rules.BannerHeight(), 110);
  bought = true;
  EventDispatcher::Instance().DispatchEvent(EventName::RestorePurchasesSuccess);
  player.Play(0.1);
  EXPECT_EQ(rules.BannerHeight(), 0);
  EXPECT_FALSE(rules.TryShowInterstitial(eAdInterstitial::LevelFinish));
  AdLogicManager::isRemoveAd = nullptr;
}

TEST_F(AdsTest, InterstitialBlocksTheNextOneForThreeMinutes) {
  level = 30;
  player.Play(3);
  EXPECT_TRUE(rules.TryShowInterstitial(eAdInterstitial::LevelFinish));
  player.Play(0.2);
  EXPECT_TRUE(player.Tap("Close"));
  player.Play(2);
  EXPECT_FALSE(rules.TryShowInterstitial(eAdInterstitial::GameFail));
  player.Play(181);
  EXPECT_TRUE(rules.TryShowInterstitial(eAdInterstitial::GameFail));
  player.Play(0.2);
  EXPECT_TRUE(player.Tap("Close"));
}

TEST_F(AdsTest, ButtonsAreReportedEachTimeTheyAppear) {
  auto plus = Node::Make("Plus", UIRoot::Instance().mRootCanvas->node());
  auto wall = Node::Make("Wall", UIRoot::Instance().mRootCanvas->node());
  for (auto& node : {plus, wall}) node->GetOrAdd<UIRect>(), node->Add<Button>();
  AdRewardedVideoPlacementMonitor::Bind(plus, eAdReward::BuyProp);
  AdOfferWallPlacementMonitor::Bind(wall, "Tasks");
  toldAds.clear();
  for (int32_t times = 0; times < 2; ++times) {
    player.Play(0.5);
    plus->SetActive(times > 0);
    player.Play(0.5);
  }
  plus->Get<UIRect>()->SetAnchoredPosition({9999, 0});
  player.Play(0.5);
  plus->Get<UIRect>()->SetAnchoredPosition({0, 0});
  player.Play(0.5);
  EXPECT_EQ(toldAds, "1BuyProp 17Tasks 1BuyProp 1BuyProp ");
  Destroy(plus), Destroy(wall);
}

TEST_F(AdsTest, MilestonesAreReportedOnceADay) {
  auto& save = GetStorage<StorageCommon>();
  save.adCountResetTime = Utils::GetTomorrowTimestamp();
  save.adRewardWatchedCount = 14;
  for (int i = 0; i < 2; ++i) {
    Watch(6);
    EXPECT_TRUE(player.Tap("Close"));
    player.Play(62);
  }
  EXPECT_EQ(milestones,
            "TM_RV_DIDREWARD_STAGE_3 TM_RV_DIDREWARD_STAGE_5 TM_RV_DIDREWARD_STAGE_10 RV_DIDREWARD_STAGE_1 ");
  EXPECT_EQ(save.adRewardWatchedCount, 16);
}
