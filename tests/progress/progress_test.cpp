#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/match.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "economy/currency_model.h"
#include "economy/energy_model.h"
#include "economy/lives_bank_model.h"
#include "economy/purchase/iap_controller.h"
#include "items/avatar_model.h"
#include "progress/clock.h"
#include "progress/match_model.h"
#include "progress/special_level_model.h"
#include "progress/super_light_model.h"
#include "storage/currency.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/allocations.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

constexpr int64_t kDay = 86'400'000;

struct Progressing : testing::Test {
  Player player;
  StorageTMatch& match = GetStorage<StorageTMatch>();
  StorageGlobal& global = GetStorage<StorageGlobal>();
  void Hear(std::string_view event) { EventDispatcher::Instance().DispatchEventImmediately(event); }
  void WinMainLevel(int32_t tries = 1) {
    match.mainLevelFailCnt = tries;
    TMatchModel::Instance()->MainLevelFinish();
    Hear(EventName::TMATCH_GAME_WIN);
  }
};

TEST_F(Progressing, WinsUnlockTheNextLevelAndAreRecorded) {
  EXPECT_EQ(TMatchModel::GetMainLevel(), 1);
  WinMainLevel(3);
  for (int i = 0; i < 12; ++i) WinMainLevel();
  EXPECT_EQ(TMatchModel::GetMainLevel(), 14);
  EXPECT_EQ(match.todayPassTimes, 13);
  EXPECT_EQ(match.mainLevelFailCnt, 0);
  EXPECT_LE(match.noramlFirstPass.Count(), 10u);
  EXPECT_TRUE(match.noramlFirstPass[0]) << "the first level took three tries and is forgotten by now";
}

#if __has_feature(address_sanitizer)
TEST_F(Progressing, QueriesOfEveryFrameAllocateNoMemory) {
  auto& shop = *IAPController::Instance();
  auto& purse = *CurrencyModel::Instance();
  auto& lives = *EnergyModel::Instance();
  int64_t sum = 0;
  auto frame = [&] {
    for (int32_t row : {1, 5, 1000, 1002, 0}) sum += int64_t(shop.GetPrice(row).size());
    for (int32_t resource : {201, 301, 501, 1001}) sum += Currency::Get().Amount(resource);
    sum += purse.CanAford(ResourceId::Coin, 900) + Currency::Get().MainLevel();
    sum += lives.LeftAutoAddEnergyTime() + int64_t(lives.GetEnergyState());
    sum += int64_t(ServerTime::Get().NowMs() + CrossDaysModel::Instance()->GetTodayLeftTime());
  };
  player.Play(1);
  frame();  // tables are read when first asked
  EXPECT_EQ(CountAllocations(frame), 0);
  EXPECT_GT(sum, 0);
}
#endif

TEST_F(Progressing, YesterdaysWinsAreForgottenAfterADayAway) {
  WinMainLevel();
  match.lastEnterTime -= kDay;
  TMatchModel::Instance()->CheckEnterTimesData();
  EXPECT_EQ(match.yestodayPassTimes, 1);
  EXPECT_EQ(match.todayPassTimes, 0);
  WinMainLevel();
  match.lastEnterTime -= 2 * kDay;
  TMatchModel::Instance()->CheckEnterTimesData();
  EXPECT_EQ(match.yestodayPassTimes, 0) << "the player was away for a day";
}

TEST_F(Progressing, SuperLightningIsLostIfTheLevelIsNotWon) {
  const auto& rules = GameConfigManager::Instance()->GlobalConfig();
  auto& light = *SuperLightModel::Instance();
  match.mainLevel = rules.SuperLightUnlock;
  for (int i = 0; i < rules.SuperLightWinCnt; ++i) {
    EXPECT_FALSE(light.HaveSuperLight());
    light.WinstreakCntPlus();
  }
  EXPECT_EQ(global.superLight.claimTimes, 1);
  Hear(EventName::TMATCH_GAME_START);
  EXPECT_TRUE(light.HaveSuperLight()) << "the lightning must work during the level itself";
  EXPECT_EQ(global.superLight.winCnt, 0) << "it must be lost if the game ends during the level";
  WinMainLevel();
  Hear(EventName::TMATCH_GAME_EXIT);
  EXPECT_TRUE(light.HaveSuperLight());
  Hear(EventName::TMATCH_GAME_START);
  Hear(EventName::TMATCH_GAME_EXIT);
  EXPECT_FALSE(light.HaveSuperLight());
}

TEST_F(Progressing, SpecialLevelOpensClosesAndIsFollowedByTheNext) {
  auto& special = *TMatchSpecialLevelModel::Instance();
  match.mainLevel = GameSystemConfigManager::Instance()->GlobalConfig().SpecialLevelOpen;
  Hear(EventName::LOGIN_SUCCESS);
  const SpecialLevel row = *special.GetCurrentCfg();
  for (int i = 0; i < row.PassCnt; ++i) {
    EXPECT_FALSE(special.ShowSpecialLevel());
    WinMainLevel();
  }
  EXPECT_TRUE(special.ShowSpecialLevel() && special.IsInOpening());
  global.specialLevel.endTime += 365 * uint64_t(kDay);
  player.Play(1.1);
  EXPECT_LE(special.GetLeftOpeningTime(), row.ReserveTime * 1000ll);
  global.specialLevel.endTime = 1;
  player.Play(1.1);
  EXPECT_EQ(global.specialLevel.failTimes, 1);
  EXPECT_FALSE(special.IsInOpening());
  global.specialLevel.nextEnterTime = 1;
  player.Play(1.1);
  EXPECT_TRUE(special.IsInOpening()) << "the level must open for another try";
  global.specialLevel.endTime = 1;
  player.Play(1.1);
  EXPECT_FALSE(special.IsInOpening());
  global.specialLevel.nextEnterTime += 365 * uint64_t(kDay);
  player.Play(1.1);
  EXPECT_TRUE(special.IsInOpening()) << "a date that a wrong clock has set must be ignored";
  special.ChallengeSuccess();
  EXPECT_EQ(global.specialLevel.winCardCnt, row.RewardCnt[0]);
  CrossDaysModel::Instance()->StartUp();
  EXPECT_EQ(special.GetCurrentCfg()->Id, row.Id + 1);
  EXPECT_EQ(global.specialLevel.winCardCnt, row.RewardCnt[0]) << "the cards wait until they are shown";
}

TEST_F(Progressing, DailyResetHappensOnceADay) {
  CrossDaysModel::Instance()->StartUp();
  auto& shown = global.superLight.poped;  // shown today
  auto& last = global.extension;
  const uint64_t today = ServerTime::Get().NowMs() / uint64_t(kDay);
  struct {
    int64_t last;  // day on which it was reset, from today on
    bool comes;
  } cases[] = {{-1, true}, {0, false}, {1, false}, {10, false}};
  for (auto& c : cases) {
    last.Set("DayReset_SuperLight", std::to_string(int64_t(today) + c.last));
    shown = true;
    player.Play(1.1);
    EXPECT_EQ(!shown, c.comes) << c.last;
  }
}

TEST_F(Progressing, SpareLivesArriveDailyAndNoneIsWasted) {
  auto& bank = *LivesBankModel::Instance();
  auto& energy = *EnergyModel::Instance();
  bank.TryToSendFreeLives();
  bank.TryToSendFreeLives();
  EXPECT_EQ(bank.Count(), 5);
  global.livesBank.lastSendFreeTime -= kDay;
  player.Play(0.1);
  bank.TryToSendFreeLives();
  EXPECT_EQ(bank.Count(), 6);
  EXPECT_GT(bank.GetStorageHelpList()[0]->sendTime, 4) << "the latest life must be listed first";

  energy.SetEnergy(energy.MaxEnergy() - 2);
  bank.TryToUseLivesInMatch();
  EXPECT_TRUE(energy.IsEnergyFull());
  EXPECT_EQ(bank.Count(), 4);
  EXPECT_FALSE(bank.TryToUseLives(bank.GetStorageHelpList()[0]->sendId));
  EXPECT_EQ(bank.Count(), 4);

  global.livesBank.lastSendFreeTime += 30 * kDay;
  player.Play(0.1);
  for (int i = 0; i < 2; ++i) bank.TryToSendFreeLives();
  EXPECT_EQ(bank.Count(), 5) << "once a clock that ran ahead is right again, one free life must arrive";
}

TEST_F(Progressing, DebugOptionsGrantItemsLivesAndPortraits) {
  auto& purse = *CurrencyModel::Instance();
  const int32_t coins = purse.GetRes(ResourceId::Coin);
  EXPECT_TRUE(PressDebugOption("addCoin"));
  EXPECT_EQ(purse.GetRes(ResourceId::Coin), coins + 10'000);
  for (auto [member, value] : {std::pair{"ItemID", "1001"}, {"AddItem", ""}, {"ItemCnt", "7"}, {"AddItem", ""}})
    EXPECT_TRUE(PressDebugOption(member, value)) << member;
  EXPECT_EQ(purse.GetRes(ResourceId::Magnet), 7);
  EXPECT_TRUE(PressDebugOption("addInfinityEnergy"));
  EXPECT_TRUE(EnergyModel::Instance()->IsEnergyUnlimited());
  EXPECT_TRUE(PressDebugOption("ClearEnergy"));
  EXPECT_TRUE(EnergyModel::Instance()->IsEnergyEmpty());
  PressDebugOption("AvatarId", "1101");  // a frame
  EXPECT_FALSE(AvatarModel::Instance()->IsUnlocked(1008));
  PressDebugOption("AvatarId", "1008");
  EXPECT_TRUE(AvatarModel::Instance()->IsUnlocked(1008));
}

}  // namespace
