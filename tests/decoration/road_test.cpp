// The whole way from a won level, which brings stars, to the last building of an area and the opening of the next one.
// The player taps twice, and the game is killed during the animation.
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "core/composition.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "decoration/panel/clearance_view.h"
#include "decoration/panel/main_view.h"
#include "engine/ui/touch.h"
#include "progress/home_param.h"
#include "progress/level_data.h"
#include "progress/level_result.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/kill.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

constexpr int32_t kStars = 501, kCoins = 201, kLevel = 12;

struct Builder : Player {
  explicit Builder(const std::string& kept, std::function<void()> save = {})
      : Player({.save = std::move(save), .preferences = kept}) {
    AddStates(Main::Game()->Fsm());
    GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
  }
  DecoManager& Home() { return *DecoManager::Instance(); }
  Ref<DecoNode> Next() { return Home().CurrentWorld()->GetNormalSuggestNode(); }
  int64_t Stars() { return Currency::Get().Amount(kStars); }
  // ToTheTown closes the lobby's other windows like a player, until CanBuild.
  bool CanBuild() {
    auto bubble = Find("UIWorldMainBubble(Clone)");
    auto hit = bubble ? Touches::Topmost(PixelsOf(*bubble)) : nullptr;
    return hit && hit->IsBelow(bubble.get());
  }
  void ToTheTown() {
    for (int i = 0; i < 12 && !CanBuild(); ++i) {
      for (const char* way : {"Got it!", "Root/CloseButton"})
        if (Sees(way)) {
          Tap(way);
          break;
        }
      Play(1.5);
    }
  }
};

TEST(TownRoad, FinishedAreaSurvivesAKillDuringItsAnimation) {
  const fs::path folder = fs::temp_directory_path() / ("town" + std::to_string(getpid()));
  fs::create_directories(folder);
  const std::string first = folder / "first", killed = folder / "killed";
  int32_t last = 0;
  int64_t coins = 0;
  {
    Builder player(first, [] { GetStorage<StorageTMatch>().mainLevel = kLevel; });
    // Everything in the area but its last building.
    auto area = player.Home().FindArea(101);
    auto left = [&] {
      int count = 0;
      area->EachNode([&](DecoNode& node) { count += !node.IsFinish(); });
      return count;
    };
    for (; left() > 1; player.Home().Build(player.Next()->Id(), 0))
      Currency::Get().Add(kStars, player.Next()->Config().price, {});
    last = player.Next()->Id();
    ASSERT_EQ(player.Stars(), 0);

    auto won = std::make_shared<TMatchLevelData>();
    won->level = kLevel - 1;
    won->win = true;
    won->stars = player.Next()->Config().price;
    LevelResult::Put(won);
    auto home = std::make_shared<FsmParamDecoration>(FsmStateType::TripleMatch);
    home->lastMatchLevelData = won;
    GoHome(home);
    ASSERT_TRUE(player.Waits([&] { return player.Stars() > 0; }, 15)) << "the stars arrive on returning home";
    player.ToTheTown();
    coins = Currency::Get().Amount(kCoins);
    ASSERT_TRUE(player.Tap("UIWorldMainBubble(Clone)"));
    player.Play(0.8);
    const Vec2 confirm = player.PixelsOf(*player.Find("SureSelectButton"));
    player.TapAt(confirm);
    player.TapAt(confirm);
    EXPECT_EQ(player.Stars(), 0) << "two taps pay only once";
    EXPECT_TRUE(area->IsFinish());
    player.Play(1.2);
    CopyAsKilled(first, killed);

    ASSERT_TRUE(player.Waits([] { return bool(UIViewSystem::Instance()->Get<UiClearanceController>()); }, 8));
    player.Play(1.5);
    player.Picture("area_complete");
    player.Tap("Root/Continue");
    player.TapAt(confirm);
    EXPECT_TRUE(player.Waits([&] { return player.Home().FindArea(102)->Status() == DecoAreaStatus::MaskRemove; }, 5));
    EXPECT_TRUE(player.Waits([] { return !UIViewSystem::Instance()->Get<DecorationMainView>(); }, 15))
        << "the panel closes after the new area's story";
    player.Play(1);
    EXPECT_FALSE(TouchLock::Locked());
    EXPECT_EQ(player.Next()->Area().Id(), 102);
  }
  ASSERT_TRUE(fs::exists(killed));
  Builder player(killed);
  GoHome(FsmStateType::Login);
  player.Play(3);
  EXPECT_TRUE(player.Home().FindNode(last)->IsFinish());
  EXPECT_EQ(player.Home().FindArea(102)->Status(), DecoAreaStatus::MaskRemove);
  EXPECT_EQ(player.Stars(), 0);
  EXPECT_EQ(Currency::Get().Amount(kCoins), coins + player.Home().FindArea(101)->Rewards().front().cnt)
      << "the area's reward is granted once";
  fs::remove_all(folder);
}

// Nothing opens after the town's last area, so the panel closes as soon as the last gift has landed.
TEST(TownRoad, FinishingTheLastAreaClosesThePanel) {
  Builder player("", [] { GetStorage<StorageTMatch>().mainLevel = kLevel; });
  auto build = [&] { return player.Home().Build(player.Next()->Id(), 0); };
  auto area = player.Home().FindArea(108);
  auto left = [&] {
    int count = 0;
    area->EachNode([&](DecoNode& node) { count += !node.IsFinish(); });
    return count;
  };
  for (; left() > 1; build()) Currency::Get().Add(kStars, player.Next()->Config().price, {});
  Currency::Get().Add(kStars, player.Next()->Config().price, {});
  GoHome(FsmStateType::TripleMatch);
  player.Play(3);
  player.ToTheTown();
  ASSERT_TRUE(player.Tap("UIWorldMainBubble(Clone)"));
  player.Play(0.8);
  player.Tap("SureSelectButton");
  ASSERT_TRUE(player.Waits([] { return bool(UIViewSystem::Instance()->Get<UiClearanceController>()); }, 8));
  player.Play(1.5);
  player.Tap("Root/Continue");
  EXPECT_TRUE(player.Waits([] { return !UIViewSystem::Instance()->Get<DecorationMainView>(); }, 15));
  player.Play(1);
  EXPECT_FALSE(TouchLock::Locked());
}

}  // namespace
