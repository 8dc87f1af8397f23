#include <gtest/gtest.h>

#include <filesystem>

#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/mini_games_service.h"
#include "economy/currency_model.h"
#include "economy/energy_model.h"
#include "economy/lives_bank_model.h"
#include "economy/mini_game_coins.h"
#include "net/protocol/team_api.pb.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/kill.h"
#include "tests/play/both_games.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

bool Opens(std::string_view name) {
  for (auto& view : UIViewSystem::Instance()->OpenViews())
    if (view->Kind().name == name) return true;
  return false;
}

TEST(Lives, CanBeRefilledForCoinsWhenNoneAreLeft) {
  Player player;
  auto& lives = *EnergyModel::Instance();
  lives.SetEnergy(0);
  CurrencyModel::Instance()->SetRes(ResourceId::Coin, 5000);
  UIViewSystem::Instance()->Open("UiOutLivesController");
  for (int tap = 0; tap < 5; ++tap) {
    player.Play(0.25);
    player.Tap("RefillButton");
  }
  EXPECT_EQ(lives.EnergyNumber(), 0) << "rapid taps buy nothing before the price can be read";
  EXPECT_TRUE(player.Sees("Out of lives"));
  lives.SetEnergy(1);  // a life has come back
  player.Play(0.1);
  EXPECT_FALSE(player.Sees("Out of lives"));
  lives.SetEnergy(0);
  CurrencyModel::Instance()->SetRes(ResourceId::Coin, 0);
  player.Play(1);
  player.Picture("out_of_lives");
  player.Tap("RefillButton");  // without coins: to the shop
  player.Play(1.5);
  EXPECT_EQ(lives.EnergyNumber(), 0);
  ASSERT_TRUE(Opens("ShopPartPopup"));
  player.Tap("UIShopPopup(Clone)/Root/CloseButton");
  player.Play(1);
  CurrencyModel::Instance()->SetRes(ResourceId::Coin, 5000);
  player.Tap("RefillButton");
  player.Play(1);
  EXPECT_TRUE(lives.IsEnergyFull());
  EXPECT_LT(CurrencyModel::Instance()->GetRes(ResourceId::Coin), 5000);
  EXPECT_FALSE(Opens("UiOutLivesController"));
}
// Many players tap three times a second. Those who are still tapping after a while mean the button.
TEST(Lives, CanBeBoughtByTappingRapidlyForAWhile) {
  Player player;
  EnergyModel::Instance()->SetEnergy(0);
  CurrencyModel::Instance()->SetRes(ResourceId::Coin, 5000);
  UIViewSystem::Instance()->Open("UiOutLivesController");
  for (int tap = 0; tap < 8 && Opens("UiOutLivesController"); ++tap) {
    player.Play(0.25);
    player.Tap("RefillButton");
  }
  EXPECT_TRUE(EnergyModel::Instance()->IsEnergyFull());
}

TEST(Lives, SpareLivesAreUsedImmediatelyAtTheTap) {
  Player player;
  auto& lives = *EnergyModel::Instance();
  lives.SetEnergy(lives.MaxEnergy() - 1);
  UIViewSystem::Instance()->Open("LivesBankPopup");
  player.Play(1);
  player.Picture("lives_bank");
  const int32_t before = LivesBankModel::Instance()->Count();
  ASSERT_GT(before, 1) << "the first visit brings spare lives";
  const Vec2 button = player.PixelsOf(*player.Find("UseButton"));
  player.Tap("UseButton");
  EXPECT_TRUE(lives.IsEnergyFull());
  EXPECT_EQ(LivesBankModel::Instance()->Count(), before - 1);
  player.Play(0.2);
  EXPECT_NEAR(player.PixelsOf(*player.Find("UseButton")).y, button.y, 1) << "the next button is at the same place";
  player.Play(1);
  player.Tap("UseButton");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("Your lives are full."));
  lives.SetEnergy(1);
  lives.SetEnergyUnlimitedTime(60'000);
  player.Play(3);
  player.Tap("UseButton");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("Unlimited Lives"));
  EXPECT_EQ(LivesBankModel::Instance()->Count(), before - 1);
}

// The server reports each life for some days, because an answer may be lost.
TEST(Lives, GiftFromATeammateIsGrantedOnce) {
  int64_t sent = 1'000;
  Player player({.answers = {Answers<wire::CGetMyHelpInfo, wire::SGetMyHelpInfo>([&](auto&, auto& answer) {
                   for (uint64_t id = 1; id <= 12; ++id) {
                     auto& help = *answer.add_help_list();
                     help.set_send_id(id);
                     help.set_send_time(uint64_t(sent));
                   }
                   return 0;
                 })}});
  auto& bank = *LivesBankModel::Instance();
  auto ask = [&] {
    bank.SendGetLivesBankInfo();
    player.Play(0.5);
    return bank.Count();
  };
  auto use = [&] {
    EnergyModel::Instance()->SetEnergy(0);
    bank.TryToUseLives(bank.GetStorageHelpList()[0]->sendId);
  };
  EXPECT_EQ(ask(), 10);
  for (int i = 0; i < 3; ++i) use();
  EXPECT_EQ(ask(), 9) << "the bank had no room for two of them";
  use();
  EXPECT_EQ(ask(), 8);
  sent = 2'000;  // a new server counts from 1 again
  EXPECT_EQ(ask(), 10);
}

TEST(Lives, TheBankSuggestsATeamOnceTeamsAreOpen) {
  for (const int32_t level : {19, 20}) {
    Player player({.save = [level] { GetStorage<StorageTMatch>().mainLevel = level; }});
    UIViewSystem::Instance()->Open("LivesBankPopup");
    player.Play(1);
    EXPECT_EQ(player.Sees("Find a team"), level == 20) << level;
  }
}

struct Tales : MiniGamesService {
  Service<MiniGamesService> service{this};
  bool HasStoryGame() const override { return true; }
  int32_t CoinsToUnlockAll() const override { return 1000; }
};
TEST(MiniGameCoins, AreGrantedForEachWinDespiteAKill) {
  const BothGames both;
  const std::string save = testing::TempDir() + "mini_game_coins", killed = save + "_killed";
  for (auto& path : {save, killed})
    for (const char* file : {"", "-wal", "-shm"}) std::filesystem::remove(path + file);
  int32_t each = 0;
  {
    Player player{{.preferences = save}};
    Tales tales;
    each = MiniGameCoinModel::Instance()->GetRewardCount();
    ASSERT_GT(each, 0);
    for (int won = 0; won < 2; ++won) EventDispatcher::Instance().DispatchEventImmediately(EventName::TMATCH_GAME_WIN);
    EXPECT_TRUE(FindLobbyFeature("MiniGameCoins").result({}));
    CopyAsKilled(save, killed);
    player.Play(2);
  }
  Player player{{.preferences = killed}};
  Tales tales;
  FindLobbyFeature("MiniGameCoins").result({});
  EXPECT_EQ(CurrencyModel::Instance()->GetRes(ResourceId::MiniGameCoin), 2 * each);
}

}  // namespace
