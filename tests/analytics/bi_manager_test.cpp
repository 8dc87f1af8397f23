#include "analytics/bi_manager.h"

#include <gmock/gmock.h>

#include "analytics/bi_util.h"
#include "core/services/attribution_service.h"
#include "engine/platform/platform.h"
#include "net/protocol/bi.pb.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "net/protocol/error_code.pb.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"

using namespace engine;
using Bi = brimwell_bi::BiEventBrimwell;

namespace {

// Stands in for the server that collects the statistics.
struct Statistics : testing::Test {
  int down = 0, tries = 0;
  std::vector<size_t> batches;
  std::vector<wire::BiEvent> events;
  ServerAnswer answer = Answers<wire::CSendEvents, wire::SSendEvents>([this](const wire::CSendEvents& ask, auto&) {
    ++tries;
    if (down > 0) return --down, int(wire::NETWORK_ERROR);
    batches.push_back(size_t(ask.bi_events_size()));
    events.insert(events.end(), ask.bi_events().begin(), ask.bi_events().end());
    return 0;
  });
  Player player{{.answers = {answer}}};
  BIManager& manager = BIManager::Instance();
  void SetUp() override {
    player.Play(40);  // until the start's own events have been sent
    batches.clear(), events.clear(), tries = 0;
  }
  std::vector<Bi> Games() {
    std::vector<Bi> games;
    for (auto& event : events)
      if (event.payload_type() == "BiEventBrimwell") games.emplace_back().ParseFromString(event.payload());
    return games;
  }
};

}  // namespace

TEST_F(Statistics, EventsArriveWithThePlayersData) {
  BiUtil::SendGameEvent(BiUtil::GameEventDownloadStart, "file", 12);
  BiUtil::SendItemChangeEvent(BiUtil::Item::Coin, -900, 100, {.reason = BiUtil::ItemChangeReason::Iap, .data1 = "x"});
  BiUtil::SendIAPEvent({.productId = "coins"});
  BiUtil::SendDecoEvent_PurcharseItem(-5);
  for (int i = 0; i < 2; ++i) BiUtil::SendGameEvent(BiUtil::GameEventFteLaunchApp);  // counts only once for each player
  player.Play(20);
  auto games = Games();
  ASSERT_EQ(games.size(), 5u);
  EXPECT_EQ(games[0].game_event().data2(), "12");
  EXPECT_EQ(games[0].common().max_area_id(), 101u);
  EXPECT_EQ(games[0].common().adcommonid(), "100");
  EXPECT_EQ(games[1].item_change().amount(), -900);
  EXPECT_EQ(games[2].monetization_i_a_p_event().product_id(), "coins");
  EXPECT_TRUE(games[3].has_decoration());
  EXPECT_EQ(games[4].game_event().game_event_type(), Bi::GAME_EVENT_FTE_LAUNCH_APP);
  EXPECT_EQ(events[1].common().sequence(), events[0].common().sequence() + 1);
  EXPECT_EQ(events[0].common().environment(), "prod");
}

TEST_F(Statistics, AreSentInBatchesAndRetried) {
  for (int i = 0; i < 300; ++i) BiUtil::SendGameEvent(BiUtil::GameEventLoadingStart, i);
  down = 1;
  player.Play(60);
  EXPECT_THAT(batches, testing::UnorderedElementsAre(128, 128, 44));
  EXPECT_EQ(tries, 4);
  down = 6;
  BiUtil::SendGameEvent(BiUtil::GameEventLoadingStart);
  player.Play(120);
  EXPECT_EQ(tries, 10);
  EXPECT_EQ(batches.size(), 3u);  // the last one was given up
}

TEST_F(Statistics, RepeatedFaultsAreLimited) {
  for (int i = 0; i < 20; ++i) Analytics::Get().SendException("type", "message", i ? "CLogin" : "CSendEvents");
  EXPECT_EQ(manager.Waiting(), 11u);
}

TEST_F(Statistics, RevenueOfTheFirstDaysIsReportedToTrackers) {
  struct Heard : AttributionService {
    std::vector<std::string> events;
    void TrackEvent(std::string_view name, int64_t, std::string_view json) override {
      events.push_back(std::string(name) + std::string(json));
    }
    Service<AttributionService> service{this};
  } heard;
  auto& save = GetStorage<StorageCommon>();
  save.installedAt = 1'000;
  save.updatedAt = 1'000 + 2 * 86'400'000;
  struct {
    uint64_t spent, revenue, threshold;
    uint32_t days;
    const char* value;  // null: nothing is sent
  } cases[] = {{499, 499, 500, 7, nullptr},
               {998, 499, 600, 7, "9.98"},  // this purchase reached the goal, so all of them count
               {1497, 499, 600, 7, "4.99"},
               {1497, 499, 600, 2, nullptr}};
  for (auto& c : cases) {
    heard.events.clear();
    save.revenueUSDCents = c.spent;
    manager.TrackIAPLTV("IAPLTV_7DAY_1", c.revenue, c.threshold, c.days);
    ASSERT_EQ(heard.events.size(), c.value ? 1u : 0u);
    if (c.value)
      EXPECT_EQ(heard.events[0], std::string("IAPLTV_7DAY_1{\"value\":") + c.value + ",\"currency\":\"USD\"}");
  }
}
