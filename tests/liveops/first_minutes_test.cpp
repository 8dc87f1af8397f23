#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/game.h"
#include "engine/ui/scroll_view.h"
#include "liveops/framework/activity_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "progress/home_param.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// A player who knows everything but one event, and gets all its lessons.
struct FirstMinutes : testing::TestWithParam<std::string> {
  const bool screws = GetParam().starts_with("screw_");
  Player player{{.save = [this] {
    GetStorage<StorageTMatch>().mainLevel = GetStorage<StorageScrew>().mainLevel = 80;
    if (screws) GetStorage<StorageScrew>().curLobbyUIType = int32_t(MixGamePlayType::ScrewGame);
    for (int32_t world : {1, 2}) GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(world, true);
    constexpr int32_t kFirstOfEvents = 1700;
    for (auto& row : GameConfigManager::Instance()->GuideList())
      if (row.Id < kFirstOfEvents) GetStorage<StorageGlobal>().guide.guideFinished.Set(row.GuideId, row.GuideId);
  }}};
  FirstMinutes() {
    if (screws) UIViewSystem::isMixGamePlayer = [] { return true; };
    AddStates(Main::Game()->Fsm());
  }
  ~FirstMinutes() override { UIViewSystem::isMixGamePlayer = nullptr; }

  std::set<std::string> Buttons() const {
    std::set<std::string> names;
    for (auto* side : {"LeftGroup", "RightGroup"})
      if (auto column = player.Find(std::string(side) + "/ScrollView/Viewport/Content"))
        for (auto& button : column->Children())
          if (button->ActiveSelf()) names.insert(std::string(button->Name()));
    return names;
  }
  // Taps where lessons point, and closes windows, until nothing holds the player any more.
  void GoesOn() {
    auto& guides = *GuideSubSystem::Instance();
    std::string last;
    for (int steps = 0, same = 0; steps < 80; ++steps) {
      player.Play(0.5);
      if (player.FollowsLesson()) {
        const std::string lesson = guides.GetCurGuideId();
        same = std::exchange(last, lesson) == lesson ? same + 1 : 0;
        if (same > 12) break;
      } else if (UIViewSystem::Instance()->HasPopup()) {
        player.LeaveWindows();
      } else if (guides.GetCurGuideId().empty()) {
        return;
      }
    }
    player.Picture("stuck_" + GetParam());
    FAIL() << "the player is stuck after lesson " << last;
  }
};
INSTANTIATE_TEST_SUITE_P(Events, FirstMinutes, testing::ValuesIn(CalendarNames()),
                         [](auto& info) { return info.param; });

}  // namespace

TEST_P(FirstMinutes, LessonsLeadBackToTheNextLevel) {
  GoHome(FsmStateType::Login);
  player.Play(2);
  ASSERT_NO_FATAL_FAILURE(GoesOn());
  const auto before = Buttons();
  ActivityModel::Instance().Take({FromCalendar(GetParam())});
  player.Play(1.1);
  for (auto& name : Buttons())
    if (!before.contains(name)) {
      auto button = player.Find(name);
      if (auto column = button->GetAbove<ScrollView>()) CommonUtils::ScrollToCenter(column, button);
      player.Play(0.5);
      player.Tap(name);
      ASSERT_NO_FATAL_FAILURE(GoesOn()) << "after a tap on " << name;
    }
  for (int returns = 0; returns < 2; ++returns) {
    screws ? PlayScrewLevel() : PlayLevel();
    GoHome(screws ? FsmStateType::ScrewGame : FsmStateType::TripleMatch);
    player.Play(2);
    ASSERT_NO_FATAL_FAILURE(GoesOn());
  }
  EXPECT_TRUE(player.Tap("LevelButton"));
}
