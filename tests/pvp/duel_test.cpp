#include <gtest/gtest.h>

#include <filesystem>

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/game.h"
#include "core/services/account_service.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/settings/configuration_controller.h"
#include "core/time/units.h"
#include "engine/data/random.h"
#include "engine/scene/camera.h"
#include "engine/ui/label.h"
#include "engine/ui/touch.h"
#include "items/rewards.h"
#include "launch/detect_net_system.h"
#include "liveops/framework/activity_model.h"
#include "modes/match/generator/toys.h"
#include "net/body.h"
#include "net/protocol/pvp_api.pb.h"
#include "net/socket_io.h"
#include "progress/clock.h"
#include "progress/home_param.h"
#include "pvp/duel/duel.h"
#include "pvp/event/duel_event.h"
#include "pvp/event/ranks_view.h"
#include "pvp/robot/robot.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/play/nap.h"
#include "tests/play/player.h"
#include "tests/scripted_platform.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/waiting_view.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int32_t kCoins = 201;

int32_t BoostOf(ItemType type) {
  for (auto& item : GameConfigManager::Instance()->ItemList())
    if (ItemType(item.ItemType) == type && item.ResourceId) return item.ItemId;
  return 0;
}

// A player with a running event of duels. The server accepts results, and has the player on its board.
struct Duellist : Player {
  std::vector<bool> told;  // to the server: won or lost
  bool silent = false;     // it doesn't answer

  explicit Duellist(int32_t coins = 500, std::string preferences = {})
      : Player({.save =
                    [] {
                      GetStorage<StorageTMatch>().mainLevel = 55;
                      GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
                      FinishLessons();
                    },
                .answers = {Answers<wire::CUpdatePvpLeaderBoard, wire::SUpdatePvpLeaderBoard>([this](auto& ask, auto&) {
                              if (silent) return 5;  // a network error
                              told.push_back(ask.updates(0).is_win());
                              return 0;
                            }),
                            Answers<wire::CGetPvpLeaderBoard, wire::SGetPvpLeaderBoard>([this](auto&, auto& answer) {
                              if (silent) return 5;
                              const int own = told.empty() || !told.back() ? 17 : 4;
                              for (int i = 1; i <= 20; ++i) {
                                auto& row = *answer.add_entries();
                                row.set_leaderboard_entry_id(std::to_string(i == own ? 0 : i * 7));
                                row.set_rank(uint64_t(i));
                                row.set_score(uint64_t(100 - i - (i == own && !told.empty() && !told.back())));
                              }
                              return 0;
                            })},
                .preferences = std::move(preferences)}) {
    AddStates(Main::Game()->Fsm());
    ActivityModel::Instance().Take({FromCalendar("pvp")});
    Currency::Get().Add(kCoins, coins, {});
  }
  Ref<Duel> Fight(int32_t difficulty = 1) {
    Duels().SetOpponent({.isRobot = true,
                         .playerId = 7,
                         .playerName = "Robin",
                         .levelId = 101,
                         .avatar = 1001,
                         .avatarFrame = 1101,
                         .robotDifficlty = difficulty});
    Duels().Enter().Detach();
    EXPECT_TRUE(Waits([] { return bool(Duel::Current()); }, 3));
    Play(1);
    Picture("duel_start");
    EXPECT_TRUE(Waits([] { return Duel::Current()->Player().Status() == PVPGameStatus::Countdown; }, 5));
    Play(1.5);
    Picture("duel_countdown");
    EXPECT_TRUE(Waits([] { return Duel::Current()->Player().Status() == PVPGameStatus::Play; }, 5));
    return Duel::Current();
  }
  // Taps a visible toy. Returns false if there is none.
  bool TapToy(const std::function<bool(const Toy&)>& wanted) {
    auto& board = Duel::Current()->Player().GetBoard();
    for (auto& toy : board.Toys()) {
      if (!toy->InPile() || !wanted(*toy)) continue;
      const Vec2 place = board.GetTray().GetCamera()->WorldToScreen(toy->node()->WorldPosition()).xy();
      if (board.At(place) == toy) return TapAt(place);
    }
    return false;
  }
  void FindAll() {
    auto duel = Duel::Current();
    auto& side = duel->Player();
    for (int i = 0; i < 400 && side.Status() == PVPGameStatus::Play; ++i) {
      auto wanted = [&](const Toy& toy) { return side.Targets().contains(toy.Id()); };
      auto begun = [&](const Toy& toy) { return wanted(toy) && side.GetBoard().GetBar().CountOf(toy.Id()) > 0; };
      if (!TapToy(begun) && !TapToy(wanted)) side.GetBoard().ShuffleAll();
      Play(0.25);
      if (i == 12) Picture("duel");
    }
  }
};

TEST(Duel, AWinAgainstARobotIsPaidImmediately) {
  Duellist player;
  auto& purse = Currency::Get();
  Duels().ranks.List().Detach();
  GetStorage<StorageGlobal>().avatarData.nameEffEndTime = ServerTime::Get().NowMs() + 600'000;
  player.Fight();
  for (auto [bought, place] : {std::pair(ItemType::Broom, "Prop/Broom"), {ItemType::Frozen, "MyHead/Head"}})
    EXPECT_EQ(FindFlyTarget(bought, kFlyShop), player.Find(place)) << place;
  EXPECT_EQ(purse.Amount(kCoins), 500 - Duels().Base().CostCoin);
  EXPECT_EQ(*Duels().Record()->winstreakCnt, 0);
  player.FindAll();
  player.Play(0.1);
  EXPECT_EQ(purse.Amount(kCoins), 500 - Duels().Base().CostCoin + Duels().Base().RewardCoin);
  EXPECT_EQ(*Duels().Record()->winstreakCnt, 1);
  player.Play(3);
  player.Picture("duel_won");
  EXPECT_EQ(player.told, std::vector{true});
  for (auto [side, golden] : {std::pair("Root/My/Name", true), {"Root/Other/Name", false}})
    EXPECT_EQ((*player.Find(side)->Get<Label>()->text_color).a > 0, golden) << side;
  EXPECT_TRUE(player.Tap("Root/ContinueButton"));
  EXPECT_TRUE(player.Waits([] { return Main::Game()->IsInDecoration(); }));
  player.Play(2);
  player.Picture("duel_ranks_travel");
  player.Play(3);
  player.Picture("duel_ranks");
  EXPECT_TRUE(player.Sees("Duel Rankings"));
  EXPECT_TRUE(player.Sees("96")) << "the ranking shows the new score";
  EXPECT_TRUE(Duels().Record()->inRank) << "duels against robots also count for the ranking prize";
  EXPECT_EQ(*Duels().Record()->score, 96);
  EXPECT_TRUE(player.Tap("Root/CloseButton"));
  player.Play(1);
  player.Picture("duel_entrance");
  EXPECT_TRUE(player.Sees("The winner gets")) << "the next duel can be started";
}

// A finger that has lain on a toy since before the start takes it. One that has rested on a button doesn't press it.
TEST(Duel, RestingFingerTakesItsToyAtTheStart) {
  Duellist player;
  Duels().SetOpponent({.isRobot = true, .playerName = "Robin", .levelId = 101, .robotDifficlty = 1});
  Duels().Enter().Detach();
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Root/Number") && player.Text("Root/Number") == "1"; }));
  auto& board = Duel::Current()->Player().GetBoard();
  Vec2 toy;
  for (auto& it : board.Toys()) {
    const Vec2 at = board.GetTray().GetCamera()->WorldToScreen(it->node()->WorldPosition()).xy();
    if (board.At(at) == it) toy = at;
  }
  const Vec2 fingers[] = {toy, player.PixelsOf(*player.Find("Prop/Fan"))};
  for (int finger : {0, 1}) Touches::Feed({.finger = finger, .at = fingers[finger]});
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Go!"); }));
  ASSERT_EQ(Touches::Down().size(), 2u);
  player.Play(0.1);
  for (int finger : {0, 1}) Touches::Feed({.finger = finger, .phase = TouchPhase::Ended, .at = fingers[finger]});
  player.Play(0.1);
  EXPECT_FALSE(UIViewSystem::Instance()->HasPopup()) << "a finger that rests on a booster doesn't press it";
  EXPECT_TRUE(player.TapToy([](auto&) { return true; }));
  player.Play(0.5);
  EXPECT_EQ(board.GetBar().Toys().size(), 2u);
}

TEST(Duel, ADoubleTapUsesOnlyOneBooster) {
  constexpr int32_t kMagnets = 1001;
  Duellist player;
  player.Fight();
  Currency::Get().Add(kMagnets, 2, {});
  const Vec2 magnet = player.PixelsOf(*player.Find("Prop/Adsorb"));
  for (int left : {1, 0}) {
    for (int tap = 0; tap < 2; ++tap) player.TapAt(magnet);
    player.Play(1);
    EXPECT_EQ(Currency::Get().Amount(kMagnets), left);
  }
  EXPECT_FALSE(UIViewSystem::Instance()->HasPopup()) << "no offer interrupts the duel";
}

// Two devices must come to the same result from the layout and the operations alone, wherever the toys lie and fly on
// each of them.
TEST(Duel, BothDevicesReachTheSameResult) {
  Player player;
  const auto& level = Config::PVPConfigManager::Instance()->LayoutList()[0];
  auto node = Node::Make("Duel");
  const BoardPlace places[] = {BoardPlace::OfTwo(true), BoardPlace::OfTwo(false)};
  auto stage = node->Add<::Stage>();
  stage->Build(1920, {places[0], places[1]});
  for (uint64_t game = 1; game <= 6; ++game) {
    Random chance(game);
    Own<DuelSide> sides[2];
    for (int i = 0; i < 2; ++i)
      sides[i] = New<DuelSide>(Board::Make(places[i], game * 2 + uint64_t(i), stage, i == 0), level);
    sides[1]->mirrorsOtherDevice = true;
    auto toys = DrawToys(level, chance);
    toys.targets.insert(toys.targets.end(), toys.others.begin(), toys.others.end());
    sides[0]->Build(toys.targets).Detach();
    player.Play(1);
    sides[1]->CopyPile(sides[0]->PlacesInPile());
    const auto count = int32_t(sides[0]->GetBoard().Toys().size());
    ASSERT_EQ(count, 54);
    for (auto& side : sides) side->Raise(PVPGameStatus::Play);
    sides[0]->Stirred.Add(
        {sides[1].get(), [&](std::shared_ptr<Places> now) { sides[1]->Add({.frame = 1, .places = now}); }});
    for (int i = 0; i < 90 && sides[0]->Status() == PVPGameStatus::Play; ++i) {
      Operation next{.frame = i + 1, .uid = chance.Range(1, count + 1)};
      if (i % 9 == 4) next = {.frame = i + 1, .boost = BoostOf(ItemType::Broom)};
      if (i % 9 == 7) next = {.frame = i + 1, .boost = BoostOf(i % 2 ? ItemType::Magnet : ItemType::Windmill)};
      for (auto& side : sides) side->Add(next);
      // The devices don't run in step.
      for (int step = 0; step < 12; ++step) {
        if (step > 3 || chance.Range(0, 2)) sides[0]->Update();
        if (step > 5) sides[1]->Update();
        player.Play(0.03);
      }
    }
    for (int step = 0; step < 200; ++step) sides[0]->Update(), sides[1]->Update();
    auto bar = [](DuelSide& side) {
      std::vector<int32_t> uids;
      for (auto& toy : side.GetBoard().GetBar().Toys()) uids.push_back(side.UidOf(toy));
      return uids;
    };
    EXPECT_EQ(bar(*sides[0]), bar(*sides[1])) << "game " << game;
    EXPECT_EQ(sides[0]->TargetsLeft(), sides[1]->TargetsLeft());
    EXPECT_EQ(sides[0]->Status(), sides[1]->Status());
    EXPECT_EQ(sides[0]->Matches(), sides[1]->Matches());
    for (int i = 0; i < 2; ++i)
      for (auto& toy : sides[i]->GetBoard().Toys())
        if (toy->InPile() && !toy->Flies()) {
          const float z = toy->node()->WorldPosition().z;
          EXPECT_TRUE(z > places[i].front - 0.3f && z < places[i].back + 0.3f) << "a toy lies in the other's box";
        }
    for (auto& side : sides) Destroy(side->GetBoard().node());
    player.Play(0.1);
  }
  Destroy(node);
}

// The thinnest toys are the first to be pressed through a wall. On a slow phone, they are still flying when the next
// windmill throws them.
TEST(Duel, AWindmillBlowsNothingOutOfTheTrays) {
  Player player;
  const BoardPlace places[] = {BoardPlace::OfTwo(true), BoardPlace::OfTwo(false)};
  auto node = Node::Make("Duel");
  auto stage = node->Add<::Stage>();
  stage->Build(1920, {places[0], places[1]});
  std::vector<std::pair<float, int32_t>> sizes;
  for (auto& row : TMatchConfigManager::Instance()->ItemList())
    if (!row.BoosterId) sizes.push_back({Toy::Make(&row, node)->Volume(), row.Id});
  std::ranges::sort(sizes);
  std::vector<int32_t> toys;
  for (size_t i = 0; i < 54; ++i) toys.push_back(i % 9 ? sizes[i % 6].second : sizes[sizes.size() - 1 - i / 9].second);
  for (double frame : {1 / 30., 0.25})
    for (auto& place : places) {
      SCOPED_TRACE(frame);
      DuelSide side(Board::Make(place, 1, stage, false), Config::PVPConfigManager::Instance()->LayoutList()[0]);
      side.Build(toys).Detach();
      player.Play(1);
      side.Raise(PVPGameStatus::Play);
      auto& board = side.GetBoard();
      const auto tray = board.GetTray().Bounds();
      for (int throws = 0; throws < 12; ++throws) {
        side.Add({.boost = BoostOf(ItemType::Windmill)});
        side.Update();
        for (double seconds = 0; seconds < 3.1; seconds += frame) {
          Step(frame);
          for (auto& toy : board.Toys()) {
            const Vec3 at = toy->node()->WorldPosition();
            ASSERT_LT((at - tray.Clamped(at)).Length(), 0.9f) << toy->Id() << " has gone through a wall";
          }
        }
      }
      Destroy(board.node());
      player.Play(0.1);
    }
  Destroy(node);
}

// The weakest robot can be beaten by most people, and the strongest needs less than half of the time. Both rarely fill
// their bar.
TEST(Duel, RobotsPlayAsWellAsTheirDifficultyDemands) {
  int full = 0;
  for (int32_t difficulty : {1, 5}) {
    float sum = 0;
    int cleared = 0;
    for (int game = 0; game < 5; ++game) {
      Duellist player;
      auto duel = player.Fight(difficulty);
      float seconds = 0;
      for (; duel && duel->Rival().Status() == PVPGameStatus::Play && seconds < 180; ++seconds) player.Play(1);
      full += duel && duel->Rival().GetBoard().GetBar().Full();
      if (duel && duel->Rival().Targets().empty()) ++cleared, sum += seconds;
      player.Play(1);  // its result opens here, not over the next game
      if (game == 0) player.Picture("duel_lost");
    }
    std::printf("ROBOT %d: %d cleared in %.0f s, %d full\n", difficulty, cleared, double(sum / float(cleared)), full);
    EXPECT_GE(cleared, 3) << difficulty;
  }
  EXPECT_LE(full, 3);
}

TEST(Duel, FullBarLosesTheDuelAndIsReportedOnce) {
  Duellist player;
  auto duel = player.Fight();
  Duels().Record();
  auto& side = duel->Player();
  auto& bar = side.GetBoard().GetBar();
  for (int i = 0; i < 60 && side.Status() == PVPGameStatus::Play; ++i) {
    for (size_t like : {0, 1})  // no three of a kind
      if (player.TapToy([&](const Toy& toy) { return bar.CountOf(toy.Id()) == like; })) break;
    player.Play(0.3);
  }
  EXPECT_EQ(side.Status(), PVPGameStatus::Lose);
  player.Play(1);
  player.Picture("duel_full");
  EXPECT_TRUE(player.Tap("Watch"));
  player.Play(1);
  EXPECT_FALSE(player.Sees("Prop/Fan")) << "boosters can't be used any more";
  EXPECT_EQ(player.told, std::vector{false});
  EXPECT_TRUE(player.Waits([] { return UIViewSystem::Instance()->HasPopup(); }, 200)) << "the duel comes to an end";
  player.Play(3);
  player.Picture("duel_end");
  EXPECT_TRUE(player.Tap("Root/ContinueButton"));
  EXPECT_TRUE(player.Waits([] { return Main::Game()->IsInDecoration(); }));
  EXPECT_EQ(player.told.size(), 1u) << "each duel is reported only once";
  EXPECT_EQ(Currency::Get().Amount(kCoins), 500 - Duels().Base().CostCoin);
}

// Counts the points that the statistics are told to be lost.
struct LostPoints : AnalyticsService {
  int64_t count = 0;
  void SendItemChangeEvent(BiUtil::Item item, int64_t change, int64_t, const BiUtil::ItemChangeReasonArgs&) override {
    if (item == BiUtil::Item::ActivityPvp && change < 0) count -= change;
  }

 private:
  Service<AnalyticsService> service_{this};
};

// Against a person, the server decides. Here the test plays the server's part.
struct DuelOfPeople : Duellist {
  LostPoints lost;
  explicit DuelOfPeople(int32_t streak = 2) {
    Duels().Record()->winstreakCnt = streak;
    Duels().SetOpponent({.playerId = 7, .playerName = "Robin", .levelId = 101}, "http://127.0.0.1:1");
    Duels().Enter().Detach();
    EXPECT_TRUE(Waits([] { return bool(Duel::Current()); }, 3));
    DetectNetSystem::Instance()->Close();  // there is no server
    Play(0.5);
  }
  template <class T>
  void Push(const char* type, const T& message) {
    wire::CommonServerPushPackage package;
    package.set_type(type);
    package.set_data(message.SerializeAsString());
    Duel::Current()->Line()->OnPush(package);
  }
  void Begin() {
    auto duel = Duel::Current();
    wire::PEnterRoomSuccess entered;
    entered.mutable_player_state()->insert({{OwnInfo().playerId, 1}, {7, wire::PLAYER_STATE_LEAVE}});
    Push("PEnterRoomSuccess", entered);
    EXPECT_TRUE(Waits([&] { return duel->Player().Status() == PVPGameStatus::Prepared; }));
    wire::PResLoadComplete ready;
    ready.set_timestamp(int64_t(ServerTime::Get().NowMs()));
    Push("PResLoadComplete", ready);
    EXPECT_TRUE(Waits([&] { return duel->Player().Status() == PVPGameStatus::Play; }));
  }
};

// The opponent has given up at the same moment.
TEST(Duel, WinIsPaidEvenAfterThePlayerHasLeft) {
  DuelOfPeople player;
  player.Begin();
  Duel::Current()->Leave();
  player.Play(0.5);
  EXPECT_FALSE(Duel::Current());
  wire::PBattleOver over;
  wire::CommonServerPushPackage package;
  package.set_type("PBattleOver");
  for (uint64_t winner : {uint64_t(7), OwnInfo().playerId, OwnInfo().playerId}) {
    over.set_winner_id(winner);
    package.set_data(over.SerializeAsString());
    Duels().OnLastWord(package);
    EXPECT_EQ(*Duels().Record()->winstreakCnt, winner == 7 ? 0 : 3);
  }
  EXPECT_EQ(Currency::Get().Amount(kCoins), 500 - Duels().Base().CostCoin + Duels().Base().RewardCoin);
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Duel Rankings"); }, 15));
  player.Play(5);
}

TEST(Duel, ALostStreakCanBeKeptForCoins) {
  DuelOfPeople player;
  player.Begin();
  Duel::Current()->OnVerdict(false, true);
  player.Play(3);
  EXPECT_EQ(*Duels().Record()->winstreakCnt, 0);
  const Vec2 place = player.PixelsOf(*player.Find("Root/ContinueButton"));
  const int64_t coins = Currency::Get().Amount(kCoins);
  // An impatient player goes on tapping at that place, where the offer then appears.
  const auto taps = [&] { return player.TapAt(place), player.Play(0.2), player.Sees("Keep your streak?"); };
  ASSERT_TRUE(player.Waits(taps));
  for (int tap = 0; tap < 5; ++tap) taps();
  EXPECT_TRUE(player.Sees("Keep your streak?"));
  EXPECT_EQ(Currency::Get().Amount(kCoins), coins);
  player.Play(1);
  player.Picture("duel_streak");
  EXPECT_TRUE(player.Tap("Root/YesButton"));
  player.Play(2);
  EXPECT_EQ(*Duels().Record()->winstreakCnt, 2);
  EXPECT_EQ(Currency::Get().Amount(kCoins), coins - Duels().StreakPrice(2));
  EXPECT_TRUE(player.Sees("Duel Rankings"));
}

TEST(Duel, TomorrowIsPromisedOnlyIfTheEventGoesOn) {
  for (int hours : {-1, 1}) {  // from the next day's start to the event's end
    Duellist player;
    auto run = FromCalendar("pvp");
    run.end = ServerTime::Get().NowMs() + CrossDaysModel::Instance()->GetTodayLeftTime() + uint64_t(hours * kHourMs);
    ActivityModel::Instance().Take({run});
    Duels().Record()->matchSucCnt = Duels().Base().DayLimit;
    ASSERT_TRUE(UIViewSystem::Instance()->Open("PvPMatchEntranceView"));
    player.Play(1);
    player.Picture(Format("duel_rests_{0}", hours));
    EXPECT_EQ(player.Sees("That was the last duel. See you soon!"), hours < 0);
    EXPECT_EQ(player.Sees("Root/State2/Tomorrow"), hours > 0);
    EXPECT_FALSE(player.Sees("Ended")) << "the event and its button go on";
    OpenDuelRanks(false, {});
    ASSERT_TRUE(player.Waits([&] { return player.Sees("Duel Rankings"); }));
    player.Play(1);
    player.Picture(Format("duel_ranks_rest_{0}", hours));
    EXPECT_EQ(player.Sees("Root/LevelGroup"), hours > 0) << "no win follows that could bring points";
  }
}

TEST(Duel, AfterTheLastOneTheLadderGivesWayToAFarewell) {
  for (auto [won, streak] : {std::pair{true, 2}, {false, 2}, {false, 0}}) {
    SCOPED_TRACE(Format("won: {0}, streak: {1}", won, streak));
    DuelOfPeople player(streak);
    player.Begin();
    auto run = FromCalendar("pvp");
    run.end = ServerTime::Get().NowMs() + 300'000;
    ActivityModel::Instance().Take({run});
    Duels().Record()->matchSucCnt = Duels().Base().DayLimit;
    Duel::Current()->OnVerdict(won, !won);
    player.Play(3);
    player.Tap("Root/ContinueButton");
    ASSERT_TRUE(player.Waits([&] { return player.Sees("Duel Rankings"); }));
    player.Play(0.5);
    EXPECT_TRUE(player.Sees("Root/LevelGroup")) << "shows what the streak was worth";
    player.Play(5);
    player.Picture(Format("duel_last_{0}_{1}", int(won), streak));
    EXPECT_FALSE(player.Sees("Root/LevelGroup"));
    EXPECT_TRUE(player.Sees("That was the last duel. See you soon!"));
  }
}

// The player has risen since looking at the ranks last.
TEST(Duel, TheFinalPrizeFollowsTheServersRanking) {
  enum Way { ClosesAndReturns, Stays, HasNoNetworkUntilTheEnd };
  for (auto [way, prize] : {std::pair{ClosesAndReturns, 250}, {Stays, 250}, {HasNoNetworkUntilTheEnd, 75}}) {
    SCOPED_TRACE(way);
    Duellist player(0);
    Duels().ranks.List().Detach();
    player.Play(1);
    ASSERT_EQ(Duels().ranks.Known().Own().rank, 17);
    player.told = {true};
    player.silent = true;
    auto run = FromCalendar("pvp");
    run.end = ServerTime::Get().NowMs() - 1;
    ActivityModel::Instance().Take({run});
    OpenDuelRanks(false, {});
    player.Play(2);
    EXPECT_TRUE(player.Tap("Root/ContinueButton"));
    player.Play(1);
    auto& phone = static_cast<ScriptedPlatform&>(Platform::Get());
    phone.Sleep(60'000);
    player.Play(1);
    if (way == ClosesAndReturns) EXPECT_TRUE(player.Tap("Root/CloseButton"));
    player.Play(1);
    EXPECT_EQ(Currency::Get().Amount(kCoins), 0);
    if (way == HasNoNetworkUntilTheEnd) {
      phone.Sleep(Duels().RewardLeftMs() - 2000);
    } else {
      player.silent = false;
      if (way == ClosesAndReturns) OpenDuelRanks(false, {});
      player.Play(2);
      EXPECT_TRUE(player.Tap(way == Stays ? "Root/ContinueButton" : "Root/CloseButton"));
    }
    player.Play(1);
    EXPECT_EQ(Currency::Get().Amount(kCoins), prize);
  }
}

// On a slow network, the server hears of a win only when the ranking is already open.
TEST(Duel, TheOpenRankingShowsALateResult) {
  Duellist player;
  OpenDuelRanks(false, {});
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Duel Rankings"); }));
  player.Play(1);
  EXPECT_TRUE(player.Sees("17"));
  Duels().Report(true);
  player.Play(1);
  EXPECT_FALSE(player.Sees("17")) << "the player has risen to place 4";
}

// Ranks without a row of their own win what the last row has.
TEST(Duel, ALastRowWithoutItemsLeavesNothingToCollect) {
  Duellist player(0);
  Duels().ranks.List().Detach();
  player.Play(1);
  auto run = FromCalendar("pvp");
  run.end = ServerTime::Get().NowMs() - 1;
  const std::string last = R"("RewardIds":[1],"RewardCnts":[75])";
  run.tables.replace(run.tables.find(last), last.size(), R"("RewardIds":[],"RewardCnts":[])");
  ActivityModel::Instance().Take({run});
  EXPECT_FALSE(Duels().HasReward());
}

// A connection that records what is sent.
struct HeardLine : SocketIo {
  static inline Ref<HeardLine> last;
  std::vector<wire::CommonClientPackage> said;
  bool Connected() const override { return true; }
  void Emit(std::string_view) override {}
  void Emit(std::string_view, std::string body, bool, OnAnswer) override {
    wire::CRoomProtocolEntry batch;
    OpenBody(std::string(body), false, ConfigurationController::Instance().APIServerSecret(), body);
    EXPECT_TRUE(batch.ParseFromString(body));
    said.insert(said.end(), batch.packages().begin(), batch.packages().end());
  }
  void Disconnect() override {}
  template <class T>
  std::vector<T> Said() const {
    std::vector<T> messages;
    for (auto& package : said)
      if (package.protocol() == MessageName(T())) messages.emplace_back().ParseFromString(package.payload());
    return messages;
  }
};

struct Line : testing::Test, AccountService {
  decltype(SetSocketOpener(nullptr)) before = SetSocketOpener([](SocketOptions) -> Own<SocketIo> {
    auto line = New<HeardLine>();
    HeardLine::last = line;
    return line;
  });
  ~Line() override { SetSocketOpener(before); }
  LoginStatus Status() const override { return LoginStatus::Login; }
};

// The first operation may be a windmill. The message with the toys' new places has the same number.
TEST_F(Line, OperationsAreNumberedFromZero) {
  DuelOfPeople player;
  Service<AccountService> loggedIn{this};
  ASSERT_TRUE(player.Waits([] { return bool(HeardLine::last); }));
  HeardLine::last->onConnect();
  player.Begin();
  auto duel = Duel::Current();
  Currency::Get().Add(GameConfigManager::Instance()->GetItem(BoostOf(ItemType::Windmill))->ResourceId, 1, {});
  EXPECT_TRUE(duel->Use(ItemType::Windmill));
  player.Play(4);
  player.TapToy([](const Toy&) { return true; });
  player.Play(0.5);
  std::vector<int32_t> frames;
  for (auto& upload : HeardLine::last->Said<wire::CUploadFrames>())
    for (auto& frame : upload.frames()) frames.push_back(frame.frame());
  EXPECT_EQ(frames, (std::vector{0, 1}));
  const auto layouts = HeardLine::last->Said<wire::CSyncLayoutInfo>();
  ASSERT_EQ(layouts.size(), 2u);
  EXPECT_EQ(layouts[1].frame(), 0);

  // The opponent does the same.
  wire::PFrameDataSync done;
  auto& frame = *done.add_frames();
  frame.set_player_id(7);
  auto& command = *frame.add_cmd_list();
  command.set_cmd_type(wire::COMMAND_TYPE_USE_ITEM);
  command.add_params(BoostOf(ItemType::Windmill));
  player.Push("PFrameDataSync", done);
  player.Play(4);
  EXPECT_FALSE(duel->Rival().Ready(ItemType::Windmill));
  wire::PSyncLayoutInfo stirred;
  stirred.set_player_id(7);
  stirred.set_lvl_id(layouts[1].lvl_id());
  *stirred.mutable_items() = layouts[1].items();
  player.Push("PSyncLayoutInfo", stirred);
  player.Play(0.1);
  EXPECT_TRUE(duel->Rival().Ready(ItemType::Windmill)) << "the opponent's windmill is over";
}

// Otherwise the server would find an opponent for a player who has gone.
TEST_F(Line, CancellingBeforeConnectingRequestsNoOpponent) {
  Duellist player;
  Service<AccountService> loggedIn{this};
  ASSERT_TRUE(Duels().Search({}));
  ASSERT_TRUE(player.Waits([] { return bool(HeardLine::last); }));
  Duels().CancelSearch();
  HeardLine::last->onConnect();
  player.Play(0.5);
  EXPECT_TRUE(HeardLine::last->Said<wire::CStartMatch>().empty());
  EXPECT_EQ(HeardLine::last->Said<wire::CCancelMatch>().size(), 1u);
}

TEST_F(Line, AFailedSearchSaysWhy) {
  for (const bool connects : {true, false}) {
    Duellist player;
    Service<AccountService> loggedIn{this};
    UIViewSystem::Instance()->Open("PvPMatchEntranceView");
    player.Play(1);
    ASSERT_TRUE(player.Tap("PlayButton"));
    ASSERT_TRUE(player.Waits([] { return bool(HeardLine::last); }));
    if (connects) HeardLine::last->onConnect();
    player.Play(31);
    EXPECT_EQ(player.Sees("Nobody's around right now. Try again!"), connects);
    EXPECT_EQ(player.Sees("You need an internet connection for this."), !connects);
    EXPECT_FALSE(UIViewSystem::Instance()->Get<NetNoticeView>()) << "the tip would cover it";
  }
}

// Otherwise the server would take the last duel's result for that of the next one.
TEST_F(Line, TheLastResultIsReportedBeforeTheNextSearch) {
  for (const bool answers : {true, false}) {
    Duellist player;
    Service<AccountService> loggedIn{this};
    player.silent = true;
    Duels().Report(true);
    player.Play(40);
    ASSERT_TRUE(Duels().Search({}));
    ASSERT_TRUE(player.Waits([] { return bool(HeardLine::last); }));
    HeardLine::last->onConnect();
    player.Play(0.5);
    auto asked = [] { return HeardLine::last->Said<wire::CStartMatch>().size(); };
    EXPECT_EQ(asked(), 0u);
    player.silent = !answers;
    player.Play(3.5);
    EXPECT_EQ(player.told.size(), size_t(answers));
    EXPECT_EQ(asked(), size_t(answers));
    player.Play(2);
    EXPECT_EQ(asked(), 1u) << "the search doesn't wait for ever";
  }
}

// The player sees that the game is waiting, and the win counts even if the game ends before the server knows of it.
TEST(Duel, AnUnreportedWinIsSentAfterARestart) {
  const std::string kept = testing::TempDir() + "duel_untold";
  for (const char* file : {"", "-wal", "-shm"}) std::filesystem::remove(kept + file);
  {
    Duellist player(500, kept);
    player.silent = true;
    player.Fight();
    player.FindAll();
    player.Play(1);
    EXPECT_FALSE(UIViewSystem::Instance()->Get<WaittingView>());
    player.Play(2);
    EXPECT_TRUE(UIViewSystem::Instance()->Get<WaittingView>());
    EXPECT_TRUE(player.Waits([&] { return player.Sees("Root/ContinueButton"); }, 12));
    EXPECT_FALSE(UIViewSystem::Instance()->Get<WaittingView>());
    EXPECT_TRUE(player.told.empty());
  }
  for (int start = 0; start < 2; ++start) {
    Duellist player(500, kept);
    player.Play(2);
    EXPECT_EQ(player.told, std::vector(size_t(start == 0), true)) << "the win is reported only once";
  }
}

TEST(Duel, AResultIsNotReportedForAnotherSave) {
  Duellist player;
  player.silent = true;
  player.Fight();
  player.FindAll();
  ASSERT_TRUE(player.Waits([] { return Duels().ranks.HasUnconfirmedResults(); }));
  GetStorage<StorageCommon>().playerId = 4711;
  player.silent = false;
  EXPECT_TRUE(player.Waits([] { return !Duels().ranks.HasUnconfirmedResults(); }, 60));
  EXPECT_TRUE(player.told.empty());
}

// The heap of a slow device arrives when the other device has already built its own.
TEST(Duel, BothSidesUseTheLayoutOfTheSlowerDevice) {
  DuelOfPeople player;
  auto duel = Duel::Current();
  duel->OnEnterRoom(true, false);
  EXPECT_TRUE(player.Waits([&] { return duel->Player().Status() == PVPGameStatus::Prepared; }));
  auto places = duel->Player().PlacesInPile();
  std::swap(places[0].at, places[1].at);
  wire::PSyncLayoutInfo layout;
  layout.set_player_id(7);
  for (auto& place : places) {
    auto& item = *layout.add_items();
    item.set_item_id(place.id);
    item.set_game_object_id(place.uid);
    item.mutable_pos()->set_x(place.at.x);
    item.mutable_pos()->set_y(place.at.y);
    item.mutable_pos()->set_z(place.at.z);
  }
  player.Push("PSyncLayoutInfo", layout);
  for (auto* side : {&duel->Player(), &duel->Rival()})
    EXPECT_LT((side->PlacesInPile()[0].at - places[0].at).Length(), 0.01f);
}

// The opponent's level exists only in a newer version, and contains only a few of the toys that have to be found here.
TEST(Duel, UnknownLevelHasAsManyTargetsAsAnyOther) {
  DuelOfPeople player;
  auto duel = Duel::Current();
  wire::PEnterRoomSuccess entered;
  entered.mutable_player_state()->insert({{OwnInfo().playerId, 1}, {7, 1}});
  player.Push("PEnterRoomSuccess", entered);
  const auto& level = duel->Param().layoutCfg;
  wire::PSyncLayoutInfo layout;
  layout.set_player_id(7);
  for (int32_t uid = 1; uid <= 54; ++uid) {
    auto& item = *layout.add_items();
    item.set_item_id(uid <= 48 ? level.NormalItemId[0] : level.TargetItemId[0]);
    item.set_game_object_id(uid);
  }
  player.Push("PSyncLayoutInfo", layout);
  EXPECT_TRUE(player.Waits([&] { return duel->Player().Status() == PVPGameStatus::Prepared; }));
  for (auto* side : {&duel->Player(), &duel->Rival()}) EXPECT_EQ(side->TargetsLeft(), 18);
  for (auto& other : Config::PVPConfigManager::Instance()->LayoutList())
    EXPECT_EQ(other.TargetItemCnt, level.TargetItemCnt) << "the server expects the same number of targets";
}

TEST(Duel, ADuelThatNeverBeginsIsRefunded) {
  DuelOfPeople player;
  EXPECT_LT(Currency::Get().Amount(kCoins), 500);
  Duel::Current()->OnRoomDeleted();
  EXPECT_EQ(Currency::Get().Amount(kCoins), 500);
  EXPECT_EQ(*Duels().Record()->winstreakCnt, 2);
  player.Play(1);
  player.Picture("duel_gone");
  EXPECT_TRUE(player.Tap("OK"));
  EXPECT_TRUE(player.Waits([] { return Main::Game()->IsInDecoration(); }));
  EXPECT_EQ(player.lost.count, 0);
}

// The refund comes immediately, so that it also counts if the player closes the game. But the opponent may just be
// late.
TEST(Duel, ADuelWithoutAnOpponentCostsNothing) {
  for (double comes : {0, 1, 14}) {  // seconds; 0: never
    SCOPED_TRACE(comes);
    DuelOfPeople player;
    const int64_t entry = Duels().Base().CostCoin;
    wire::PEnterRoomSuccess entered;
    entered.mutable_player_state()->insert({{OwnInfo().playerId, 1}, {7, wire::PLAYER_STATE_INIT}});
    player.Push("PEnterRoomSuccess", entered);
    wire::PPlayerStateChange change;
    change.set_player_id(7);
    change.set_state(wire::PLAYER_STATE_NORMAL);
    player.Play(1);
    if (comes == 1) player.Push("PPlayerStateChange", change);
    player.Play(12);
    EXPECT_EQ(Currency::Get().Amount(kCoins), comes == 1 ? 500 - entry : 500);
    if (comes == 14) player.Push("PPlayerStateChange", change);
    Duel::Current()->Leave();
    player.Play(1);
    EXPECT_EQ(Currency::Get().Amount(kCoins), comes ? 500 - entry : 500);
    EXPECT_EQ(*Duels().Record()->winstreakCnt, comes ? 0 : 2);
    EXPECT_EQ(player.lost.count, comes ? 1 : 0);
  }
}

// Nobody came, and the phone slept for longer than the duel could wait. What the server said in the meantime arrives
// after the notice that the duel is over.
TEST(Duel, LateMessagesDoNotUndoARefund) {
  DuelOfPeople player;
  wire::PEnterRoomSuccess entered;
  entered.mutable_player_state()->insert({{OwnInfo().playerId, 1}, {7, wire::PLAYER_STATE_INIT}});
  player.Push("PEnterRoomSuccess", entered);
  player.Play(12);
  ASSERT_EQ(Currency::Get().Amount(kCoins), 500);
  static_cast<ScriptedPlatform&>(Platform::Get()).Sleep(60'000);
  player.Play(6);
  ASSERT_TRUE(player.Sees("OK"));
  wire::PPlayerStateChange change;
  change.set_player_id(7);
  change.set_state(wire::PLAYER_STATE_LEAVE);
  player.Push("PPlayerStateChange", change);
  wire::PBattleOver over;
  over.set_winner_id(OwnInfo().playerId);
  player.Push("PBattleOver", over);
  player.Play(1);
  EXPECT_EQ(Currency::Get().Amount(kCoins), 500);
  EXPECT_EQ(*Duels().Record()->winstreakCnt, 2);
  player.Tap("OK");
  player.Play(1);
  EXPECT_FALSE(Duel::Current());
  EXPECT_EQ(player.lost.count, 0);
}

TEST(Duel, AnUndecidedDuelIsRefunded) {
  DuelOfPeople player;
  player.Begin();
  auto duel = Duel::Current();
  player.FindAll();
  EXPECT_EQ(duel->Player().Status(), PVPGameStatus::WaitServer);
  EXPECT_LT(Currency::Get().Amount(kCoins), 500);
  constexpr int32_t kBrooms = 1002;
  Currency::Get().Add(kBrooms, 2, {});
  duel->Player().Used(12);
  EXPECT_EQ(Currency::Get().Amount(kBrooms), 1);
  duel->OnRoomDeleted();
  EXPECT_EQ(Currency::Get().Amount(kCoins), 500);
  EXPECT_EQ(Currency::Get().Amount(kBrooms), 2);
  EXPECT_EQ(*Duels().Record()->winstreakCnt, 2);
}

TEST(Duel, ReturningAfterTheEndShowsTheResult) {
  for (bool verdict : {true, false}) {
    DuelOfPeople player;
    player.Begin();
    static_cast<ScriptedPlatform&>(Platform::Get()).Sleep(600'000);
    player.Play(2);  // the connection comes back
    EXPECT_TRUE(Duel::Current()->Player().GetBoard().Touch().asleep);
    EXPECT_FALSE(Duel::Current()->Use(ItemType::Windmill));
    if (verdict) Duel::Current()->OnVerdict(true, false);
    player.Play(6);
    EXPECT_TRUE(player.Sees(verdict ? "You win!" : "A draw"));
    EXPECT_EQ(player.Sees("Your opponent has left."), verdict) << "the player has won without finding everything";
    EXPECT_EQ(Currency::Get().Amount(kCoins), 500 - Duels().Base().CostCoin + verdict * Duels().Base().RewardCoin);
  }
}

TEST(Duel, WarnsAboutANearlyFullBarAndReportsLeaving) {
  Duellist player;
  Duels().ranks.List().Detach();
  auto duel = player.Fight();
  constexpr int32_t kBrooms = 1002;
  Currency::Get().Add(kBrooms, 1, {});
  player.Tap("Prop/Broom");
  EXPECT_TRUE(player.Sees("Your tray is empty."));
  EXPECT_EQ(Currency::Get().Amount(kBrooms), 1);
  const int32_t fan = GameConfigManager::Instance()->GetItem(BoostOf(ItemType::Windmill))->ResourceId;
  Currency::Get().Cost(fan, int32_t(Currency::Get().Amount(fan)), {});
  player.Tap("Fan");
  player.Play(1);
  EXPECT_TRUE(player.Sees("DuelPurse/Coins/CountText")) << "the player's coins are shown beside the offer";
  player.Tap("Root/CloseButton");
  player.Play(0.5);
  auto warns = [&] { return player.Find("TagGroup/BG")->Position().y > -1; };
  std::vector<int32_t> kinds;
  auto& bar = duel->Player().GetBoard().GetBar();
  while (bar.Toys().size() < 6) {
    EXPECT_FALSE(warns());
    player.TapToy([&](const Toy& toy) { return std::ranges::count(kinds, toy.Id()) < 2; });
    player.Play(0.4);
    kinds.clear();
    for (auto& toy : bar.Toys()) kinds.push_back(toy->Id());
  }
  EXPECT_TRUE(warns());
  player.Picture("duel_nearly_full");
  EXPECT_EQ(ChangedByANap(player), "");
  Platform::Get().BackPressed();
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("Leave the duel?"));
  for (int taps = 0; taps < 2; ++taps) player.Tap("LeaveButton"), player.Play(0.2);  // as if toys were there
  ASSERT_TRUE(Duel::Current());
  player.Play(0.5);
  player.Tap("LeaveButton");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("-1"); }, 15)) << "the ranking shows how the point is lost";
  EXPECT_EQ(player.told, std::vector{false});
}

// The first frame may stay on the screen for a while, because home is built in it.
TEST(Duel, HomeIsCompleteFromItsFirstFrameOn) {
  Duellist player;
  GoHome(FsmStateType::Non);
  player.Play(1);
  auto duel = player.Fight();
  const Ref<Node> board = duel->Player().GetBoard().node();
  duel->Leave();
  EXPECT_FALSE(board && board->Active()) << "it would cover the home world";
  player.Play(0.01);
  EXPECT_FALSE(*UIRoot::Instance().mUICamera->clears) << "the screens would erase the home world";
}

TEST(Duel, GoesOnIfTheConnectionBreaksWhileThePlayerTaps) {
  DuelOfPeople player;
  player.Begin();
  DetectNetSystem::Instance()->Open(ESessionType::EST_C2Fight, "&key.UI_POPUP_EXIT_BUTTON_Exit",
                                    {Duel::Current().get(), [] { Duel::Current()->Leave(); }});
  ASSERT_TRUE(player.Waits([] { return bool(UIViewSystem::Instance()->Get<NetNoticeView>()); }, 60));
  player.Play(0.7);
  player.Tap("NoButton");  // as if a toy were there
  player.Play(0.3);
  Platform::Get().BackPressed();
  player.Play(1);
  EXPECT_TRUE(Duel::Current());
}

// The opponent has found the last toy in the last second, and the news is on its way. Without any news it is a draw,
// long before the notice that such a duel doesn't exist.
TEST(Duel, WaitsForTheServersVerdictBeforeADraw) {
  for (bool verdict : {true, false}) {
    DuelOfPeople player;
    player.Begin();
    EXPECT_TRUE(player.Waits([] { return Duel::Current()->LeftSeconds() <= 0; }, 200));
    player.Play(3);
    if (verdict) Duel::Current()->OnVerdict(false, true);
    player.Play(1.7);
    EXPECT_TRUE(player.Sees(verdict ? "Not this time" : "A draw"));
  }
}

// The device has heard the server's time late, so for it the duel begins in the future.
TEST(Duel, CountsDownEvenIfTheDeviceClockIsBehind) {
  for (int64_t behind : {0, 1'500}) {
    SCOPED_TRACE(behind);
    DuelOfPeople player;
    auto duel = Duel::Current();
    wire::PEnterRoomSuccess entered;
    entered.mutable_player_state()->insert({{OwnInfo().playerId, 1}, {7, wire::PLAYER_STATE_LEAVE}});
    player.Push("PEnterRoomSuccess", entered);
    EXPECT_TRUE(player.Waits([&] { return duel->Player().Status() == PVPGameStatus::Prepared; }));
    wire::PResLoadComplete ready;
    ready.set_timestamp(int64_t(ServerTime::Get().NowMs()) + behind);
    player.Push("PResLoadComplete", ready);
    player.Play(2);
    EXPECT_TRUE(player.Sees("Root/Number"));
    EXPECT_EQ(duel->Player().Status(), PVPGameStatus::Countdown);
    player.Play(2);
    EXPECT_EQ(duel->Player().Status(), PVPGameStatus::Play);
  }
}

TEST(Duel, LostConnectionPausesBothBoardsAndWinPaysOnce) {
  DuelOfPeople player;
  player.Begin();
  auto duel = Duel::Current();
  duel->Hold(true);
  auto any = [](const Toy&) { return true; };
  player.TapToy(any);
  player.Play(0.5);
  EXPECT_TRUE(duel->Player().GetBoard().GetBar().Toys().empty()) << "the connection is down";
  wire::PFrameDataSync done;
  auto& frame = *done.add_frames();
  frame.set_player_id(7);
  frame.set_frame(1);
  frame.add_cmd_list()->add_params(5);
  player.Push("PFrameDataSync", done);
  player.Play(0.5);
  EXPECT_TRUE(duel->Rival().GetBoard().GetBar().Toys().empty());
  duel->Hold(false);
  player.TapToy(any);
  player.Play(0.5);
  EXPECT_EQ(duel->Player().GetBoard().GetBar().Toys().size(), 1u);
  EXPECT_EQ(duel->Rival().GetBoard().GetBar().Toys().size(), 1u) << "the opponent's missed move is played";
  for (int i = 0; i < 2; ++i) duel->OnVerdict(true, false);
  duel->OnRoomDeleted();
  EXPECT_EQ(Currency::Get().Amount(kCoins), 500 - Duels().Base().CostCoin + Duels().Base().RewardCoin);
  player.Play(3);
  EXPECT_TRUE(player.Sees("You win!"));
  EXPECT_TRUE(player.told.empty()) << "the server already knows the result";
}

}  // namespace
