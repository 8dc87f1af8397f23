// Plays four weeks of players who never pay, to see whether their coins, the town and the events last, and how many
// windows greet them.
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <set>

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/match.h"
#include "core/events/tasks.h"
#include "core/game.h"
#include "core/item_types.h"
#include "core/launch_steps.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "decoration/manager.h"
#include "economy/energy_model.h"
#include "engine/data/random.h"
#include "engine/ui/scroll_view.h"
#include "liveops/boards/marbles/marbles.h"
#include "liveops/framework/activity_model.h"
#include "liveops/islands/island_decoration/island_decoration.h"
#include "liveops/passes/season_pass/common_controller.h"
#include "liveops/passes/season_pass/season_pass.h"
#include "lobby/chests/level_chest_model.h"
#include "modes/match/generator/toys.h"
#include "modes/match/level/match.h"
#include "modes/match/level/progress.h"
#include "progress/home_param.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/play/play_level.h"
#include "tests/scripted_platform.h"
#include "tests/wander/targets.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int64_t kHour = 3600'000, kDay = 24 * kHour, kMonday = 1767571200000;
constexpr int32_t kCoins = int32_t(ResourceId::Coin), kKeys = int32_t(ResourceId::Key);
constexpr int32_t kBoosters[] = {1001, 1002, 1003, 1004, 1005, 1006};

struct Sitting {
  int32_t hour, levels;
};
struct Habit {
  const char* name;
  std::vector<std::vector<Sitting>> days;  // in turn: a usual one, a busy one, a long evening
};
const Habit kHabits[] = {
    {"casual", {{{20, 5}}, {{13, 2}}, {{12, 2}, {20, 6}}}},
    {"regular", {{{8, 3}, {13, 3}, {20, 4}}, {{13, 2}, {20, 4}}, {{20, 20}}}},
    {"eager",
     {{{7, 5}, {10, 6}, {13, 6}, {17, 6}, {20, 10}, {22, 7}}, {{7, 4}, {13, 6}, {20, 15}}, {{10, 20}, {19, 35}}}}};

// Numbers for one week: what the player won, spent and lacked in it, and has at its end.
enum Figure {
  kIn,
  kOut,
  kPurse,
  kBroke,
  kWon,
  kStock,
  kEndless,
  kFree,
  kLacking,
  kStars,
  kTown,
  kPass,
  kMarbles,
  kIsland,
  kWindows
};
constexpr const char* kTitles[] = {"coins in", "out",       "purse",       "no coins", "boosters won",
                                   "left",     "endless h", "free levels", "no life",  "stars",
                                   "town",     "pass %",    "marbles %",   "island %", "windows"};
using Week = std::array<double, std::size(kTitles)>;

// The ranges for which the tables are tuned. Chance moves the mean of four runs by much less.
const struct {
  std::string_view player;
  int week;  // 0: all four together
  Figure figure;
  double least, most;
} kGoals[] = {
    {"casual", 4, kPurse, 1000, 5000},  {"casual", 4, kTown, 150, 280},
    {"regular", 4, kPurse, 2000, 6400},  // 500 to 1,600 more each week
    {"regular", 0, kLacking, 0.2, 5},   {"regular", 4, kStock, 5, 40},
    {"regular", 4, kTown, 430, 620},    {"regular", 3, kPass, 0, 90},
    {"regular", 4, kPass, 85, 100},     {"eager", 0, kBroke, 0, 15},
    {"casual", 4, kStock, 5, 40},       {"casual", 0, kWindows, 0, 20},  // 5 in a row each week, on average
    {"regular", 0, kWindows, 0, 20},    {"eager", 0, kWindows, 0, 20},
    {"eager", 1, kTown, 300, 700},      {"eager", 2, kTown, 650, 780},
};

// Only plain data, because each run has a process of its own and shares this memory.
struct Record {
  Week weeks[4];
  Week sources[128];  // by ItemChangeReason
  size_t most;        // most windows in a row, and their names
  char greeting[240];
  int lost;  // levels
};

struct Ledger : AnalyticsService {
  Ledger(Record& whole, Week& now) : record(whole), week(now) {}
  void SendItemChangeEvent(BiUtil::Item item, int64_t change, int64_t,
                           const BiUtil::ItemChangeReasonArgs& why) override {
    using enum BiUtil::Item;
    ++changes;
    const auto book = [&](Figure figure, double amount) {
      week[figure] += amount;
      record.sources[int(why.reason)][figure] += amount;
    };
    if (item == Coin) book(change > 0 ? kIn : kOut, std::abs(double(change)));
    if (item == Star && change > 0) book(kStars, double(change));
    if (item == EnergyInfinity) book(kEndless, double(change) / 3600);
    if (item >= Magnet && item <= Clock && change > 0) book(kWon, double(change));
  }
  Record& record;
  Week& week;
  int changes = 0;
  Service<AnalyticsService> service{this};
};

// One visit, from the start of the game to its end.
class Visit : Player {
 public:
  Visit(const std::string& save, int64_t now, bool first, uint64_t luck, Record& record, Week& week)
      : Player({.nowMs = now, .eventsKnown = false, .preferences = save}),
        record_(record),
        week_(week),
        ledger_(record, week) {
    Chance().Seed(luck);
    AddStates(Main::Game()->Fsm());
    auto& global = GetStorage<StorageGlobal>();
    if (first) {  // the player knows the lessons
      GetStorage<StorageCommon>().installedAt = uint64_t(now);
      for (int32_t world : {1, 2}) global.guide.worldIntroFinished.Set(world, true);
      for (auto& row : GameConfigManager::Instance()->GuideList())
        global.guide.guideFinished.Set(row.GuideId, row.GuideId);
      EnergyModel::Instance()->SetEnergyFull();
    }
    APIManager::Instance().SaveServerTime(uint64_t(now));
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
    global.lastLoginServerTime = global.lastLoginLocalTime = uint64_t(now);
    ActivityModel::Instance().Take(ListedByServer());
    RunStepsAfterLogin();
    EnergyModel::Instance()->OnGameResReady();
    ComeHome(FsmStateType::Login);
  }
  void PlayLevels(int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
      if (EnergyModel::Instance()->IsEnergyEmpty()) {
        ++week_[kLacking];
        break;
      }
      PlayOne();
      ComeHome(FsmStateType::TripleMatch);
    }
    Collect();
    // Not done by touch, because the steps of a pass are in a long list, and a marble rolls for two seconds.
    if (auto pass = GoldenPassCommonController::Instance()->Serving(); pass && pass->IsOpen())
      for (auto* step : pass->Ladder().rows)
        if (pass->StatusOf(*step, false) == GoldenPassRewardStatus::Available) pass->Claim(*step, false);
    for (auto& machine = *MarblesActivityController::Instance(); machine.IsOpen() && machine.Shoot(1);) {
    }
    for (auto* chest : {&kLevelChest, &kStarChest})
      while (!LevelChestModel::Instance()->Claim(*chest).empty()) {
      }
    Build();
    Note();
    Play(1.5);  // until the save is written
  }

 private:
  void ComeHome(FsmStateType from) {
    GoHome(from);
    Play(1);
    const auto windows = Leave();
    week_[kWindows] = std::max(week_[kWindows], double(windows.size()));
    if (windows.size() <= record_.most) return;
    record_.most = windows.size();
    std::string names = from == FsmStateType::Login ? "login" : "back";
    for (auto& window : windows) names += ", " + window;
    std::snprintf(record_.greeting, sizeof(record_.greeting), "%s", names.c_str());
  }
  // Plays on. A video stops the game until it is closed.
  void Look(double seconds) {
    Play(seconds);
    if (Sees("Test ad")) Tap("Close");
  }
  // Closes windows until no more come. Returns their names.
  std::vector<std::string> Leave() {
    std::vector<std::string> windows;
    for (int steps = 0, quiet = 0; quiet < 2; ++steps) {
      if (steps > 80) return ADD_FAILURE() << windows.back() << " doesn't close", windows;
      Look(0.5);
      quiet = UIViewSystem::Instance()->HasPopup() ? 0 : quiet + 1;
      if (quiet > 0) continue;
      const std::string top(UIViewSystem::Instance()->OpenViews().back()->Kind().name);
      if (windows.empty() || windows.back() != top) windows.push_back(top);
      Vec2 out = PixelsOf(*Root());  // "tap to continue"
      const auto targets = TargetsOf(*this);
      for (std::string_view way : {"/QuitButton", "/ExitButton", "/ClaimButton", "/ContinueButton", "/GetButton",
                                   "/OKButton", "/YesButton", "/CloseButton"})
        if (auto found = std::ranges::find_if(targets, [&](auto& target) { return target.name.ends_with(way); });
            found != targets.end() && tapped_[found->name + std::to_string(windows.size())]++ % 4 < 3) {
          out = found->at;
          break;
        }
      TapAt(out);
    }
    tapped_.clear();
    return windows;
  }
  // Plays a level. The player uses boosters before hard levels and when a level goes badly, but keeps the last few for
  // the latter. Every fifth time, the player pays coins instead of losing.
  void PlayOne() {
    constexpr double kLost[] = {0.1, 0.35, 0.5};
    constexpr float kLeft[] = {0.2f, 0.5f, 0.8f};  // of the time: one star, two, three
    constexpr int64_t kMinutes = 3 * 60'000;
    constexpr double kLastFew = 6;
    auto& saved = GetStorage<StorageTMatch>();
    ++saved.mainLevelFailCnt;
    const bool costsLife = Progress::TakeLife(Progress::MainLevel());
    week_[kFree] += !costsLife;
    BeginLevel();
    auto asked = std::make_shared<FsmParamTMatch>();
    asked->level = Progress::MainLevel();
    asked->layoutCfg = Progress::NextLayout();
    const Own<Match> match = New<Match>(asked);  // without its board, for the tasks that ask it for stars
    const PlayedLevel level = match->Played();
    static_cast<ScriptedPlatform&>(Platform::Get()).startMs += kMinutes;
    bool won = Chance().Fraction() >= kLost[std::clamp(level.difficulty, 1, 3) - 1];
    const bool helps = level.difficulty > 1 && Boosters() > kLastFew;
    if (helps) UseOneOf({ResourceId::Lighting, ResourceId::Clock});
    if (helps || !won) UseOneOf({ResourceId::Magnet, ResourceId::Broom, ResourceId::Windmill, ResourceId::Frozen});
    if (!won && ++record_.lost % 5 == 0) {
      won = Currency::Get().Cost(kCoins, TMatchConfigManager::Instance()->GetRevive(1, 0)->ReviveCost, {});
      week_[kBroke] += !won;
    }
    const auto toys = int32_t(DrawToys(asked->layoutCfg, Chance()).targets.size());
    TMatchTripleEvent taken;
    taken.deltaCnt = won ? -toys : -toys / 2;
    EventDispatcher::Instance().DispatchEvent(taken);
    if (won) {
      match->Data()->LastTimes = float(asked->layoutCfg.LevelTimes) * kLeft[Chance().Range(0, 3)];
      Progress::Win(*match->Data(), costsLife);
    }
    std::map<int32_t, int32_t> found;  // whatever an event lays there
    for (int32_t toy = 700; toy < 720; ++toy) found[toy] = 3 * level.difficulty;
    EndLevel(level, found, won, level.match->stars);
  }
  static double Boosters() {
    double stock = 0;
    for (int32_t booster : kBoosters) stock += double(Currency::Get().Amount(booster));
    return stock;
  }
  // Uses the booster of which the player has most.
  void UseOneOf(std::initializer_list<ResourceId> boosters) {
    const auto stock = [](ResourceId booster) { return Currency::Get().Amount(int32_t(booster)); };
    const ResourceId booster = std::ranges::max(boosters, {}, stock);
    if (!Currency::Get().Cost(int32_t(booster), 1, {})) return;
    GameTaskEvent used;
    used.Category = GameTaskCategory::UseBoost;
    used.DicData = {{GameConfigManager::Instance()->GetItemByResourceId(booster)->ItemId, 1}};
    EventDispatcher::Instance().DispatchEvent(used);
  }
  // Opens every button that shows a badge or items to use, and taps there as long as that brings something.
  void Collect() {
    for (auto* side : {"LeftGroup", "RightGroup"}) {
      auto column = Find(std::string(side) + "/ScrollView/Viewport/Content");
      if (!column) continue;
      std::vector<Ref<Node>> buttons;
      for (auto& button : column->Children())
        if (button->ActiveSelf() && std::ranges::any_of(std::array{"Badge", "Stock"}, [&](auto* mark) {
              auto sign = button->Find(mark);
              return sign && sign->ActiveSelf();
            }))
          buttons.push_back(button);
      for (auto& button : buttons) {
        if (!button || !button->Active()) continue;
        if (auto list = button->GetAbove<ScrollView>()) CommonUtils::ScrollToCenter(list, button);
        Play(0.3);
        TapAt(PixelsOf(*button));
        Look(1);
        TapWhatGives();
        Leave();
      }
    }
  }
  void TapWhatGives() {
    std::set<std::string> vain;
    for (int taps = 0; taps < 60 && UIViewSystem::Instance()->HasPopup(); ++taps) {
      auto targets = TargetsOf(*this);
      auto next = std::ranges::find_if(targets, [&](const Target& target) {
        for (auto* notHis : {"Close", "Buy", "Help", "Info", "Shop", "Pack", "Add", "Wheel", "Lobby", "Invite",
                             "Friend", "Ladder", "Preparation"})
          if (target.name.find(notHis) != target.name.npos) return false;
        return !vain.contains(target.name);
      });
      if (next == targets.end()) return;
      const int before = ledger_.changes;
      const std::string name = next->name;
      TapAt(next->at);
      Look(0.8);
      if (ledger_.changes == before) vain.insert(name);
    }
  }
  void Build() {
    auto& home = *DecoManager::Instance();
    while (auto next = home.CurrentWorld()->GetNormalSuggestNode())
      if (!Currency::Get().CanAfford(kKeys, next->Config().price) || !home.Build(next->Id(), 0)) break;
    IslandEvent& island = *IslandDecorationController::Instance();
    if (!island.IsOpen()) return;
    for (auto& stage : island.Stages())
      for (int32_t node : stage.ItemIds)
        if (!IslandEvent::IsOwned(node) && island.Tokens() >= IslandEvent::PriceOf(node))
          home.BuyItem(IslandEvent::ItemOf(node));
  }
  void Note() {
    week_[kPurse] = double(Currency::Get().Amount(kCoins));
    week_[kStock] = Boosters();
    week_[kTown] = 0;
    for (int32_t area = 101; area <= 108; ++area)
      DecoManager::Instance()->FindArea(area)->EachNode(
          [&](DecoNode& node) { week_[kTown] += node.IsFinish() ? node.Config().price : 0; });
    auto share = [&](Figure to, double has, double all) {
      week_[to] = std::max(week_[to], all > 0 ? std::min(has / all, 1.0) * 100 : 0);
    };
    if (auto pass = GoldenPassCommonController::Instance()->Serving(); pass && pass->IsOpen())
      share(kPass, pass->Record()->collectPoint, pass->Ladder().Last().Point);
    auto& machine = *MarblesActivityController::Instance();
    if (machine.IsOpen()) share(kMarbles, machine.Score(), machine.Ladder().back().NeedScore);
    auto& island = *IslandDecorationController::Instance();
    if (island.HasTables()) share(kIsland, island.Owned(), island.Nodes());
  }
  Record& record_;
  Week& week_;
  Ledger ledger_;
  std::map<std::string, int> tapped_;  // in windows that are being closed
};

// Plays the first `days` days.
void PlayWeeks(const Habit& habit, int days, int luck, Record& record) {
  const auto folder = std::filesystem::temp_directory_path() / ("weeks" + std::to_string(getpid()));
  std::filesystem::remove_all(folder);  // the database keeps files of its own beside it
  std::filesystem::create_directories(folder);
  const auto save = folder / "save";
  for (int day = 0; day < days; ++day) {
    for (auto& sitting : habit.days[size_t(day) % habit.days.size()]) {
      const int64_t now = kMonday + day * kDay + sitting.hour * kHour;
      const bool first = !std::filesystem::exists(save);
      Visit(save, now, first, uint64_t(now + luck), record, record.weeks[day / 7]).PlayLevels(sitting.levels);
    }
  }
  std::filesystem::remove_all(folder);
}

struct FourWeeks : testing::TestWithParam<Habit> {};
INSTANTIATE_TEST_SUITE_P(Of, FourWeeks, testing::ValuesIn(kHabits),
                         [](auto& info) { return std::string(info.param.name); });

// Ordinary test runs play one day. ./test --weeks plays all four weeks, several times, and prints the mean.
TEST_P(FourWeeks, KeepCoinsTownAndEventsInBalance) {
  auto& habit = GetParam();
  const char* asked = std::getenv("GAME_WEEKS");
  const int runs = asked ? std::max(std::atoi(asked), 1) : 0;
  if (runs == 0) {
    Record day{};
    return PlayWeeks(habit, 1, 0, day);
  }
  auto* records = static_cast<Record*>(
      mmap(nullptr, sizeof(Record) * size_t(runs), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  ASSERT_NE(records, MAP_FAILED);
  std::fflush(stdout);
  std::vector<pid_t> players;
  for (int run = 0; run < runs; ++run) {
    players.push_back(fork());
    if (players.back() != 0) continue;
    PlayWeeks(habit, 28, run, records[run]);
    std::fflush(stdout);
    _exit(HasFailure());
  }
  for (pid_t player : players) {
    int status = -1;
    waitpid(player, &status, 0);
    EXPECT_EQ(status, 0);
  }
  Record mean{};
  const auto add = [&](Week& to, const Week& from) {
    for (size_t i = 0; i < to.size(); ++i) to[i] += from[i] / runs;
  };
  for (int run = 0; run < runs; ++run) {
    for (size_t i = 0; i < std::size(mean.weeks); ++i) add(mean.weeks[i], records[run].weeks[i]);
    for (size_t i = 0; i < std::size(mean.sources); ++i) add(mean.sources[i], records[run].sources[i]);
  }
  std::printf("%-8s", habit.name);
  for (auto* title : kTitles) std::printf("  %s", title);
  for (size_t i = 0; i < std::size(mean.weeks); ++i) {
    std::printf("\n%8zu", i + 1);
    for (size_t k = 0; k < std::size(kTitles); ++k)
      std::printf("  %*.*f", int(std::strlen(kTitles[k])),
                  k == kBroke || k == kEndless || k == kLacking || k == kWindows, mean.weeks[i][k]);
  }
  for (Figure figure : {kIn, kWon, kEndless}) {
    std::printf("\n%s, by reason:", kTitles[figure]);
    std::vector<std::pair<double, int>> sources;
    for (int reason = 0; reason < int(std::size(mean.sources)); ++reason)
      sources.push_back({mean.sources[reason][figure], reason});
    std::ranges::sort(sources, std::greater());
    for (auto& [amount, reason] : sources)
      if (amount > sources[0].first / 20) std::printf("  %d: %.*f", reason, figure == kEndless, amount);
  }
  for (int run = 0; run < runs; ++run) std::printf("\nmost windows: %s", records[run].greeting);
  std::printf("\n");
  for (auto& goal : kGoals) {
    if (goal.player != habit.name) continue;
    double has = 0;
    for (int week = 1; week <= 4; ++week)
      if (goal.week == 0 || goal.week == week) has += mean.weeks[week - 1][goal.figure];
    EXPECT_TRUE(goal.least <= has && has <= goal.most)
        << habit.name << ", week " << goal.week << ": " << kTitles[goal.figure] << " " << has << ", not from "
        << goal.least << " to " << goal.most;
  }
}

}  // namespace
