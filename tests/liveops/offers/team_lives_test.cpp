#include "liveops/offers/team_lives/team_lives.h"

#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/team.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "liveops/framework/activity_model.h"
#include "net/protocol/team_api.pb.h"
#include "sdk/sdk.h"
#include "social/team/team_manager.h"
#include "storage/common.h"
#include "storage/event_offers.h"
#include "storage/event_record.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "tests/economy/game_of_purchases.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/pops.h"
#include "tests/social/at_home.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int64_t kSelf = 9, kFriend = 2;

// A server whose team has the gifts that members post.
struct GiftServer {
  bool reachable = true;
  int64_t team = 5;
  std::vector<wire::TeamChatGiftInfo> gifts;
  void Post(int64_t from, const std::string& run, const std::string& extra) {
    wire::TeamChatGiftInfo gift;
    gift.set_gift_id(int64_t(gifts.size()) + 1);
    gift.set_player_id(from);
    gift.set_player_name(from == kSelf ? "Me" : "Ben");
    gift.set_total_count(10);
    gift.set_activity_id(run);
    gift.set_activity_type("OPS_EVENT_TYPE_GUILD_LIFE_GIFT_PACK");
    gift.set_extra(extra);
    gift.set_chat_type(9);
    gifts.push_back(gift);
  }
  std::vector<ServerAnswer> Answers(PaymentServer& payments) {
    auto answers = payments.Answers();
    for (auto& own : std::vector<ServerAnswer>{
             ::Answers<wire::CTeamPing, wire::STeamPing>([](auto&, auto&) { return 0; }),
             ::Answers<wire::CGetMyTeamInfo, wire::SGetMyTeamInfo>(
                 [this](auto&, auto& answer) { return answer.set_team_id(team), 0; }),
             ::Answers<wire::CJoinTeam, wire::SJoinTeam>([this](auto& ask, auto& answer) {
               answer.mutable_team_info()->set_team_id(team = ask.team_id());
               return 0;
             }),
             ::Answers<wire::CSendTeamChatGift, wire::SSendTeamChatGift>([this](auto& ask, auto&) {
               if (!reachable) return 1;
               Post(kSelf, ask.activity_id(), ask.extra());
               return 0;
             }),
             ::Answers<wire::CGetTeamChatGiftList, wire::SGetTeamChatGiftList>([this](auto&, auto& answer) {
               for (auto& gift : gifts) *answer.add_gift_list() = gift;
               return 0;
             }),
             ::Answers<wire::CClaimTeamChatGift, wire::SClaimTeamChatGift>([this](auto& ask, auto& answer) {
               auto& gift = gifts.at(size_t(ask.gift_id()) - 1);
               gift.add_claimed_players(kSelf);
               *answer.mutable_info() = gift;
               return 0;
             })})
      answers.push_back(own);
    return answers;
  }
};

Scenario AtHome(GiftServer& server, PaymentServer& payments) {
  return {.save =
              [] {
                GetStorage<StorageTMatch>().mainLevel = 34;
                GetStorage<StorageCommon>().playerId = kSelf;
                GetStorage<StorageTeam>().teamId = 5;
              },
          .answers = server.Answers(payments)};
}
struct TeamLives : testing::Test {
  PaymentServer payments;
  GiftServer server;
  Player player{AtHome(server, payments)};
  GuildLifeController& lives = *GuildLifeController::Instance();
  void SetUp() override {
    SDK::GetInstance().words["store"] = "sell";
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
    ActivityModel::Instance().Take({FromCalendar("guild_life")});
    GoHomeAndConnect(player);
    player.Play(1);
  }
  void TearDown() override { SDK::GetInstance().words.clear(); }
  void Buy(int32_t shopId) {
    IAPController::Instance()->ClaimReward(*GameConfigManager::Instance()->GetShopCfgById(shopId));
    player.Play(0.5);
  }
  static bool Pops() { return ::Pops("GuildLife"); }
};

}  // namespace

TEST_F(TeamLives, AreBoughtByTouchAndSentToTheTeam) {
  EntryHost lobby{"ButtonGuildLifeGiftPack"};
  player.Play(1.1);
  EXPECT_EQ(lives.Cheapest()->ShopId, 1901);
  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("ButtonGuildLifeGiftPack");
  player.Play(1);
  player.Picture("team_lives");
  player.Tap("TipsButton");
  player.Play(0.5);
  player.Picture("team_lives_tip");
  EXPECT_TRUE(player.Sees("Each teammate who collects it in time gets 15m of unlimited lives."));
  player.Tap("Bubble");
  EXPECT_FALSE(player.Sees("Bubble"));
  player.Play(0.2);
  player.Tap("BuyButton");  // the second tap on the bubble
  EXPECT_FALSE(IAPController::Instance()->IsPaying());
  player.Play(0.5);
  player.Tap("BuyButton");
  ASSERT_TRUE(player.Waits([&] { return lives.IsBought(1901); }));
  EXPECT_GT(Currency::Get().Amount(201), coins);
  ASSERT_TRUE(player.Waits([&] { return server.gifts.size() == 1; }));
  EXPECT_EQ(server.gifts[0].extra(), "1901");
  player.Play(0.4);
  player.Picture("team_lives_bought");
  EXPECT_TRUE(player.Sees("Sold out"));
  EXPECT_EQ(lives.Cheapest()->ShopId, 1902);
  Buy(1902);
  player.Play(1.1);
  EXPECT_FALSE(lives.Shown());
  EXPECT_FALSE(player.Sees("ButtonGuildLifeGiftPack")) << "nothing is left to buy";
}

TEST_F(TeamLives, AreSentLaterWhenTheServerCannotBeReached) {
  server.reachable = false;
  Buy(1901);
  EXPECT_TRUE(server.gifts.empty());
  server.reachable = true;
  EventDispatcher::Instance().DispatchEvent(TeamNetworkConnectedEvent());
  ASSERT_TRUE(player.Waits([&] { return server.gifts.size() == 1; }));
  TheTeam().JoinTeam(6).Detach();
  player.Play(1);
  EXPECT_EQ(TheTeam().TeamId(), 6);
  EXPECT_EQ(server.gifts.size(), 1u) << "the gift is sent to only one team";
}

TEST(TeamLivesOfBefore, AreSentOnceTheirEventIsListed) {
  PaymentServer payments;
  GiftServer server;
  Player player(AtHome(server, payments));
  GoHomeAndConnect(player);
  player.Play(1);
  const ListedEvent event = FromCalendar("guild_life");
  GuildLifeGiftPackRecords().GetOrAdd(EventKey(event.id))->purchaseRecord.Set(1901, true);
  ActivityModel::Instance().Take({event});
  EXPECT_TRUE(player.Waits([&] { return server.gifts.size() == 1; }));
}

TEST_F(TeamLives, AreCollectedAndOfferedInTheTeamChat) {
  server.Post(kFriend, lives.Run().id, "1901");
  server.Post(kFriend, "an earlier run", "1901");
  server.Post(kFriend, lives.Run().id, "nonsense");
  UIViewSystem::Instance()->Open("TeamMainPopup");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Collect"); }));
  player.Play(0.5);
  player.Picture("team_lives_chat");
  player.Tap("Collect");
  ASSERT_TRUE(player.Waits([&] { return server.gifts[0].claimed_players_size() == 1; }));
  player.Play(1);
  player.Picture("team_lives_taken");
  EXPECT_EQ(GetStorage<StorageTeam>().lifeGiftClaimCount, 1);
  player.Tap("Collect");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Send your team some, too!"); }));
  player.Play(1);
  player.Picture("team_lives_offer");
  player.Tap("BuyButton");
  ASSERT_TRUE(player.Waits([&] { return lives.IsBought(1901); }));
  player.Play(0.3);
  player.Picture("team_lives_offer_bought");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("$9.99"); })) << "the next pack is offered";
  player.Play(1);
  player.Tap("BuyButton");
  EXPECT_TRUE(player.Waits([&] { return lives.IsBought(1902); }));
}

TEST_F(TeamLives, PopUpOnceADay) {
  GetStorage<StorageTMatch>().mainLevel = 28;
  EXPECT_FALSE(Pops());
  GetStorage<StorageTMatch>().mainLevel = 29;
  GetStorage<StorageTeam>().teamId = 0;
  EXPECT_TRUE(Pops());
  player.Play(1);
  EXPECT_TRUE(player.Sees("Lives for you! Join a team before the offer ends, and it gets some, too."));
  player.Picture("team_lives_alone");
  EXPECT_FALSE(Pops());
  lives.OnNewDay();
  EXPECT_TRUE(lives.PopsUp());
}
