#include "core/events/match.h"
#include "config/game_system_config_manager.h"
#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "economy/unlimit_item_model.h"
#include "engine/data/preferences.h"
#include "engine/object/loop.h"
#include "engine/physics/physics.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/level/match.h"
#include "modes/match/screens/prepare_view.h"
#include "net/api_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "storage/global.h"
#include "tests/modes/match/match_player.h"
#include "tests/play/nap.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

// Each letter is a kind of toy. `left` is what lies in the bar after the taps.
TEST(Bar, GroupsToysByKindAndRemovesTriples) {
  MatchPlayer player(3);
  auto match = player.Start();
  std::map<char, int32_t> ids;
  for (char letter : std::string("ABCDEFGH")) ids[letter] = 1 + letter - 'A';
  struct Case {
    const char *taps, *left;
    bool room;
  };
  for (auto [taps, left, room] :
       {Case{"ABBC", "ABBC", true}, Case{"ABBCB", "AC", true}, Case{"ABA", "AAB", true}, Case{"AABCDEA", "BCDE", true},
        Case{"ABCDEFG", "ABCDEFG", false}, Case{"AAABBB", "", true}}) {
    Bar bar(7);
    for (char letter : std::string(taps)) bar.Take(match->GetBoard().Add(ids[letter]));
    std::string seen;
    for (auto& toy : bar.Toys()) seen += char('A' + toy->Id() - 1);
    EXPECT_EQ(seen, left) << taps;
    EXPECT_EQ(bar.HasRoom(), room) << taps;
  }
}

struct MatchTest : testing::Test, Object {
  std::vector<std::string> heard;
  void Hear(const char* name) {
    EventDispatcher::Instance().AddEventListener(name,
                                                 {this, [this, name](const BaseEvent&) { heard.push_back(name); }});
  }
};

TEST_F(MatchTest, TheFirstLevelsAreWonByTouch) {
  for (auto* name : {EventName::TMATCH_GAME_ENTER, EventName::TMATCH_GAME_CREATE, EventName::TMATCH_GAME_START,
                     EventName::TMATCH_GAME_WIN})
    Hear(name);
  for (int level = 1; level <= 3; ++level) {
    MatchPlayer player(level);
    heard.clear();
    auto match = player.Start();
    auto data = match->Data();
    player.Win();
    EXPECT_TRUE(data->win) << level;
    // The win counts from the last toy on, even if the game is killed now.
    EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, level + 1);
    EXPECT_EQ(GetStorage<StorageTMatch>().mainLevelFailCnt, 0);
    auto kept = TMatchLevelData::FromJson(Preferences::Get().GetText("TMatchLevelResultData"));
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->level, level);
    EXPECT_GT(data->stars, 0);
    EXPECT_EQ(heard, (std::vector<std::string>{EventName::TMATCH_GAME_ENTER, EventName::TMATCH_GAME_CREATE,
                                               EventName::TMATCH_GAME_START, EventName::TMATCH_GAME_WIN}));
  }
}

TEST_F(MatchTest, StatisticsIncludeTheLastToysTaken) {
  using Level = brimwell_bi::BiEventBrimwell::LevelInfo;
  struct Told : AnalyticsService {
    std::vector<Level> levels;
    void SendEvent(const google::protobuf::Message& payload) override {
      if (auto* level = dynamic_cast<const Level*>(&payload)) levels.push_back(*level);
    }
    Service<AnalyticsService> service{this};
  };
  MatchPlayer player(3);
  Told told;
  player.Start();
  player.Win();
  ASSERT_EQ(told.levels.size(), 2u);
  EXPECT_EQ(told.levels[1].remove_thing_count(), told.levels[0].left_goal_count())
      << "all toys that were taken are goals";
}

TEST_F(MatchTest, ClockStopsWhileHeldFrozenOrPaused) {
  MatchPlayer player(3);
  auto match = player.Start();
  auto passes = [&] {
    float before = match->Data()->LastTimes;
    player.Play(1);
    return before - match->Data()->LastTimes;
  };
  EXPECT_NEAR(passes(), 1, 0.1f);
  {
    auto held = match->HoldClock(), twice = match->HoldClock();
    held.Release();
    EXPECT_EQ(passes(), 0);
  }
  match->Rules().Freeze(0.5f);
  EXPECT_NEAR(passes(), 0.5f, 0.1f);
  match->Rules().AddTime(10);
  EXPECT_NEAR(passes(), 1, 0.1f);
  EXPECT_EQ(ChangedByANap(player), "");
  EXPECT_EQ(passes(), 0);
}

// Some phones reserve a strip at the lower edge of the screen.
TEST_F(MatchTest, TheBarStaysAboveTheBoosters) {
  const auto apart = [](float strip) {  // in pixels
    MatchPlayer player(3, {.save = [strip] {
                         const float part = strip / ScreenSize().y;
                         Platform::Get().safeArea = {0, part, 1, 1 - part};
                       }});
    const auto place = player.Start()->GetBoard().GetTray().Place();
    const float unit = ScreenSize().y / UIRoot::Instance().RootHeight();
    return place.bar.y * unit + ScreenSize().y / 2 - player.PixelsOf(*player.Find("PropGroup")).y;
  };
  const float usual = apart(0);
  EXPECT_GT(usual, 0);
  EXPECT_NEAR(apart(40), usual, 1);
}

// A window may be maximised at home, and a phone may be folded during a level.
TEST_F(MatchTest, BoardFitsTheScreenAfterItsSizeChanges) {
  const auto tray = [](float larger) {
    MatchPlayer player(3, {.save = [larger] { SetScreenSize(ScreenSize() * larger); }});
    return player.Start()->GetBoard().GetTray().Place().tray;
  };
  EXPECT_EQ(tray(2), tray(1));

  MatchPlayer player(30, {.save = [] { SetScreenSize({1104, 1200}); }});
  auto& board = player.Start()->GetBoard();
  SetScreenSize({520, 1200});
  player.Play(0.2);
  int32_t lost = 0;
  for (auto& toy : board.Toys()) {
    const float x = board.GetTray().GetCamera()->WorldToScreen(toy->node()->WorldPosition()).x;
    lost += x < 0 || x > ScreenSize().x;
  }
  EXPECT_EQ(lost, 0) << "no toy may lie outside the screen";
}

TEST_F(MatchTest, EachFingerTakesItsOwnToyOnlyOnce) {
  MatchPlayer player(3);
  auto match = player.Start();
  auto& bar = match->GetBoard().GetBar();
  Vec2 first, second;
  auto one = player.SeenToy([](auto&) { return true; }, &first);
  auto other = player.SeenToy([&](auto& toy) { return &toy != one.get(); }, &second);
  Touches::SetSeveralFingers(true);
  auto finger = [&](int which, TouchPhase phase, Vec2 at) {
    Touches::Feed({which, phase, at});
    Step(0.02);
  };
  finger(1, TouchPhase::Began, first);
  finger(2, TouchPhase::Began, second);
  finger(1, TouchPhase::Ended, first);
  EXPECT_EQ(bar.Toys(), (std::vector{one}));
  finger(2, TouchPhase::Ended, second);
  finger(1, TouchPhase::Began, first);
  finger(1, TouchPhase::Ended, first);
  EXPECT_EQ(std::count(bar.Toys().begin(), bar.Toys().end(), one), 1);
  EXPECT_EQ(std::count(bar.Toys().begin(), bar.Toys().end(), other), 1);
  // A finger that slides off the pile takes nothing.
  size_t before = bar.Toys().size();
  auto third = player.SeenToy([](auto&) { return true; }, &first);
  ASSERT_TRUE(third);
  finger(1, TouchPhase::Began, first);
  finger(1, TouchPhase::Moved, {2, first.y});
  finger(1, TouchPhase::Ended, {2, first.y});
  EXPECT_EQ(bar.Toys().size(), before);
}

// Coins and boosters, as long as the test lasts.
struct Purse : CurrencyService {
  std::map<int32_t, int64_t> owned{{201, 2000}, {301, 5}, {1001, 2}, {1002, 2}, {1003, 1}, {1004, 1}, {1005, 1}};
  int64_t Amount(int32_t resource) const override {
    auto found = owned.find(resource);
    return found == owned.end() ? 0 : found->second;
  }
  void Add(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs&) override {
    owned[resource] += amount;
  }
  bool Cost(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs&) override {
    if (Amount(resource) < amount) return false;
    owned[resource] -= amount;
    return true;
  }
  int32_t MainLevel() const override { return GetStorage<StorageTMatch>().mainLevel; }
  Service<CurrencyService> service{this};
};

TEST_F(MatchTest, LevelContinuesForCoinsOrEndsWhenGivenUp) {
  MatchPlayer player(3);
  Purse purse;
  auto match = player.Start();
  EXPECT_EQ(purse.owned[301], 4);
  match->Rules().AddTime(0.5f - match->Data()->LastTimes);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Out of time!"); }));
  player.Play(1);
  player.Picture("timeout");
  player.Tap("Root/PlayButton");
  player.Play(1);
  EXPECT_EQ(purse.owned[201], 1100);
  EXPECT_NEAR(match->Data()->LastTimes, 60, 1.5f) << "the window promised a minute";
  EXPECT_EQ(match->continues, 1);
  EXPECT_FALSE(match->Rules().Settled());
  match->Rules().AddTime(0.5f - match->Data()->LastTimes);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Out of time!"); }));
  player.Play(1);
  EXPECT_TRUE(player.Sees("15s")) << "the second offer adds 15 seconds of frost";
  player.Tap("Root/PlayButton");  // costs 1500 coins, which the player doesn't have
  EXPECT_EQ(purse.owned[201], 1100);
  player.Play(0.8);
  player.Tap("Root/CloseButton");  // of the shop, which offers what is missing
  player.Play(0.8);
  for (int taps = 0; taps < 2; ++taps) player.Tap("Root/CloseButton");
  player.Play(0.6);
  EXPECT_TRUE(player.Sees("You could still win:")) << "a double tap doesn't give up the level";
  player.Tap("Root/CloseButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Not this time"); }));
  EXPECT_TRUE(match->Rules().Settled());
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 3);
  player.Play(0.5);
  player.Picture("failed");
  player.Tap("Try again");
  player.Tap("Try again");
  ASSERT_TRUE(
      player.Waits([&] { return Match::Current() && Match::Current() != match && Match::Current()->Rules().Begun(); }));
  EXPECT_EQ(purse.owned[301], 3) << "a double tap on the button costs only one life";
  EXPECT_EQ(Match::Current()->Data()->attempt, 2);
  player.Play(1.5);
  EXPECT_TRUE(player.TapToy([](auto&) { return true; }));
  EXPECT_EQ(Match::Current()->GetBoard().GetBar().Toys().size(), 1u) << "the new level's toys can be tapped";
  player.Win();
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 4);
}

// The toy of a lesson may lie below others. So it is moved up, and any tap in the lit area takes it.
TEST_F(MatchTest, LessonsPointAtAToyThatCanBeTaken) {
  for (auto [level, lesson, item] : {std::tuple{14, "GUIDE_121", "22"}, {15, "GUIDE_122", "23"}}) {
    MatchPlayer player(level,
                       {.save = [lesson = lesson] { GetStorage<StorageGlobal>().guide.guideFinished.Remove(lesson); }});
    auto& guides = *GuideSubSystem::Instance();
    Main::Game()->Fsm().ChangeState(FsmStateType::TripleMatch, player.param, true);
    Ref<Node> target;
    ASSERT_TRUE(
        player.Waits([&] { return bool(target = guides.GetTarget(GuideTargetType::MatchItemGlodenHatter, item)); }));
    auto& board = Match::Current()->GetBoard();
    auto toy = board.ToyOf(target);
    toy->ShowFaceUp({0, 1, 0});
    for (int i = 1; i <= 3; ++i)
      player.SeenToy([](auto& other) { return !other.Row().BoosterId; })
          ->ShowFaceUp(Vec3{0, 1, 0} + Vec3{0, 1.1f, -0.4f} * float(i));
    auto place = [&] { return board.GetTray().GetCamera()->WorldToScreen(toy->node()->WorldPosition()).xy(); };
    EXPECT_NE(board.At(place()), toy);
    ASSERT_TRUE(player.Waits([&] { return guides.IsShowingGuide(); }));
    player.Play(0.7);
    player.Picture(std::string("toy_of_") + lesson);
    EXPECT_EQ(board.At(place()), toy) << lesson;
    player.TapAt(place() + Vec2{0, 50});
    EXPECT_FALSE(toy && toy->InPile()) << lesson;
    player.Play(1);
    EXPECT_FALSE(guides.IsShowingGuide()) << lesson;
  }
}

TEST_F(MatchTest, FirstLessonsTeachATripleInAnyPile) {
  MatchPlayer player(1, {.save = [] {
                       for (const char* lesson : {"GUIDE_101", "GUIDE_102", "GUIDE_103"})
                         GetStorage<StorageGlobal>().guide.guideFinished.Remove(lesson);
                     }});
  for (int32_t& count : player.param->layoutCfg.TargetItemCnt) count += 3;
  auto match = player.Start();
  EXPECT_EQ(player.TakeFaults(), 1) << "the author hears that the toys don't lie in rows";
  for (int taps = 0; taps < 3; ++taps) EXPECT_TRUE(player.Waits([&] { return player.FollowsLesson(); }, 5)) << taps;
  player.Play(2);
  EXPECT_EQ(match->GetBoard().GetBar().Matched(), 3);
  EXPECT_TRUE(GuideSubSystem::Instance()->IsFinished("GUIDE_103"));
}
TEST_F(MatchTest, LeavingLosesTheLevelAndStayingResumesIt) {
  MatchPlayer player(3);
  auto match = player.Start();
  player.Tap("Root/TOPGroup/Halt");
  player.Play(0.5);
  const float before = match->Data()->LastTimes;
  player.Play(1);
  EXPECT_EQ(match->Data()->LastTimes, before);
  player.Tap("Quit");
  player.Play(0.5);
  player.Picture("quit");
  player.Tap("Keep playing");
  player.Play(0.5);
  EXPECT_LT(match->Data()->LastTimes, before);
  player.Tap("Root/TOPGroup/Halt");
  player.Play(0.5);
  player.Tap("Quit");
  player.Play(0.5);
  player.Tap("Leave");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Not this time"); }));
  EXPECT_TRUE(match->Rules().Settled());
}

TEST_F(MatchTest, AFullBarOffersToMakeRoom) {
  MatchPlayer player(15);
  Purse purse;
  auto match = player.Start();
  auto& bar = match->GetBoard().GetBar();
  while (!bar.Full()) match->GetBoard().Take({player.SeenToy([&](auto& toy) { return bar.CountOf(toy.Id()) == 0; })});
  ASSERT_TRUE(player.Waits([&] { return player.Sees("The tray is full!"); }));
  const int64_t coins = purse.owned[201];
  for (auto* meantAToy : {"Root/PlayButton", "Root/CloseButton"}) player.Tap(meantAToy);
  player.Play(0.6);
  player.Tap("Root/PlayButton");  // still meant for a toy
  player.Play(0.4);
  EXPECT_EQ(purse.owned[201], coins);
  EXPECT_FALSE(player.Sees("You could still win:"));
  player.Tap("Root/PlayButton");
  EXPECT_TRUE(player.Waits([&] { return bar.Toys().empty(); }));
  player.Play(2);
  EXPECT_EQ(purse.owned[1002], 2) << "the broom was paid with coins, not taken from the stock";
  for (auto& toy : match->GetBoard().Toys()) EXPECT_TRUE(toy->InPile());
  // Toys that were given back are missing again.
  for (auto& goal : match->Rules().Goals())
    for (size_t i = 0; i < match->Data()->layoutCfg.TargetItemId.size(); ++i)
      if (match->Data()->layoutCfg.TargetItemId[i] == goal.toy->Id)
        EXPECT_EQ(goal.left, match->Data()->layoutCfg.TargetItemCnt[i]);
}

// However hastily a player taps, no goal may ask for toys that don't exist, and players who pay can always play on.
TEST_F(MatchTest, AHurriedPlayerNeverMakesALevelUnwinnable) {
  Random chance(7);
  int continues = 0;
  for (int level : {12, 19, 34}) {
    MatchPlayer player(level);
    Purse purse;
    for (auto& [id, count] : purse.owned) count = 100000;
    auto match = player.Start();
    auto& board = match->GetBoard();
    for (int round = 0; round < 60 && !match->Rules().Settled(); ++round) {
      for (int taps = chance.Range(1, 6); taps > 0; --taps) {
        std::vector<Ref<Toy>> free;
        for (auto& toy : board.Toys())
          if (toy->InPile() && !toy->Row().BoosterId) free.push_back(toy);
        auto begun = std::ranges::find_if(free, [&](auto& toy) { return board.GetBar().CountOf(toy->Id()) > 0; });
        const bool pairs = begun != free.end() && chance.Range(0, 3) > 0;
        if (!free.empty()) board.Take({pairs ? *begun : free[size_t(chance.Range(0, int32_t(free.size())))]});
        if (chance.Range(0, 5) == 0) match->GetBoosters().Use(chance.Range(11, 15));
        if (chance.Range(0, 12) == 0) match->Rules().AddTime(0.05f - match->Rules().Time());
        player.Play(chance.Range(0.02f, 0.3f));
      }
      player.Play(1.5);
      if (player.Sees("Out of time!") || player.Sees("The tray is full!")) {
        player.Play(1);  // an earlier tap would count as one on a toy
        player.Tap("Root/PlayButton");
        player.Play(1.5);
        ++continues;
        ASSERT_FALSE(board.GetBar().Full()) << "paying to continue must make room in the bar";
        ASSERT_GT(match->Rules().Time(), 15);
      }
      for (auto& goal : match->Rules().Goals())
        if (!match->Rules().Settled())
          ASSERT_EQ(std::max(goal.left, 0), board.CountInPile(goal.toy->Id)) << "level " << level << " round " << round;
    }
  }
  EXPECT_GT(continues, 5);
}

TEST_F(MatchTest, TakingTheLastToyAsTimeRunsOutWins) {
  MatchPlayer player(3);
  Purse purse;
  auto match = player.Start();
  auto& board = match->GetBoard();
  std::vector<Ref<Toy>> goals;
  for (auto& toy : board.Toys())
    if (match->Rules().IsGoal(toy->Id())) goals.push_back(toy);
  auto last = goals.back();
  goals.pop_back();
  for (auto& toy : goals) board.Take({toy});
  match->Rules().AddTime(0.01f - match->Rules().Time());
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Out of time!"); }));
  board.Take({last});
  EXPECT_TRUE(match->Data()->win);
  player.Play(1);
  EXPECT_FALSE(player.Sees("Out of time!"));
  EXPECT_EQ(purse.owned[201], 2000);
}

TEST_F(MatchTest, BoostersReduceTheStockAndTakeEffect) {
  MatchPlayer player(15);
  Purse purse;
  auto match = player.Start();
  auto& board = match->GetBoard();
  auto left = [&] {
    int32_t sum = 0;
    for (auto& goal : match->Rules().Goals()) sum += goal.left;
    return sum;
  };
  player.Tap("Root/PropGroup/Prop/Broom");
  EXPECT_TRUE(player.Sees("Your tray is empty."));
  EXPECT_EQ(purse.owned[1002], 2);
  int32_t before = left();
  player.Tap("Root/PropGroup/Prop/Adsorb");
  player.Play(0.3);
  EXPECT_EQ(left(), before - 3);
  EXPECT_EQ(purse.owned[1001], 1);
  player.Play(1);
  float time = match->Data()->LastTimes;
  const Vec2 freeze = player.PixelsOf(*player.Find("Root/PropGroup/Prop/Frozen"));
  for (int taps = 0; taps < 2; ++taps) player.TapAt(freeze);
  player.Play(5);
  EXPECT_FALSE(player.Sees("Root/Offers/BuyButton")) << "a double tap must not offer more boosters";
  EXPECT_NEAR(match->Data()->LastTimes, time, 0.2f);
  player.Tap("Root/PropGroup/Prop/Frozen");  // one is still running, and there isn't another
  EXPECT_EQ(purse.owned[1004], 0);
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("Root/Offers/BuyButton"));
  player.Tap("Root/CloseButton");
  player.Play(0.5);
  size_t toys = board.Toys().size();
  EXPECT_TRUE(match->GetBoosters().Use(14));  // lightning: removes three triples that aren't goals
  before = left();
  player.Play(4);
  EXPECT_EQ(board.Toys().size(), toys - 9);
  EXPECT_EQ(left(), before);
  EXPECT_FALSE(match->GetBoosters().Use(14));
}

TEST_F(MatchTest, ChosenBoostsWaitUntilThePauseEnds) {
  MatchPlayer player(15, {.save = [] { GetStorage<StorageTMatch>().levelBoost.useLighting = true; }});
  Purse purse;
  Main::Game()->Fsm().ChangeState(FsmStateType::TripleMatch, player.param, true);
  ASSERT_TRUE(player.Waits([] { return Match::Current() && Match::Current()->Rules().Begun(); }));
  player.Tap("Root/TOPGroup/Halt");
  player.Play(3);
  EXPECT_EQ(purse.owned[1005], 1);
  player.Tap("Resume");
  player.Play(3);
  EXPECT_EQ(purse.owned[1005], 0);
}

TEST_F(MatchTest, FrostDisappearsWhenTheLevelEnds) {
  MatchPlayer player(15);
  Purse purse;
  auto match = player.Start();
  player.Tap("Root/PropGroup/Prop/Frozen");
  player.Play(1);
  EXPECT_TRUE(player.Sees("UITMatchMain(Clone)/Frost"));
  match->Win();
  player.Play(0.1);
  EXPECT_TRUE(match->Rules().Frozen());
  EXPECT_FALSE(player.Sees("UITMatchMain(Clone)/Frost"));
}

TEST_F(MatchTest, DebugOptionRunsOutTheClock) {
  MatchPlayer player(15);
  auto match = player.Start();
  ASSERT_GT(match->Data()->LastTimes, 60);
  EXPECT_TRUE(PressDebugOption("CurLevelTimeOut"));
  player.Play(1);
  EXPECT_TRUE(player.Sees("Out of time!"));
}

TEST_F(MatchTest, ToysSettleSoonAfterTheWindmill) {
  // In a larger heap, a few toys may still roll down. Their number varies from shake to shake.
  constexpr int kShakes = 5;
  for (auto [level, rolling] : {std::pair(20, 2), {60, 4}}) {
    SCOPED_TRACE(level);
    MatchPlayer player(level);
    auto& toys = player.Start()->GetBoard().Toys();
    auto moving = [&] {
      return std::ranges::count_if(toys, [](auto& toy) { return toy->GetBody()->Velocity().Length() > 1; });
    };
    ptrdiff_t sum = 0;
    for (int i = 0; i < kShakes; ++i) {
      player.Play(1);
      Match::Current()->GetBoard().ShuffleAll();
      player.Play(0.3);
      EXPECT_GT(moving(), 50);
      player.Play(1.2);
      sum += moving();
    }
    EXPECT_LE(sum, rolling * kShakes);
  }
}

// Toys that the broom has thrown fly above the others, where the wind could catch them.
TEST_F(MatchTest, AWindmillBlowsNothingOutOfTheTray) {
  MatchPlayer player(20);
  auto& board = player.Start()->GetBoard();
  auto& bar = board.GetBar();
  const auto tray = board.GetTray().Bounds();
  const auto out = [&](Vec3 at) { return (at - tray.Clamped(at)).Length() > 0.1f; };  // thin toys sink into a wall
  for (int round = 0; round < 8; ++round) {
    while (bar.Toys().size() < 6)
      board.Take({player.SeenToy([&](auto& toy) { return !toy.Row().BoosterId && bar.CountOf(toy.Id()) == 0; })});
    player.Play(0.5);
    board.EmptyBar();
    player.Play(0.03 * (round + 1));
    board.ShuffleAll();
    for (int i = 0; i < 60; ++i) {
      player.Play(0.05);
      for (auto& toy : board.Toys())
        if (toy->InPile() && !toy->Flies()) ASSERT_FALSE(out(toy->node()->WorldPosition())) << round << " after " << i;
    }
  }
}

// On such a phone, a frame lasts longer than its physics steps. Toys that the broom drops too early fall beside the
// tray.
TEST_F(MatchTest, BroomThrowsIntoTheTrayEvenAtLowFrameRates) {
  constexpr double kSlow = 0.25;
  MatchPlayer player(20);
  auto& board = player.Start()->GetBoard();
  const auto& bar = board.GetBar();
  while (bar.Toys().size() < 6)
    board.Take({player.SeenToy([&](auto& toy) { return !toy.Row().BoosterId && bar.CountOf(toy.Id()) == 0; })});
  player.Play(0.5);
  const auto thrown = bar.Toys();
  auto tray = board.GetTray().Bounds();
  const Vec3 pressed{0.2f, 0.2f, 0.2f};  // other toys may press one this far into a wall
  tray.low -= pressed, tray.high += pressed;
  board.EmptyBar();
  for (int frame = 0; frame < 12; ++frame) {
    Step(kSlow);
    for (auto& toy : thrown) ASSERT_TRUE(toy->Flies() || tray.Contains(toy->node()->WorldPosition())) << frame;
  }
  for (auto& toy : thrown) EXPECT_FALSE(toy->Flies());
}

TEST_F(MatchTest, ASpecialLevelHasCombosAndMysteriesAndCostsNoLife) {
  MatchPlayer player(30);
  Purse purse;
  auto& special = GameSystemConfigManager::Instance()->SpecialLevelList().front();
  player.param->level = special.Id;
  player.param->playType = TMatchPlayType::SpecialLevel;
  player.param->layoutCfg = *TMatchActivityConfigManager::Instance()->GetLayout(special.LayoutID);
  player.param->comboDatas = {{0, 3, 5, 22, 1, true}, {1, 2, 5, 23, 1, true}};
  player.param->unknownElementCfg = &GameSystemConfigManager::Instance()->UnknownElementList().front();
  auto match = player.Start();
  EXPECT_EQ(purse.owned[301], 5);
  auto& board = match->GetBoard();
  player.Picture("special");
  // Three at once complete the first stage, and its lightning strikes.
  size_t toys = board.Toys().size();
  const int32_t kind = match->Data()->layoutCfg.NormalItemId[0];
  std::vector<Ref<Toy>> three;
  for (auto& toy : board.Toys())
    if (three.size() < 3 && toy->InPile() && toy->Id() == kind) three.push_back(toy);
  board.Take(three);
  EXPECT_EQ(match->GetCombo()->Stage().id, 1);
  player.Play(0.1);
  EXPECT_TRUE(player.Sees("3/3")) << "the completed stage stays visible for a moment";
  player.Play(3.9);
  EXPECT_LT(board.Toys().size(), toys - 3) << "the lightning removes toys, although struck mystery toys release others";
  EXPECT_EQ(purse.owned[1005], 1) << "a combo's lightning doesn't use up the player's own";
  // The lightning has counted, too. After a pause, the stage starts again.
  board.Take({player.SeenToy([](auto&) { return true; })});
  player.Play(6);
  EXPECT_EQ(match->GetCombo()->Count(), 0);
  // Three mystery toys release what they contain.
  three.clear();
  for (auto& toy : board.Toys())
    if (three.size() < 3 && toy->hides) three.push_back(toy);
  ASSERT_EQ(three.size(), 3u);
  toys = board.Toys().size();
  board.Take(three);
  player.Play(2);
  EXPECT_EQ(board.Toys().size(), toys) << "three mystery toys are replaced by the three inside them";
  // One that lightning has struck leaves its contents where it lay.
  auto struck = *std::ranges::find_if(board.Toys(), [](auto& toy) { return toy->hides && toy->InPile(); });
  const Vec3 lay = struck->node()->WorldPosition();
  struck->state = Toy::State::Exploed;
  board.Discard(struck);
  EXPECT_FALSE(board.Toys().back()->Flies());
  EXPECT_EQ(board.Toys().back()->node()->WorldPosition(), lay);
}

// With one free slot, there is no room for three toys. But the third mystery toy fits, and makes room.
TEST_F(MatchTest, MagnetCompletesATripleInTheLastFreeSlot) {
  MatchPlayer player(30);
  auto& special = GameSystemConfigManager::Instance()->SpecialLevelList().front();
  player.param->playType = TMatchPlayType::SpecialLevel;
  player.param->layoutCfg = *TMatchActivityConfigManager::Instance()->GetLayout(special.LayoutID);
  player.param->unknownElementCfg = &GameSystemConfigManager::Instance()->UnknownElementList().front();
  auto match = player.Start();
  auto& board = match->GetBoard();
  auto& bar = board.GetBar();
  auto take = [&](const std::function<bool(const Toy&)>& wanted) {
    auto toy = std::ranges::find_if(board.Toys(), [&](auto& toy) { return toy->InPile() && wanted(*toy); });
    ASSERT_NE(toy, board.Toys().end());
    board.Take({*toy});
  };
  for (int i = 0; i < 2; ++i) take([](auto& toy) { return toy.hides != 0; });
  while (bar.HasRoom(2))
    take([&](auto& toy) { return !toy.hides && !match->Rules().IsGoal(toy.Id()) && bar.CountOf(toy.Id()) == 0; });
  player.Play(1);
  ASSERT_TRUE(match->GetBoosters().Ready(ItemType::Magnet));
  match->GetBoosters().Apply(*GameConfigManager::Instance()->GetItemByResourceId(1001));
  player.Play(1.5);
  EXPECT_EQ(bar.Toys().size(), 4u);
}

// The player goes on tapping before the magnet pulls. The slots that the magnet needs stay reserved, and each triple
// that it completes frees more.
TEST_F(MatchTest, MagnetWorksEvenIfThePlayerTapsOn) {
  MatchPlayer player(15);
  Purse purse;
  auto match = player.Start();
  auto& board = match->GetBoard();
  auto& bar = board.GetBar();
  const int32_t goal = match->Rules().Goals()[0].toy->Id;
  const auto other = [&](auto& toy) {
    return !toy.Row().BoosterId && !match->Rules().IsGoal(toy.Id()) && bar.CountOf(toy.Id()) == 0;
  };
  for (auto& toy : std::vector(board.Toys()))
    if (toy->Id() == goal ? bar.CountOf(goal) < 2 : other(*toy) && bar.Toys().size() - bar.CountOf(goal) < 4)
      board.Take({toy});
  player.Play(1);
  player.Tap("Root/PropGroup/Prop/Adsorb");
  player.Play(0.1);
  ASSERT_TRUE(player.TapToy(other));
  player.Play(1.5);
  EXPECT_EQ(purse.owned[1001], 1);
  EXPECT_EQ(bar.Toys().size(), 5u) << "the magnet completed a triple";
}

TEST_F(MatchTest, PullingMagnetDoesNotShowTheLowSpaceWarning) {
  MatchPlayer player(60);
  ASSERT_TRUE(player.Start());
  Currency::Get().Add(ResourceId::Magnet, 2, {});
  for (int i = 0; i < 2; ++i) {
    player.Tap("Adsorb");
    player.Play(0.1);
  }
  EXPECT_LT(player.Find("TagGroup/BG")->Position().y, -60);
}

TEST(LevelPreparation, ShowsTheTimeLeftOfUnlimitedBoostsBeforeTheyUnlock) {
  MatchPlayer player(8);
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs() - 1'800'000);  // the phone's clock runs ahead
  UnlimitItemModel::Instance()->AddUnlimitedItemTime(ItemType::LightingInfinity, 3'600'000, {});
  auto& clock = GetStorage<StorageTMatch>().levelBoost.useClock;
  clock = true;  // as the window had left it when it was open before
  ASSERT_TRUE(UITMatchLevelPrepareView::TryToOpen(false));
  player.Play(1.5);
  player.Picture("prepare_endless");
  EXPECT_TRUE(player.Sees("Root/Boosts/Lighting/Countless"));
  EXPECT_EQ(player.Text("Root/Boosts/Lighting/Countless/Text").substr(0, 3), "59m");
  EXPECT_FALSE(player.Sees("Root/Boosts/Lighting/Lock"));
  EXPECT_TRUE(player.Sees("Root/Boosts/Clock/Lock"));
  EXPECT_FALSE(clock) << "a locked boost must not stay chosen, because the player couldn't deselect it";
}

// A player who has bought a pack has unlimited lightning when its lesson comes.
TEST(MatchLessons, EndWhenAnUnlimitedBoostIsTapped) {
  MatchPlayer player(12, {.save = [] { GetStorage<StorageGlobal>().guide.guideFinished.Remove("GUIDE_115"); }});
  UnlimitItemModel::Instance()->AddUnlimitedItemTime(ItemType::LightingInfinity, 3'600'000, {});
  ASSERT_TRUE(UITMatchLevelPrepareView::TryToOpen(false));
  ASSERT_TRUE(player.Waits([] { return GuideSubSystem::Instance()->IsShowingGuide(); }, 5));
  player.Tap("Root/Boosts/Lighting");
  player.Play(0.5);
  EXPECT_FALSE(GuideSubSystem::Instance()->IsShowingGuide());
}

// The second tap of a slow double tap takes no toy, but a tap at another place does so immediately.
TEST_F(MatchTest, ASlowDoubleTapOnAWindowTakesNoToyBelowIt) {
  MatchPlayer player(15);
  auto& board = player.Start()->GetBoard();
  player.Tap("Root/TOPGroup/Halt");
  player.Play(1);
  const Vec2 resume = player.PixelsOf(*player.Find("Resume"));
  player.TapAt(resume);
  player.Play(0.35);
  ASSERT_TRUE(board.At(resume));
  player.TapAt(resume);
  EXPECT_TRUE(board.GetBar().Toys().empty());
  player.TapAt(resume + Vec2{0, 100});
  EXPECT_EQ(board.GetBar().Toys().size(), 1u);
}

}  // namespace
