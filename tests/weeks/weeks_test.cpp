// Four weeks of players who never pay: whether the purse, the town and the events last, and what greets them.
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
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
#include "progress/home_param.h"
#include "storage/common.h"
#include "storage/global.h"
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
constexpr int32_t kCoins = int32_t(ResourceId::Coin), kStars = 501;

struct Habit {
  const char* name;
  int32_t levels;              // a day
  std::vector<int32_t> hours;  // at which he opens the game
};
const Habit kHabits[] = {{"casual", 5, {20}}, {"regular", 12, {8, 13, 20}}, {"eager", 40, {7, 10, 13, 17, 20, 22}}};

struct Week {
  int64_t in = 0, out = 0, purse = 0;         // coins
  int64_t boosters = 0, endless = 0;          // won; seconds of lives
  int32_t lacking = 0, stars = 0, built = 0;  // visits that ended without a life; prices of the town's places
  size_t windows = 0;                         // the most in a row
  double pass = 0, marbles = 0, island = 0;   // shares of the ladders
};

struct Ledger : AnalyticsService {
  explicit Ledger(Week& to) : week(to) {}
  void SendItemChangeEvent(BiUtil::Item item, int64_t change, int64_t, const BiUtil::ItemChangeReasonArgs&) override {
    using enum BiUtil::Item;
    ++changes;
    if (item == Coin) (change > 0 ? week.in : week.out) += std::abs(change);
    if (item == Star && change > 0) week.stars += int32_t(change);
    if (item == EnergyInfinity) week.endless += change;
    if (item >= Magnet && item <= Clock && change > 0) week.boosters += change;
  }
  Week& week;
  int changes = 0;
  Service<AnalyticsService> service{this};
};

// From one start of the game to its end.
class Visit : Player {
 public:
  Visit(const std::string& save, int64_t now, bool first, Week& week)
      : Player({.now_ms = now, .events_known = false, .preferences = save}), week_(week), ledger_(week) {
    AddStates(Main::Game()->Fsm());
    auto& global = GetStorage<StorageGlobal>();
    if (first) {  // he knows the lessons
      GetStorage<StorageCommon>().installedAt = global.lastLoginLocalTime = uint64_t(now);
      for (int32_t world : {1, 2}) global.guide.worldIntroFinished.Set(world, true);
      for (auto& row : GameConfigManager::Instance()->GuideList())
        global.guide.guideFinished.Set(row.GuideId, row.GuideId);
      EnergyModel::Instance()->SetEnergyFull();
    }
    APIManager::Instance().SaveServerTime(uint64_t(now));
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
    ActivityModel::Instance().Take(ListedByServer());
    RunStepsAfterLogin();
    EnergyModel::Instance()->OnGameResReady();
    ComeHome(FsmStateType::Login);
  }
  void PlayLevels(int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
      if (EnergyModel::Instance()->IsEnergyEmpty()) {
        ++week_.lacking;
        break;
      }
      PlayOne();
      ComeHome(FsmStateType::TripleMatch);
    }
    Collect();
    // By rule: a marble rolls for two seconds.
    for (auto& machine = *MarblesActivityController::Instance(); machine.IsOpen() && machine.Shoot(1);) {
    }
    Build();
    Note();
    Play(1.5);  // his save is written
  }

 private:
  void ComeHome(FsmStateType from) {
    GoHome(from);
    Play(1);
    week_.windows = std::max(week_.windows, Leave());
  }
  // A video stops the game until he closes it.
  void Look(double seconds) {
    Play(seconds);
    if (Sees("Test ad")) Tap("Close");
  }
  // Closes what is open until nothing more comes. How many windows that were.
  size_t Leave() {
    std::string last;
    size_t count = 0;
    for (int steps = 0, quiet = 0; quiet < 2; ++steps) {
      if (steps > 80) return ADD_FAILURE() << last << " doesn't close", count;
      Look(0.5);
      quiet = UIViewSystem::Instance()->HasPopup() ? 0 : quiet + 1;
      if (quiet > 0) continue;
      const std::string top(UIViewSystem::Instance()->OpenViews().back()->Kind().name);
      count += std::exchange(last, top) != top;
      Vec2 out = PixelsOf(*Root());  // "tap to continue"
      const auto targets = TargetsOf(*this);
      for (std::string_view way :
           {"/QuitButton", "/ExitButton", "/ClaimButton", "/ContinueButton", "/GetButton", "/OKButton", "/CloseButton"})
        if (auto found = std::ranges::find_if(targets, [&](auto& target) { return target.name.ends_with(way); });
            found != targets.end() && tapped_[found->name + std::to_string(count)]++ % 4 < 3) {
          out = found->at;
          break;
        }
      TapAt(out);
    }
    tapped_.clear();
    return count;
  }
  // One of five that he loses is worth his coins to him.
  void PlayOne() {
    constexpr double kLost[] = {0.1, 0.35, 0.5};
    constexpr int64_t kMinutes = 3 * 60'000;
    EnergyModel::Instance()->CostEnergy(1, {});
    const auto level = BeginLevel();
    static_cast<ScriptedPlatform&>(Platform::Get()).start_ms += kMinutes;
    bool won = Chance().Range(0.f, 1.f) >= kLost[std::clamp(level.difficulty, 1, 3) - 1];
    if (!won && Chance().Range(0, 5) == 0)
      won = Currency::Get().Cost(kCoins, TMatchConfigManager::Instance()->GetRevive(1, 0)->ReviveCost, {});
    std::map<int32_t, int32_t> found;  // whatever an event lays there
    for (int32_t toy = 700; toy < 720; ++toy) found[toy] = 3 * level.difficulty;
    EndLevel(level, found, won, Chance().Range(1, 4));
    if (won) EnergyModel::Instance()->AddEnergy(1, {});
  }
  // Opens whatever shows a badge or things to use, and taps there as long as it brings something.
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
    std::map<std::string, int> vain;
    for (int taps = 0; taps < 60 && UIViewSystem::Instance()->HasPopup(); ++taps) {
      auto targets = TargetsOf(*this);
      auto next = std::ranges::find_if(targets, [&](const Target& target) {
        for (auto* not_his : {"Close", "Buy", "Help", "Info", "Shop", "Pack", "Add", "Wheel", "Lobby", "Invite",
                              "Friend", "Ladder", "Preparation"})
          if (target.name.find(not_his) != target.name.npos) return false;
        return vain[target.name] < 1;
      });
      if (next == targets.end()) return;
      const int before = ledger_.changes;
      const std::string name = next->name;
      TapAt(next->at);
      Look(0.8);
      if (ledger_.changes == before) ++vain[name];
    }
  }
  void Build() {
    auto& home = *DecoManager::Instance();
    while (auto next = home.CurrentWorld()->GetNormalSuggestNode())
      if (!Currency::Get().CanAfford(kStars, next->Config().price) || !home.Build(next->Id(), 0)) break;
    IslandEvent& island = *IslandDecorationController::Instance();
    if (!island.IsOpen()) return;
    for (auto& stage : island.Stages())
      for (int32_t node : stage.ItemIds)
        if (!IslandEvent::IsOwned(node) && island.Tokens() >= IslandEvent::PriceOf(node))
          home.BuyItem(IslandEvent::ItemOf(node));
  }
  void Note() {
    week_.purse = Currency::Get().Amount(kCoins);
    week_.built = 0;
    for (int32_t area = 101; area <= 108; ++area)
      DecoManager::Instance()->FindArea(area)->EachNode(
          [&](DecoNode& node) { week_.built += node.IsFinish() ? node.Config().price : 0; });
    auto share = [](double& to, double has, double all) { to = std::max(to, all > 0 ? std::min(has / all, 1.0) : 0); };
    if (auto pass = GoldenPassCommonController::Instance()->Serving(); pass && pass->IsOpen())
      share(week_.pass, pass->Record()->collectPoint, pass->Ladder().Last().Point);
    auto& machine = *MarblesActivityController::Instance();
    if (machine.IsOpen()) share(week_.marbles, machine.Score(), machine.Ladder().back().NeedScore);
    auto& island = *IslandDecorationController::Instance();
    if (island.HasTables()) share(week_.island, island.Owned(), island.Nodes());
  }
  Week& week_;
  Ledger ledger_;
  std::map<std::string, int> tapped_;  // in the windows that he leaves
};

struct FourWeeks : testing::TestWithParam<Habit> {};
INSTANTIATE_TEST_SUITE_P(Of, FourWeeks, testing::ValuesIn(kHabits),
                         [](auto& info) { return std::string(info.param.name); });

// One day in each run of the tests; ./test --weeks plays them all.
TEST_P(FourWeeks, HaveARhythm) {
  auto& habit = GetParam();
  const int days = std::getenv("GAME_WEEKS") ? 28 : 1;
  const auto save = std::filesystem::temp_directory_path() / ("weeks" + std::to_string(getpid()));
  std::filesystem::remove(save);
  std::printf(
      "%-8s week   coins: in    out  purse  boosters  endless h  no life  stars  built  pass  marbles  island  "
      "windows\n",
      habit.name);
  Week week;
  for (int day = 0; day < days; ++day) {
    for (size_t i = 0; i < habit.hours.size(); ++i) {
      const int32_t visits = int32_t(habit.hours.size());
      Visit visit(save, kMonday + day * kDay + habit.hours[i] * kHour, day == 0 && i == 0, week);
      visit.PlayLevels(habit.levels * int32_t(i + 1) / visits - habit.levels * int32_t(i) / visits);
    }
    if (day % 7 != 6 && day + 1 < days) continue;
    std::printf("%8s %4d  %10lld %6lld %6lld  %8lld  %9.1f  %7d  %5d  %5d  %3.0f%%  %6.0f%%  %5.0f%%  %7zu\n", "",
                day / 7 + 1, (long long)week.in, (long long)week.out, (long long)week.purse, (long long)week.boosters,
                double(week.endless) / 3600, week.lacking, week.stars, week.built, week.pass * 100, week.marbles * 100,
                week.island * 100, week.windows);
    std::fflush(stdout);
    week = {};
  }
  std::filesystem::remove(save);
}

}  // namespace
