#include "analytics/player_properties.h"

#include <gtest/gtest.h>

#include "net/protocol/others.pb.h"
#include "net/protocol/personas_api.pb.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"

using enum PlayerPurchaseType;

TEST(PlayerProperties, FollowPurchasesAndTheAdCampaign) {
  int told = 0, asked = 0;
  Player player(
      {.save = [] { GetStorage<StorageCommon>().marketing.campaign = "Summer Sale DE"; },
       .answers = {Answers<wire::CUpdatePersonas, wire::SUpdatePersonas>([&](auto&, auto&) { return ++told, 0; }),
                   Answers<wire::CGetConfig, wire::SGetConfig>([&](auto& ask, auto& answer) {
                     asked += ask.route() == "campaigns_group";
                     answer.mutable_config()->set_json(R"({"summer": 0, "summersale": 3, "sale": 2})");
                     return 0;
                   })}});
  auto& properties = PlayerPropertiesManager::Instance();
  auto& save = GetStorage<StorageCommon>();
  properties.Init();
  EXPECT_EQ(properties.PurchaseType(), UNKNOWN);
  player.Play(121);
  EXPECT_EQ(told, 1);
  EXPECT_EQ(properties.PurchaseType(), LOW_POSSIBILITY_TO_PAY);
  EXPECT_EQ(save.adsPredictUserGroup, 3) << "the group of the player's campaign must be saved";
  save.revenueUSDCents = 499;
  const int before = asked;
  player.Play(240);
  EXPECT_EQ(properties.PurchaseType(), PAID);
  EXPECT_EQ(asked, before) << "a paying player needs no prediction";
}
