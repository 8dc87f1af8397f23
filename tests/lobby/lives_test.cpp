#include <gtest/gtest.h>

#include "core/services/currency_service.h"
#include "economy/currency_model.h"
#include "economy/energy_model.h"
#include "economy/lives_bank_model.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

bool Opens(std::string_view name) {
  for (auto& view : UIViewSystem::Instance()->OpenViews())
    if (view->Kind().name == name) return true;
  return false;
}

TEST(Lives, AreBoughtWhenThereAreNone) {
  Player player;
  auto& lives = *EnergyModel::Instance();
  lives.SetEnergy(0);
  CurrencyModel::Instance()->SetRes(ResourceId::Coin, 5000);
  UIViewSystem::Instance()->Open("UiOutLivesController");
  player.Play(0.2);
  player.Tap("RefillButton");
  EXPECT_EQ(lives.EnergyNumber(), 0) << "the second tap of two pays nothing";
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

TEST(Lives, OfTheBankAreHisWithTheTap) {
  Player player;
  auto& lives = *EnergyModel::Instance();
  lives.SetEnergy(lives.MaxEnergy() - 1);
  UIViewSystem::Instance()->Open("LivesBankPopup");
  player.Play(1);
  player.Picture("lives_bank");
  const int32_t before = LivesBankModel::Instance()->Count();
  ASSERT_GT(before, 1) << "a gift for the first visit";
  player.Tap("UseButton");
  EXPECT_TRUE(lives.IsEnergyFull());
  EXPECT_EQ(LivesBankModel::Instance()->Count(), before - 1);
  player.Play(1);
  player.Tap("UseButton");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("You have all your lives."));
  EXPECT_EQ(LivesBankModel::Instance()->Count(), before - 1);
}

TEST(Lives, ComeFromATeamOnceTeamsAreOpen) {
  for (const int32_t level : {19, 20}) {
    Player player({.save = [level] { GetStorage<StorageTMatch>().mainLevel = level; }});
    UIViewSystem::Instance()->Open("LivesBankPopup");
    player.Play(1);
    EXPECT_EQ(player.Sees("Find a team"), level == 20) << level;
  }
}

}  // namespace
