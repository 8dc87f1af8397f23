#include <unistd.h>
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <set>

#include "config/t_match_config_manager.h"
#include "core/enums/guide.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/launch_steps.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "decoration/manager.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/touch.h"
#include "liveops/framework/activity_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/guide/guide_view.h"
#include "net/api_manager.h"
#include "progress/home_param.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "tests/economy/game_of_purchases.h"
#include "tests/liveops/calendar.h"
#include "tests/modes/match/match_player.h"
#include "tests/play/both_games.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// Plays the game for the first time: taps where the finger points, plays the levels, and otherwise presses whatever
// leads on.
struct Newcomer : private PaymentServer, MatchPlayer {
  std::vector<std::string> way;  // what was tapped since the last level
  std::string lesson;            // the last one that was shown
  int still = 0;                 // half seconds without anything to press

  Newcomer(int64_t now, bool online, const std::string& save = "", std::string preferences = {})
      : MatchPlayer(1,
                    {.nowMs = now, .answers = Answers(), .eventsKnown = false, .preferences = std::move(preferences)}) {
    if (save.empty()) {
      GetStorage<StorageCommon>().installedAt = ServerTime::Get().NowMs();
      GetStorage<StorageGlobal>().lastLoginLocalTime = ServerTime::Get().NowMs();
      GetStorage<StorageGlobal>().guide.guideFinished.Clear();
    } else {
      StorageManager::Instance().FromJson(save);
    }
    if (online) {
      SDK::GetInstance().words["store"] = "sell";
      APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
    }
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
    if (online) ActivityModel::Instance().Take(ListedByServer());
    RunStepsAfterLogin();  // gives a few boosters
    GoHome(FsmStateType::Login);
  }
  ~Newcomer() { SDK::GetInstance().words.clear(); }
  static bool IsWhole(const Node& picture) {
    Vec3 corners[4];
    picture.Rectangle()->WorldCorners(corners);
    auto& root = UIRoot::Instance();
    return std::ranges::all_of(corners, [&](Vec3 at) {
      return std::abs(at.x) <= root.RootWidth() / 2 + 1 && std::abs(at.y) <= root.RootHeight() / 2 + 1;
    });
  }
  bool FollowsTheFinger() {
    auto& guides = *GuideSubSystem::Instance();
    if (!guides.IsShowingGuide()) return false;
    const std::string now = guides.GetCurGuideId();
    auto mask = UIViewSystem::Instance()->Get<GuideView>()->SceneObject()->FindDeep("Mask");
    if (!mask->Get<TutorialMask>()->Shows()) return false;
    if (std::exchange(lesson, now) != now) {
      Play(0.5);
      Picture("lesson_" + now);
      if (auto finger = Find("Finger")) EXPECT_TRUE(IsWhole(*finger)) << now;
    }
    if (!guides.IsShowingGuide()) return true;
    return FollowsLesson();
  }
  // Returns true if a finger can press it, because nothing else covers it.
  bool Reaches(std::string_view what) {
    auto node = Find(what);
    auto hit = node ? Touches::Topmost(PixelsOf(*node)) : nullptr;
    return hit && (hit->IsBelow(node.get()) || node->IsBelow(hit.get()));
  }
  bool Presses(std::string_view what) {
    if (!Reaches(what)) return false;
    way.push_back(std::string(UIViewSystem::Instance()->OpenViews().back()->Kind().name) + ":" + std::string(what));
    return Tap(what);
  }
  // One step on the way from the last triple of toys to the next level. Waits for a moment before taps that don't need
  // a button.
  void GoesOn() {
    if (Sees("UICGVideo(Clone)")) return;
    if (FollowsTheFinger()) return still = 0, way.push_back(lesson);
    for (auto& view : UIViewSystem::Instance()->OpenViews())
      if (view->Kind().name == "UITMatchWinController" || view->Kind().name == "UITMatchLevelPrepareView")
        if (Presses("Root/PlayButton")) return void(still = 0);
    for (auto* button : {"SureSelectButton", "Root/CloseButton", "CloseButton", "Got it!", "Root/GetButton",
                         "ContinueButton", "Root/ClaimButton", "Collect", "Skip"})
      if (Presses(button)) return void(still = 0);
    if (++still < 8 || Main::Game()->Fsm().CurrentState()->Type() == FsmStateType::TripleMatch) return;
    still = 0;
    if (UIViewSystem::Instance()->HasPopup())
      TapAt(PixelsOf(*Root())), way.push_back("anywhere");
    else if (ScrewLobbyPage() == MixGamePlayType::ScrewGame)
      Presses("UINavigationBar/Root/Main");
    else
      Presses("LevelButton");
  }
  // Plays on until this level begins.
  bool PlaysOnTo(int32_t level) {
    for (int patience = 0; patience < 300; ++patience) {
      auto match = Match::Current();
      if (match && match->Data()->level == level && match->Rules().Begun()) return true;
      GoesOn();
      Play(0.5);
    }
    Picture("stuck");
    return ADD_FAILURE() << "stuck in " << UIViewSystem::Instance()->OpenViews().back()->Kind().name, false;
  }
  // Follows the level's lessons, and then wins immediately.
  void WinAtOnce() {
    for (int quiet = 0, patience = 0; quiet < 3 && patience < 40; ++patience) {
      Play(1);
      quiet = FollowsTheFinger() ? 0 : quiet + 1;
    }
    if (auto match = Match::Current(); match && !match->Rules().Settled()) match->Win();
    EXPECT_TRUE(Waits([&] { return Sees("Well done!"); }));
  }
};

struct Start {
  const char* name;
  bool bothGames;
  int64_t week;  // of the calendar, each with other events
  bool online = true;
};
struct FirstHours : testing::TestWithParam<Start> {
  FirstHours() {
    if (GetParam().bothGames) UIViewSystem::isMixGamePlayer = [] { return true; };
  }
  ~FirstHours() override { UIViewSystem::isMixGamePlayer = nullptr; }
};
INSTANTIATE_TEST_SUITE_P(Starts, FirstHours,
                         testing::Values(Start{"WithBothGames", true, 0}, Start{"AMonthLater", true, 4},
                                         Start{"WithTheTripleMatchAlone", false, 1},
                                         Start{"WithoutANetwork", true, 0, false}),
                         [](auto& info) { return std::string(info.param.name); });

// Players who have won want to play on. That takes two taps, "Continue" and "Play", and sometimes a third one, which
// closes the only window that the lobby shows. Only lessons take longer.
TEST_P(FirstHours, TakeTwoTapsFromLevelToLevel) {
  constexpr int64_t kWeek = 7 * 24 * 3600'000ll, kMonday = 1767571200000;
  constexpr int32_t kLast = 20;
  constexpr size_t kPlain = 2, kWithWindow = 3, kWithLesson = 7;
  Newcomer player(kMonday + GetParam().week * kWeek, GetParam().online);
  std::string told;
  int32_t plain = 0, longer = 0;
  std::set<int32_t> presented;  // before which levels a new booster has shown
  for (int32_t level = 1; level < kLast; ++level) {
    ASSERT_TRUE(player.PlaysOnTo(level)) << told;
    player.WinAtOnce();
    player.way.clear();
    ASSERT_TRUE(player.PlaysOnTo(level + 1)) << told;
    std::string way;
    for (auto& tap : player.way) way += " " + tap;
    told += Format("after {0}:{1}\n", level, way);
    const bool lesson = way.find("GUIDE_") != way.npos;
    EXPECT_LE(player.way.size(), lesson ? kWithLesson : kWithWindow) << "after level " << level << ":" << way;
    plain += player.way.size() <= kPlain;
    longer += player.way.size() > kWithWindow;
    if (way.find("UIPropUnlock") != way.npos) presented.insert(level + 1);
  }
  EXPECT_LE(longer, 7) << told;
  EXPECT_GE(plain, 5) << told;
  const auto& g = TMatchConfigManager::Instance()->GlobalConfig();
  EXPECT_EQ(presented,
            (std::set{g.MatchLevelBoosterLightningUnlock, g.MatchLevelBoosterClockUnlock, g.MatchLevelBoosterUnlock1,
                      g.MatchLevelBoosterUnlock2, g.MatchLevelBoosterUnlock3, g.MatchLevelBoosterUnlock4}))
      << "each new booster is presented before the level that teaches it\n"
      << told;
  for (auto* lesson : {"GUIDE_200", "GUIDE_101", "GUIDE_104", "GUIDE_111", "GUIDE_112", "GUIDE_201", "GUIDE_202",
                       "GUIDE_203", "GUIDE_208"})
    EXPECT_TRUE(GuideSubSystem::Instance()->IsFinished(lesson)) << lesson << "\n" << told;
  EXPECT_TRUE(!GetParam().bothGames || GuideSubSystem::Instance()->IsFinished("GUIDE_207"))
      << "the lesson about the other game must come even if something else is new on each return\n"
      << told;
  int32_t built = 0;
  for (auto& area : DecoManager::Instance()->CurrentWorld()->Areas())
    area->EachNode([&](DecoNode& node) { built += node.IsOwned(); });
  EXPECT_GE(built, 2);
}

// Otherwise players who leave the game while choosing their first building would never be shown how to build.
TEST(Lessons, OnBuildingRestartUntilSomethingIsBuilt) {
  MatchPlayer player(3, {.save = [] {
                       auto& guide = GetStorage<StorageGlobal>().guide;
                       for (auto* lesson : {"GUIDE_201", "GUIDE_202", "GUIDE_203"}) guide.guideFinished.Remove(lesson);
                       guide.worldIntroFinished.Set(1, true);
                     }});
  Currency::Get().Add(501, 5, {});
  auto& guides = *GuideSubSystem::Instance();
  GoHome(FsmStateType::TripleMatch);
  ASSERT_TRUE(player.Waits([&] { return guides.GetCurGuideId() == "GUIDE_201"; }));
  player.Play(2);
  player.TapAt({270, 485});
  ASSERT_TRUE(player.Waits([&] { return guides.GetCurGuideId() == "GUIDE_202"; }));
  auto& record = GetStorage<StorageGlobal>().guide.guideFinished;
  EXPECT_FALSE(record.ContainsKey("GUIDE_201"));
  player.Play(2);
  player.Tap("SureSelectButton");
  ASSERT_TRUE(player.Waits([&] { return guides.GetCurGuideId() == "GUIDE_203"; }));
  EXPECT_TRUE(record.ContainsKey("GUIDE_201") && record.ContainsKey("GUIDE_202"));
  // The lesson only shows where the next level is. The player has stars left, and can go on building.
  player.Play(2);
  ASSERT_TRUE(player.Tap("UIWorldMainBubble(Clone)"));
  player.Play(1);
  EXPECT_EQ(guides.GetCurGuideId(), "");
  EXPECT_TRUE(player.Tap("SureSelectButton"));
}

// If the question whether to leave has covered a step twice, the step is left out, and its toy stays in the pile.
TEST(Lessons, OnTheFirstTripleAreSkippedAfterGoingBackTwice) {
  for (std::string_view leftOut : {"GUIDE_101", "GUIDE_102", "GUIDE_103"}) {
    MatchPlayer player(1, {.save = [] { GetStorage<StorageGlobal>().guide.guideFinished.Clear(); }});
    auto match = player.Start();
    auto& guides = *GuideSubSystem::Instance();
    for (int steps = 0; steps < 20 && guides.GetCurGuideId() != leftOut; ++steps)
      player.FollowsLesson(), player.Play(1);
    for (int press = 0; press < 4; ++press) Platform::Get().BackPressed(), player.Play(1);  // asks, closes, twice
    EXPECT_NE(guides.GetCurGuideId(), leftOut);
    for (int steps = 0; steps < 20 && guides.IsShowingGuide(); ++steps) player.FollowsLesson(), player.Play(1);
    EXPECT_FALSE(guides.IsShowingGuide())
        << "this lesson is still shown: " << guides.GetCurGuideId() << " after " << leftOut;
    player.Win();
    EXPECT_TRUE(match->Rules().Settled()) << leftOut;
  }
}

// Steps about building are left out in the same way, but come again, because nobody should play on without having seen
// how to build.
TEST(Lessons, OnBuildingRepeatAfterGoingBackTwice) {
  for (std::string_view leftOut : {"GUIDE_201", "GUIDE_202"}) {
    MatchPlayer player(3, {.save = [] {
                         auto& guide = GetStorage<StorageGlobal>().guide;
                         for (auto* lesson : {"GUIDE_201", "GUIDE_202", "GUIDE_203"})
                           guide.guideFinished.Remove(lesson);
                         guide.worldIntroFinished.Set(1, true);
                       }});
    Currency::Get().Add(501, 5, {});
    auto& guides = *GuideSubSystem::Instance();
    const auto shows = [&](std::string_view lesson) {
      return player.Waits([&] { return guides.IsShowingGuide() && guides.GetCurGuideId() == lesson; });
    };
    GoHome(FsmStateType::TripleMatch);
    ASSERT_TRUE(shows("GUIDE_201"));
    player.Play(1);
    if (leftOut == "GUIDE_202") {
      player.FollowsLesson();
      ASSERT_TRUE(shows(leftOut));
      player.Play(1);
    }
    for (int press = 0; press < 4; ++press) Platform::Get().BackPressed(), player.Play(1);  // asks, closes, twice
    EXPECT_EQ(guides.GetCurGuideId(), "") << leftOut;
    if (leftOut == "GUIDE_202") player.Tap("CloseButton"), player.Play(1);
    GoHome(FsmStateType::TripleMatch);
    EXPECT_TRUE(shows("GUIDE_201")) << leftOut;
  }
}

// Players can get there by the counter of stars, as soon as they have the first ones.
TEST(Lessons, OnBuildingAreSkippedIfSomethingIsAlreadyBuilt) {
  MatchPlayer player(2, {.save = [] {
                       auto& guide = GetStorage<StorageGlobal>().guide;
                       for (auto* lesson : {"GUIDE_201", "GUIDE_202", "GUIDE_203"}) guide.guideFinished.Remove(lesson);
                       guide.worldIntroFinished.Set(1, true);
                     }});
  Currency::Get().Add(501, 3, {});
  GoHome(FsmStateType::TripleMatch);
  player.Play(4);
  player.LeaveWindows();
  player.Tap("CurrencyStars");
  player.Play(1);
  player.Tap("OKButton");
  player.Play(1.5);
  player.Tap("SureSelectButton");
  player.Play(5);
  ASSERT_TRUE(DecoManager::Instance()->FindNode(101001)->IsOwned());
  GetStorage<StorageTMatch>().mainLevel = 3;
  GoHome(FsmStateType::TripleMatch);
  player.Play(5);
  EXPECT_EQ(GuideSubSystem::Instance()->GetCurGuideId(), "")
      << "no lesson may wait for a plot that is already built on";
}

// Windows for gifts and new boosters open on almost every return. Without a turn of their own, these lessons would come
// too late.
TEST(Lessons, OnBuildingComeEvenAfterDaysAway) {
  constexpr int64_t kDay = 24 * 3600'000ll, kMonday = 1767571200000;
  using Sitting = std::vector<int32_t>;  // the levels that are won before the player leaves for three days
  for (auto& sittings : {std::vector<Sitting>{{1, 2}, {3, 4}}, {{1, 2}, {3}, {4}, {5}}}) {
    const std::string preferences = testing::TempDir() + "newcomer" + std::to_string(getpid());
    std::filesystem::remove(preferences);
    std::string save;
    for (int64_t day = 0; auto& levels : sittings) {
      Newcomer player(kMonday + day * kDay, true, save, preferences);
      for (int32_t level : levels) {
        ASSERT_TRUE(player.PlaysOnTo(level));
        player.WinAtOnce();
      }
      save = StorageManager::Instance().ToJson();
      day += 3;
    }
    EXPECT_TRUE(save.find("GUIDE_202") != save.npos) << "in " << sittings.size() << " sittings";
  }
}

TEST(Lessons, PointToTheScrewGameOnlyIfItWasNeverPlayed) {
  const BothGames both;
  for (bool knows : {false, true}) {
    MatchPlayer player(5, {.save = [&] {
                         GetStorage<StorageGlobal>().guide.guideFinished.Remove("GUIDE_207");
                         GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
                         GetStorage<StorageScrew>().mainLevel = knows ? 3 : 1;
                         GetStorage<StorageScrew>().curLobbyUIType = int32_t(MixGamePlayType::TMatch);
                       }});
    GoHome(FsmStateType::TripleMatch);
    player.Play(2);
    EXPECT_EQ(GuideSubSystem::Instance()->Trigger(GuideTrigger::AfterAddResources, "5"), !knows);
  }
}

// The page of screws covers the town, so it mustn't show lessons about buildings.
TEST(Lessons, OnBuildingStayHiddenOnTheScrewPage) {
  const BothGames both;
  MatchPlayer player(3, {.save = [] {
                       GetStorage<StorageGlobal>().guide.guideFinished.Remove("GUIDE_208");
                       GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
                       GetStorage<StorageScrew>().mainLevel = 4;
                       GetStorage<StorageScrew>().curLobbyUIType = int32_t(MixGamePlayType::ScrewGame);
                     }});
  GoHome(FsmStateType::TripleMatch);
  player.Play(4);
  player.Picture("page_of_screws");
  EXPECT_EQ(GuideSubSystem::Instance()->GetCurGuideId(), "");
  EXPECT_TRUE(player.Tap("UINavigationBar/Root/Main"));
  player.Play(1);
  player.Tap("CurrencyLive");
  player.Play(1);
  player.Picture("lives_of_both_games");
  EXPECT_TRUE(UIViewSystem::Instance()->HasPopup()) << "the bank of lives opens even if no lives are missing";
}

}  // namespace
