#include <gtest/gtest.h>

#include "core/utils.h"
#include "engine/files/files.h"
#include "engine/platform/platform.h"
#include "net/protocol/others.pb.h"
#include "net/protocol/ua_platform_api.pb.h"
#include "sdk/ads/ads_manager.h"
#include "sdk/promotion/promotion_manager.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/net/game_server.h"
#include "tests/net/net_fixture.h"
#include "tests/play/player.h"
#include "tests/scripted_platform.h"
#include "tests/sdk/hears_of_ads.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr const char* kFilm = "https://films.example/garden";
std::vector<ServerAnswer> Films(double rate, const std::string& film = kFilm) {
  return {Answers<wire::CGetAdvertisementSplitter, wire::SGetAdvertisementSplitter>([rate](auto&, auto& answer) {
            answer.set_rate(rate);
            answer.set_ecpm_floor(1);
            return 0;
          }),
          Answers<wire::CGetAdvertisement, wire::SGetAdvertisement>([film](auto&, auto& answer) {
            answer.add_advertisement()->set_ad_id("without a film");
            answer.add_advertisement()->set_ad_url(film);
            return 0;
          })};
}
// Stores the film as if it had been downloaded in an earlier run.
void KeepFilm() {
  const std::string folder = Platform::Get().dataFolder + "/ua/videos/";
  MakeFolder(folder);
  ReplaceFile(folder + Utils::GetMD5Hash(kFilm) + ".mp4", "film");
}

}  // namespace

TEST(OwnAds, AppearAsOftenAsTheServerSays) {
  for (double rate : {0., 1.}) {
    Player player({.save = &KeepFilm, .answers = Films(rate)});
    player.Play(8);
    ASSERT_TRUE(AdsManager::Instance().IsReady(AD_Type::RewardVideo));
    auto social = HearsOfAds::Begin();
    struct Watcher : Object {
      AdEnd end = AdEnd::NotShown;
      Task<> Watch() { end = co_await AdsManager::Instance().Play(AD_Type::RewardVideo, "test"); }
    };
    auto watcher = New<Watcher>();
    watcher->Watch().Detach();
    player.Play(31);
    EXPECT_EQ(player.Sees("Own ad"), rate == 1);
    EXPECT_TRUE(player.Tap(rate == 1 ? "More" : "Close"));
    player.Play(0.2);
    EXPECT_EQ(watcher->end, AdEnd::Earned);
    EXPECT_EQ(social->ads, rate == 1 ? "AdImpression Rewarded AdClick Rewarded " : "AdImpression Rewarded ");
  }
}

TEST(OwnAds, AreDownloadedOnlyIfTheDeviceHasRoom) {
  if (!GameServer::HasNode()) GTEST_SKIP();
  GameServer server("--files /tmp");
  // Its name doesn't tell the server that it is a video. Storage services often don't know that either.
  const std::string name = "film" + std::to_string(getpid()), address = server.Address() + "/files/" + name;
  ReplaceFile("/tmp/" + name, "film");
  Player player({.answers = Films(1, address)});
  auto& device = static_cast<ScriptedPlatform&>(Platform::Get());
  const std::string here = device.dataFolder + "/ua/videos/" + Utils::GetMD5Hash(address) + ".mp4";
  device.freeBytes = 10'000'000;
  player.Play(60);
  EXPECT_FALSE(FileExists(here));
  device.freeBytes = 100'000'000;
  player.Play(35);  // until the next try
  EXPECT_TRUE(RunUntil([&] { return FileExists(here); }));
  for (auto& file : {here, "/tmp/" + name}) DeleteFile(file);
}

TEST(Promotion, PausesBetweenShowingsAndStopsAfterTheLast) {
  if (!GameServer::HasNode()) GTEST_SKIP();
  GameServer server;
  Player player({.save = [] { GetStorage<StorageTMatch>().mainLevel = 10; },
                 .answers = {Answers<wire::CGetConfig, wire::SGetConfig>([&](auto& ask, auto& answer) {
                   if (ask.route() == "crossPromo")
                     answer.mutable_config()->set_json(R"({"version": {"google": 1}, "cooldownMinutes": 1,
                       "maxPopTimes": 2, "apps": [{"appName": "Garden", "platforms": [3], "minLevel": 10, "maxLevel": 10,
                       "url": "https://games.example/garden", "iconURL": ")" +
                                                       server.Address() + R"(/promotion/garden.png"}]})");
                   return 0;
                 })}});
  auto& promotions = PromotionManager::Instance();
  promotions.RequestPromotionConfig();
  EXPECT_FALSE(promotions.TryPopPromotion({})) << "the picture isn't downloaded yet";
  ASSERT_TRUE(RunUntil([&] { return bool(promotions.PictureOf("Garden")); }));
  GetStorage<StorageGlobal>().promotion.lastPromotionPopTime =
      uint64_t(Platform::Get().NowMs() + 86'400'000);  // by a clock that ran ahead
  for (int32_t times = 1; times <= 2; ++times) {
    EXPECT_TRUE(promotions.TryPopPromotion({}));
    player.Play(1);
    player.Picture("promotion");
    EXPECT_TRUE(player.Tap("CloseButton"));
    player.Play(1);
    EXPECT_FALSE(promotions.TryPopPromotion({})) << "the promotion must pause after it was shown";
    player.Play(60);
  }
  EXPECT_FALSE(promotions.TryPopPromotion({})) << "the promotion was shown as often as allowed";
}
