#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "config/localization_manager.h"
#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "daily/sign_in/sign_in.h"
#include "daily/sign_in/sign_in_wheel.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_rect.h"
#include "items/underway.h"
#include "items/unseen.h"
#include "net/api_manager.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"

namespace {

constexpr int64_t kDay = 86'400'000, kNow = 1767225600000 + 5 * kDay + kDay / 2;

struct SignIn : testing::Test {
  Player player{{.nowMs = kNow, .save = [] { GetStorage<StorageTMatch>().mainLevel = 10; }}};
  SignInModel& model = *SignInModel::Instance();
  SignInWheelController& wheel = *SignInWheelController::Instance();
  StorageSignIn& record = GetStorage<StorageGlobal>().signIn;
  StorageSignInWheel& spun = GetStorage<StorageGlobal>().signInWheel;
  SignIn() { APIManager::Instance().SaveServerTime(uint64_t(kNow)); }

  const int32_t kFirstGift = GameConfigManager::Instance()->GetDailyBonusReward(1)->RewardCnt[0];  // coins
  static int64_t Coins() { return Currency::Get().Amount(201); }
  void Buy(int32_t row, engine::Ref<UIView> window = nullptr) {
    IAPSuccessEvent sale;
    sale.shop = GameConfigManager::Instance()->GetShopCfgById(row).get();
    ASSERT_TRUE(sale.shop) << row;
    sale.asker = window;
    sale.road = window ? SaleRoad::Live : SaleRoad::Late;
    EventDispatcher::Instance().DispatchEventImmediately(sale);
  }
  void Yesterday() {  // moves what was done today to yesterday
    for (auto* time : {&record.lastSignTime, &record.lastClaimTime, &record.buy7DaysTime})
      if (*time != 0) *time = *time - kDay;
    for (auto* time : {&spun.freeSignTime, &spun.paySignTime})
      if (*time != 0) *time = *time - uint64_t(kDay);
  }
};

TEST_F(SignIn, CountsDaysInARowFromTheLastVisit) {
  struct {
    int32_t days;
    int64_t ago;
    SignInModel::Week week;
  } cases[] = {{0, kNow / kDay, {1, 1, 0, true}}, {3, 1, {4, 4, 0, true}},   {3, 2, {1, 1, 0, true}},
               {7, 0, {8, 1, 7, false}},          {13, 1, {14, 7, 7, true}}, {5, -1, {6, 6, 0, false}},
               {5, -2, {1, 1, 0, true}}};
  for (auto& [days, ago, expected] : cases) {
    record.continueDays = days;
    record.lastSignTime = kNow - ago * kDay;
    const auto week = SignInModel::ThisWeek();
    EXPECT_EQ(week.next, expected.next) << days << " " << ago;
    EXPECT_EQ(week.place, expected.place) << days << " " << ago;
    EXPECT_EQ(week.before, expected.before) << days << " " << ago;
    EXPECT_EQ(week.canSign, expected.canSign) << days << " " << ago;
  }
}

TEST_F(SignIn, PaysImmediatelyAndOnceADay) {
  const int64_t coins = Coins();
  EXPECT_EQ(SignInModel::DueAtHome(), SignInModel::Due::Gift);
  EXPECT_EQ(model.Sign(), (std::vector<ItemData>{{1, kFirstGift}}));
  EXPECT_EQ(Coins(), coins + kFirstGift);
  EXPECT_TRUE(model.Sign().empty());
  EXPECT_EQ(SignInModel::DueAtHome(), SignInModel::Due::Nothing);
  Yesterday();
  record.continueDays = 6;
  EXPECT_GE(model.Sign().size(), 2u) << "the seventh day brings more";
}

TEST_F(SignIn, AWeeklyPackPaysOnEachOfSevenDays) {
  GetStorage<StorageTMatch>().mainLevel = 20;
  const int64_t coins = Coins();
  Buy(1404);
  EXPECT_GE(Coins(), coins + 500);
  EXPECT_EQ(spun.payLeftCnt, 0) << "this pack brings no spins of the wheel";
  EXPECT_EQ(SignInModel::LeftClaims(), 6);
  EXPECT_TRUE(model.ClaimPaid().empty()) << "the purchase already granted today's gift";
  record.lastClaimTime = kNow + kDay;  // after a flight across midnight, back to the day before
  EXPECT_TRUE(model.ClaimPaid().empty());
  record.lastClaimTime = kNow;
  for (int left = 5; left >= 0; --left) {
    Yesterday();
    EXPECT_FALSE(SignInModel::ShowsPaidWheel());
    EXPECT_FALSE(model.ClaimPaid().empty());
    EXPECT_EQ(SignInModel::LeftClaims(), left);
  }
  Yesterday();
  EXPECT_TRUE(SignInModel::ShowsPaidWheel());
  EXPECT_TRUE(model.ClaimPaid().empty());
}

TEST_F(SignIn, AWheelPackBringsDailySpinsAndBonusSpins) {
  GetStorage<StorageTMatch>().mainLevel = 20;
  EXPECT_EQ(wheel.Turn(false).segment, 0) << "no paid spins were bought";
  Buy(1402);
  EXPECT_EQ(spun.payLeftCnt, 7);
  EXPECT_EQ(spun.payBonusScore, 5);
  EXPECT_EQ(SignInModel::LeftClaims(), 0);
  ASSERT_TRUE(wheel.Look(false).bonusNext) << "the pack includes a bonus spin";
  EXPECT_TRUE(wheel.Turn(false).bonus);
  EXPECT_EQ(spun.payBonusScore, 1) << "a bonus spin counts towards the next bonus";
  const auto spin = wheel.Turn(false);
  EXPECT_FALSE(spin.bonus);
  EXPECT_EQ(spin.before, 0);
  EXPECT_EQ(spin.won, wheel.Prizes(false, false)[size_t(spin.segment) - 1]);
  EXPECT_EQ(spun.payLeftCnt, 6);
  EXPECT_EQ(wheel.Turn(false).segment, 0) << "only one paid spin a day";
  int bonuses = 0;
  for (int day = 0; day < 30; ++day) {
    Yesterday();
    EXPECT_EQ(wheel.Turn(true).segment > 0, true) << day;
    while (wheel.Look(true).canBonus) bonuses += wheel.Turn(true).bonus;
  }
  EXPECT_EQ(bonuses, 4) << "bonus spins come after 5, 8 and then every 10 spins";
  spun.payCfgId = 99;
  EXPECT_GT(wheel.Turn(false).segment, 0) << "paid spins stay valid when the table lacks their wheel";
}

TEST_F(SignIn, GiftAndPaidWheelCanBePlayedByTouch) {
  EntryHost lobby{"ButtonSignIn"};
  player.Play(1.1);
  player.Tap("ButtonSignIn");
  player.Play(1);
  player.Picture("sign_in");
  const int64_t coins = Coins();
  player.Tap("ClaimButton");
  player.Play(0.3);
  EXPECT_EQ(Coins(), coins + kFirstGift);
  EXPECT_EQ(ShownAmount(ResourceId::Coin), coins) << "the coin counter waits for the gift's window";
  player.Tap("Root/CloseButton");  // stays open until the gift has been shown
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  player.Play(1);
  player.Picture("sign_in_gift");
  player.Tap("ContinueButton");
  ASSERT_TRUE(player.Waits([&] { return !player.Sees("Week"); })) << "the window closes after the gift";

  GetStorage<StorageTMatch>().mainLevel = 20;
  Buy(1402);
  player.Play(1.1);
  player.Tap("ButtonSignIn");
  player.Play(1.5);
  player.Picture("sign_in_wheel");
  player.Tap("SpinButton");
  player.Play(2);
  player.Picture("sign_in_wheel_turns");
  player.Tap("FreeTab");  // has no effect while the wheel turns
  EXPECT_TRUE(player.Sees("Disc"));
  EXPECT_EQ(Unseen{"EarlierRuns"}.Items().size(), 1u) << "home shows the prize if the game is ended now";
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  EXPECT_FALSE(Pops("EarlierRuns"));
  player.Play(1);
  player.Tap("ContinueButton");
  player.Play(1.5);
  EXPECT_TRUE(player.Sees("SpinButton")) << "today's regular spin is still available after the bonus";
  player.Tap("FreeTab");
  player.Play(1);
  player.Picture("sign_in_week");
  EXPECT_TRUE(player.Sees("Week"));
}

TEST_F(SignIn, DevelopersCanOpenTheWheelInItsOwnWindow) {
  EntryHost lobby{"ButtonSignInWheel"};
  player.Play(1.1);
  EXPECT_FALSE(player.Sees("ButtonSignInWheel")) << "only developers see the wheel's button";
  PressDebugOption("ShowSignInWheelButton", "1");
  player.Play(1.1);
  player.Tap("ButtonSignInWheel");
  player.Play(1);
  player.Tap("SpinButton");
  player.Tap("Disc");  // an impatient second tap
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }, 3));
  EXPECT_EQ(spun.freeTotalDays, 1);
  player.Play(1);
  player.Tap("ContinueButton");
  player.Play(1);
  player.Tap("Root/CloseButton");  // shows first what can be bought
  player.Play(1);
  EXPECT_TRUE(player.Sees("PayButton1"));
  player.Tap("Root/CloseButton");
  player.Play(1);
  EXPECT_FALSE(player.Sees("PayButton1"));
  EXPECT_FALSE(wheel.TryOpenView()) << "no spins are left";
  Yesterday();
  EXPECT_TRUE(wheel.TryOpenView());
  PressDebugOption("ShowSignInWheelButton", "0");
}

// Chinese text may wrap anywhere.
TEST_F(SignIn, WheelTimesStayOnOneLineInChinese) {
  auto& texts = LocalizationManager::Instance();
  texts.SetCurrentLocale("zh");
  GetStorage<StorageTMatch>().mainLevel = 20;
  Buy(1402);
  EntryHost lobby{"ButtonSignIn"};
  player.Play(1.1);
  player.Tap("ButtonSignIn");
  player.Play(1);
  player.Tap("PaidTab");
  player.Play(1);
  std::vector<engine::Ref<engine::Label>> labels;
  player.Root()->CollectBelow(labels);
  for (auto& label : labels)
    if (label->node()->Active())
      EXPECT_LE(label->Block().Size().y, RectOf(label->node()).Size().y * 1.15f + 4) << label->Text();
  texts.SetCurrentLocale("en");
}

TEST_F(SignIn, DeveloperOptionSellsPacksInsteadOfTheWheel) {
  GetStorage<StorageTMatch>().mainLevel = 100;
  EXPECT_TRUE(SignInModel::ShowsPaidWheel());
  PressDebugOption("SellSignInPacks", "1");
  record.lastSignTime = kNow;
  UIViewSystem::Instance()->Open("UISignInController");
  player.Play(1);
  EXPECT_TRUE(player.Sees("Pack/Buttons/PayButton1"));
  EXPECT_TRUE(player.Sees("Pack/Buttons/PayButton2"));
  EXPECT_FALSE(player.Sees("Pack/Buttons/ClaimButton"));
  player.Picture("sign_in_first_pack");
  Buy(SignInModel::ShopIdOf(true), UIViewSystem::Instance()->OpenViews().back());
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ClaimButton"); })) << "the pack's goods come in a box";
  player.Play(1);
  player.Tap("ClaimButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  player.Play(1);
  player.Tap("ContinueButton");
  player.Play(1);
  EXPECT_FALSE(player.Sees("Pack/Buttons/PayButton1"));
  EXPECT_EQ(SignInModel::LeftClaims(), 6);
  PressDebugOption("SellSignInPacks", "0");
}

TEST_F(SignIn, WheelPagePopsUpOnceAfterTheGiftPage) {
  GetStorage<StorageTMatch>().mainLevel = 20;
  const auto comesHome = [] { return Pops("SignIn"); };
  ASSERT_TRUE(comesHome());
  player.Play(1);
  EXPECT_TRUE(player.Sees("Week"));
  player.Tap("Root/CloseButton");
  player.Play(1);
  ASSERT_TRUE(comesHome());
  player.Play(1);
  EXPECT_TRUE(player.Sees("Disc"));
  player.Tap("Root/CloseButton");
  player.Play(1);
  EXPECT_FALSE(comesHome()) << "after being closed, the gift doesn't pop up after each level";
}

TEST_F(SignIn, APacksCoinsAreCollectedInTheWindow) {
  GetStorage<StorageTMatch>().mainLevel = 20;
  Buy(1404);
  Yesterday();
  model.Sign();
  const int64_t coins = Coins();
  EntryHost lobby{"ButtonSignIn"};
  player.Play(1.1);
  player.Tap("ButtonSignIn");
  player.Play(1);
  player.Picture("sign_in_pack");
  player.Tap("ClaimButton");
  EXPECT_GT(Coins(), coins);
  player.Play(1);
  player.Tap("ClaimButton");  // opens the box
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  player.Play(1);
  player.Picture("sign_in_pack_done");
  player.Tap("ContinueButton");
  EXPECT_TRUE(player.Waits([&] { return !player.Sees("Tabs"); })) << "there is nothing left to collect";
}

TEST_F(SignIn, TablesOfTheWheelAreComplete) {
  auto& tables = *GameSystemConfigManager::Instance();
  for (auto& row : tables.SignInRewardsList()) {
    EXPECT_EQ(row.RewardIds.size(), 8u) << row.Id;
    EXPECT_EQ(row.RewardCnt.size(), 8u) << row.Id;
    EXPECT_EQ(row.BonusRewardIds.size(), 8u) << row.Id;
    EXPECT_EQ(row.ShopIds.size(), 2u) << row.Id;
  }
  for (auto& row : tables.PayWheelProbList()) EXPECT_EQ(row.Weight.size() + row.Bounsweight.size(), 16u) << row.Id;
  for (auto& row : tables.FreeWheelProbList()) EXPECT_EQ(row.Weight.size() + row.Bounsweight.size(), 16u) << row.Id;
  int32_t next = 0, group = 0;
  for (auto& row : GameConfigManager::Instance()->PaySignList()) {
    if (group != row.UserGroup) group = row.UserGroup, next = 1;
    EXPECT_EQ(row.Times[0], next) << "no row for a claim in group " << group;
    next = row.Times.size() > 1 ? row.Times[1] : next + 1;
  }
}

}  // namespace
