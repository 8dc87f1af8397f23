#include "core/launch_steps.h"
#include "core/services/currency_service.h"
#include "decoration/manager.h"
#include "engine/scene/camera.h"
#include "engine/ui/canvas.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/guide/guide_view.h"
#include "progress/home_param.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "tests/modes/match/match_player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// Somebody who opens the game for the first time. He taps where the finger points, plays the levels, and else presses
// whatever leads on.
struct Newcomer : MatchPlayer {
  std::vector<std::string> lessons;  // in the order in which he got them

  Newcomer() : MatchPlayer(1) {
    GetStorage<StorageGlobal>().guide.guideFinished.Clear();
    RunStepsAfterLogin();  // he finds a few boosters
    GoHome(FsmStateType::Login);
  }
  bool FollowsTheFinger() {
    auto& guides = *GuideSubSystem::Instance();
    if (!guides.IsShowingGuide()) return false;
    const std::string now = guides.GetCurGuideId();
    auto mask = UIViewSystem::Instance()->Get<GuideView>()->SceneObject()->FindDeep("Mask");
    if (!mask->Get<TutorialMask>()->Shows()) return false;
    if (lessons.empty() || lessons.back() != now) {
      lessons.push_back(now);
      Play(0.5);
      Picture("lesson_" + now);
    }
    if (!guides.IsShowingGuide()) return true;
    const Rect hole = mask->Get<TutorialMask>()->Hole();
    TapAt(Canvas::CameraOf(*mask)->WorldToScreen(mask->ToWorld(Vec3(hole.Center()))).xy());
    return true;
  }
  void Step() {
    if (Sees("UICGVideo(Clone)") && !Sees("Skip")) return;  // he watches
    if (FollowsTheFinger()) return;
    // The fox has shown him the other game; here he goes on with this one.
    if (ScrewLobbyPage() == MixGamePlayType::ScrewGame && Sees("UINavigationBar/Root/Main"))
      return void(Tap("UINavigationBar/Root/Main"));
    if (Match::Current() && Match::Current()->Rules().Begun() && !Match::Current()->Rules().Settled()) return Win();
    for (auto* button : {"SureSelectButton", "Continue", "Got it!", "Use it!", "Skip", "Collect", "Play",
                         "Root/CloseButton", "LevelButton"})
      if (Sees(button)) return void(Tap(button));
    TapAt({270, 300});
  }
};

struct FirstSteps : testing::TestWithParam<bool> {
  ~FirstSteps() override { UIViewSystem::isMixGamePlayer = nullptr; }
};
INSTANTIATE_TEST_SUITE_P(Lobbies, FirstSteps, testing::Values(false, true),
                         [](auto& info) { return info.param ? "OfBothGames" : "OfTheTripleMatch"; });

TEST_P(FirstSteps, LessonsLeadToTheSecondDecoration) {
  if (GetParam()) UIViewSystem::isMixGamePlayer = [] { return true; };
  Newcomer player;
  auto& guides = *GuideSubSystem::Instance();
  const int32_t last = 11;
  for (int step = 0; step < 400 && Currency::Get().MainLevel() < last; ++step) {
    player.Step();
    player.Play(1);
    if (step % 20 == 0) player.Picture("first_steps_" + std::to_string(step));
  }
  std::string order;
  for (auto& lesson : player.lessons) order += lesson + " ";
  for (auto* taught : {"GUIDE_200", "GUIDE_101", "GUIDE_104", "GUIDE_111", "GUIDE_112", "GUIDE_201", "GUIDE_202",
                       "GUIDE_203", "GUIDE_208"})
    EXPECT_TRUE(guides.IsFinished(taught)) << taught << " of " << order;
  int32_t built = 0;
  for (auto& area : DecoManager::Instance()->CurrentWorld()->Areas())
    area->EachNode([&](DecoNode& node) { built += node.IsOwned(); });
  EXPECT_GE(built, 2);
}

// Lessons on buildings stay away from the page of screws, which hides them.
TEST(Lessons, NeverPointBehindThePageOfScrews) {
  UIViewSystem::isMixGamePlayer = [] { return true; };
  {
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
    EXPECT_TRUE(UIViewSystem::Instance()->HasPopup()) << "the bank of lives, though none are missing";
  }
  UIViewSystem::isMixGamePlayer = nullptr;
}

}  // namespace
