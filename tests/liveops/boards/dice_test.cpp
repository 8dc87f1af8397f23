#include <gtest/gtest.h>

#include <map>
#include <set>

#include "core/services/currency_service.h"
#include "engine/data/random.h"
#include "engine/ui/graphic.h"
#include "items/rewards.h"
#include "liveops/boards/dice/dice.h"
#include "liveops/framework/activity_model.h"
#include "storage/event_races.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/fly/fly_system.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

void Known() {
  GetStorage<StorageTMatch>().mainLevel = 40;
  for (const char* lesson : {"GUIDE_2901", "GUIDE_2902", "GUIDE_2903"})
    GetStorage<StorageGlobal>().guide.guideFinished.Set(lesson, lesson);
}
struct DiceBoard : testing::Test {
  Player player{{.save = &Known}};
  MonopolyController& board = *MonopolyController::Instance();
  DiceBoard() { ActivityModel::Instance().Take({FromCalendar("monopoly")}); }

  void Win() { PlayLevel(); }
  void Lose() { PlayLevel({}, false); }
  StorageActivityMonopoly& Record() { return *MonopolyRecords().At(0).second; }
};

}  // namespace

TEST_F(DiceBoard, IsPlayedByTouch) {
  ASSERT_TRUE(board.IsOpen());
  EXPECT_EQ(board.Dice(), 10);
  EntryHost lobby{"ButtonMonopoly"};
  player.Play(1.1);
  player.Tap("ButtonMonopoly");
  player.Play(1);
  player.Picture("dice_intro");
  Record().currentPos = 2;  // six tiles before a game
  player.Tap("PlayButton");
  player.Play(2);
  player.Picture("dice_board");
  player.Tap("BtnOK_Open");
  EXPECT_EQ(board.Dice(), 9);
  EXPECT_EQ(board.Position(), 8) << "the first roll is a six, and is saved before the die lands";
  player.Play(0.5);
  player.Picture("dice_rolls");
  player.Play(2.5);
  player.Picture("dice_landed");
  player.Play(14);
  player.Picture("dice_pairs");
  std::map<const void*, std::vector<std::string>> pairs;
  for (int i = 1; i <= 16; ++i) {
    const std::string card = "Card" + std::to_string(i);
    pairs[(*player.Find(card)->Find<Image>("Face/Icon")->sprite).get()].push_back(card);
  }
  ASSERT_EQ(pairs.size(), 8u);
  for (auto& [face, cards] : pairs)
    for (auto& card : cards) {
      player.Tap(card);
      player.Play(0.8);
    }
  player.Play(2);
  EXPECT_EQ(board.Tokens(), board.Game().RewardCnt.back()) << "finding all pairs pays the highest reward";
  player.Tap("BtnShop");
  player.Play(1);
  player.Picture("dice_shop");
  player.Tap("UIMonopolyShop(Clone)/Root/CloseButton");
  player.Play(1);
  player.Tap("AddButton");
  player.Play(1);
  player.Picture("dice_pack");
}

TEST_F(DiceBoard, NeverGetsStuckAndBooksEverythingThatIsWon) {
  board.MarkIntroduced();
  CommonUtils::AddRewards(std::vector<ItemData>{{MonopolyController::kDice, 400}}, {});
  std::set<TileType> seen;
  std::set<BoardCard> cards;
  int32_t tokens = 0, dice = board.Dice(), rolls = 0;
  while (rolls < 200) {
    if (rolls == 100) board.NextMultiple();
    const int32_t price = board.Multiple();
    std::optional<Turn> turn = board.Roll();
    ASSERT_TRUE(turn);
    ++rolls;
    dice -= price;
    while (turn) {
      seen.insert(turn->kind);
      tokens += turn->startTokens + turn->tokens;
      dice += turn->returnedDice;
      if (turn->prize.id == MonopolyController::kToken) tokens += turn->prize.cnt;
      if (turn->prize.id == MonopolyController::kDice) dice += turn->prize.cnt;
      for (auto& item : board.EndGame(8, "pass")) tokens += item.cnt;
      EXPECT_TRUE(board.EndGame(8, "pass").empty()) << "a mini-game pays only once";
      cards.insert(board.OpenCard());
      turn = board.PlayCard();
    }
    ASSERT_EQ(board.Tokens(), tokens);
    ASSERT_EQ(board.Dice(), dice);
  }
  EXPECT_EQ(seen.size(), 5u);
  EXPECT_GE(cards.size(), 5u);
}

TEST_F(DiceBoard, RefundsAFreeRollThatWasNotUsed) {
  board.MarkIntroduced();
  for (int32_t i = 0; i < 300 && board.OpenCard() != BoardCard::FreeRoll; ++i) {
    board.PlayCard();
    if (board.OpenCard() == BoardCard::FreeRoll) break;
    Record().diceCnt = 10;
    board.Roll();
  }
  ASSERT_EQ(board.OpenCard(), BoardCard::FreeRoll);
  const int32_t dice = board.Dice();
  board.LeaveCard();
  EXPECT_EQ(board.Dice(), dice + 1);
  EXPECT_FALSE(board.PlayCard());
  board.LeaveCard();
  EXPECT_EQ(board.Dice(), dice + 1);
}

TEST_F(DiceBoard, WonLevelsBringMoreDiceDuringAStreak) {
  Win();
  EXPECT_EQ(board.Dice(), 10) << "levels bring no dice before the event is introduced";
  board.MarkIntroduced();
  for (int32_t dice : {11, 13, 16, 20, 25, 30}) {
    Win();
    EXPECT_EQ(board.Dice(), dice);
  }
  Lose();
  Win();
  EXPECT_EQ(board.Dice(), 31);
}

TEST_F(DiceBoard, CanBePlayedWithoutItsRankings) {
  HistoryData().rankId.Set("monopoly", "an earlier run");  // the server still has its ranks
  board.MarkIntroduced();
  Win();
  EXPECT_EQ(board.Dice(), 11);
  EntryHost lobby{"ButtonMonopoly"};
  player.Play(1.1);
  player.Tap("ButtonMonopoly");
  player.Play(1);
  player.Tap("BtnRank");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("The rankings can't be reached right now. Please try again."); }));
  auto run = FromCalendar("monopoly");
  for (uint64_t* time : {&run.start, &run.end, &run.rewardEnd}) *time -= 97 * 3600'000;
  ActivityModel::Instance().Take({run});
  EXPECT_TRUE(board.Roll()) << "remaining dice can still be rolled after the end";
  EXPECT_FALSE(board.HasRankReward());
}

TEST_F(DiceBoard, TheShopSellsEachItemUpToItsLimit) {
  auto& row = board.Shop()[0];
  EXPECT_EQ(board.Exchange(row), MonopolyController::Deal::TooFewTokens);
  board.AddToken(400);
  const int64_t coins = Currency::Get().Amount(201);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(board.Exchange(row), MonopolyController::Deal::Done);
  EXPECT_EQ(board.Exchange(row), MonopolyController::Deal::SoldOut);
  EXPECT_EQ(board.Tokens(), 100);
  EXPECT_EQ(Currency::Get().Amount(201), coins + 150);
}

TEST_F(DiceBoard, ADoubleTapInTheShopBuysOnlyOnce) {
  board.AddToken(650);
  UIViewSystem::Instance()->Open("MonoployExchangePopup");
  player.Play(1);
  for (int tokens : {550, 450}) {
    for (int tap = 0; tap < 2; ++tap) player.Tap("Content/Slot0");
    EXPECT_EQ(board.Tokens(), tokens);
    player.Play(0.4);
  }
  for (const char* thing : {"Content/Slot0", "Content/Slot1"}) player.Tap(thing);
  EXPECT_EQ(board.Tokens(), 200) << "taps on two different items buy one of each";
}

// Dice that are left can still be rolled, but levels bring no new ones.
TEST_F(DiceBoard, PromisesNoMoreDiceAfterItsEnd) {
  board.MarkIntroduced();
  EntryHost lobby{"ButtonMonopoly"};
  player.Play(1.1);
  player.Tap("ButtonMonopoly");
  player.Play(1);
  EXPECT_TRUE(player.Sees("UIMonopolyWinningStreak"));
  auto run = FromCalendar("monopoly");
  for (uint64_t* time : {&run.start, &run.end, &run.rewardEnd}) *time -= 97 * 3600'000;
  ActivityModel::Instance().Take({run});
  player.Play(1.5);
  EXPECT_TRUE(player.Sees("BtnOK_Open"));
  EXPECT_FALSE(player.Sees("UIMonopolyWinningStreak"));
}

TEST_F(DiceBoard, RollsByItselfAfterALongPress) {
  board.MarkIntroduced();
  EntryHost lobby{"ButtonMonopoly"};
  player.Play(1.1);
  player.Tap("ButtonMonopoly");
  player.Play(1);
  player.Drag("BtnOK_Open", {0, 0}, 1.3);
  EXPECT_EQ(board.Dice(), 9) << "releasing the long press doesn't roll once more";
  EXPECT_TRUE(player.Waits([&] { return board.Dice() < 9; }, 8));
  player.Tap("BtnLack");
  player.Play(5);
  const int32_t dice = board.Dice();
  player.Play(5);
  EXPECT_EQ(board.Dice(), dice);
}

// A closing window exists for another moment, in which the next roll could begin.
TEST_F(DiceBoard, StopsRollingByItselfWhenItIsClosed) {
  board.MarkIntroduced();
  EntryHost lobby{"ButtonMonopoly"};
  player.Play(1.1);
  const auto flies = [] { return bool(FlySystem::Instance().Root()->Find("FlyItem(Clone)")); };
  for (double pause : {0.4, 0.45, 0.5, 0.55}) {
    Record().currentPos = 1;  // six tiles before one that only pays
    Record().isFirstRoll = false;
    Record().diceCnt = 10;
    player.Tap("ButtonMonopoly");
    player.Play(1);
    player.Drag("BtnOK_Open", {0, 0}, 1.3);
    ASSERT_TRUE(player.Waits(flies, 8));
    player.Play(pause);
    player.Tap("UIMonopolyMain(Clone)/Root/CloseButton");
    player.Play(2);
    EXPECT_EQ(board.Dice(), 9) << pause;
  }
}

// Players who reach the level that unlocks the event only after its end get their first dice, too.
TEST_F(DiceBoard, OpensAtTheFirstTapEvenAfterItsEnd) {
  auto run = FromCalendar("monopoly");
  for (uint64_t* time : {&run.start, &run.end, &run.rewardEnd}) *time -= 97 * 3600'000;
  ActivityModel::Instance().Take({run});
  ASSERT_TRUE(board.InReward());
  EntryHost lobby{"ButtonMonopoly"};
  player.Play(1.1);
  player.Tap("ButtonMonopoly");
  player.Play(1.5);
  player.Tap("BtnOK_Open");
  EXPECT_EQ(board.Dice(), 9);
}

TEST_F(DiceBoard, KeepsAReachedMiniGameWhenClosedEarly) {
  board.MarkIntroduced();
  Record().currentPos = 2;
  EntryHost lobby{"ButtonMonopoly"};
  player.Play(1.1);
  player.Tap("ButtonMonopoly");
  player.Play(1.5);
  player.Tap("BtnOK_Open");
  player.Tap("UIMonopolyMain(Clone)/Root/CloseButton");
  player.Play(1);
  ASSERT_EQ(board.GameWaits(), 1);
  player.Tap("ButtonMonopoly");
  player.Play(1.5);
  player.Tap("UIMonopolyGame(Clone)/Root/CloseButton");
  player.Play(1);
  EXPECT_EQ(board.GameWaits(), 1) << "the player is asked first";
  player.Picture("dice_leave_game");
  player.Tap("Leave");
  player.Play(1);
  EXPECT_EQ(board.GameWaits(), 0);
  player.Tap("BtnOK_Open");
  EXPECT_EQ(board.Dice(), 8) << "the board goes on after the mini-game is closed";
}

TEST_F(DiceBoard, ClosingRemovesItemsThatStillFly) {
  board.MarkIntroduced();
  EntryHost lobby{"ButtonMonopoly"};
  player.Play(1.1);
  player.Tap("ButtonMonopoly");
  player.Play(1.5);
  const auto flies = [] { return bool(FlySystem::Instance().Root()->Find("FlyItem(Clone)")); };
  player.Tap("BtnOK_Open");
  ASSERT_TRUE(player.Waits(flies, 8));
  player.Tap("UIMonopolyMain(Clone)/Root/CloseButton");
  player.Play(0.1);
  EXPECT_FALSE(flies());
  const auto amount = FlySystem::Instance().Root()->Find("FlyNum(Clone)");
  EXPECT_FALSE(amount && amount->Active());
}

TEST_F(DiceBoard, UpdatesTheTokenCounterAfterAnExchange) {
  board.MarkIntroduced();
  board.AddToken(500);
  EntryHost lobby{"ButtonMonopoly"};
  player.Play(1.1);
  player.Tap("ButtonMonopoly");
  player.Play(1.5);
  EXPECT_EQ(player.Text("Root/BtnShop/NumText"), "500");
  const auto& dear = board.Shop()[3];
  ASSERT_EQ(board.Exchange(dear), MonopolyController::Deal::Done);
  player.Play(0.1);
  EXPECT_EQ(player.Text("Root/BtnShop/NumText"), std::to_string(500 - dear.NeedToken));
}

TEST_F(DiceBoard, AHigherStakeMultipliesTheMiniGamesPrizes) {
  board.MarkIntroduced();
  Record().waitingGame = 3;
  EntryHost lobby{"ButtonMonopoly"};
  player.Play(1.1);
  player.Tap("ButtonMonopoly");
  player.Play(1);
  player.Picture("dice_pairs_multiplier");
  player.Play(2);
  player.Picture("dice_pairs_multiplied");
  EXPECT_EQ(player.Text("Steps/Step1/Times/Text"), "x3");
}
