#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/join_lobby.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "liveops/contests/weekly_challenge/weekly_windows.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/screw/levels/screw_lists.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/sound_player.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr char kLesson[] = "GUIDE_3202";
ScrewWeeklyChallengeController& Week() { return *ScrewWeeklyChallengeController::Instance(); }
const WeeklyLook& ScrewLook();

class ScrewWeeklyChallengeHelpView : public HelpPopup {
 public:
  static constexpr Address<ScrewWeeklyChallengeHelpView> kAddress{"UIWeeklyChallenge/UIScrewWeekChallengeHelp"};
};
class ScrewWeeklyChallengeView : public WeeklyLadderWindow {
 public:
  static constexpr Address<ScrewWeeklyChallengeView> kAddress{"UIWeeklyChallenge/UIScrewWeekChallenge"};
  const WeeklyLook& Look() const override { return ScrewLook(); }
};
class ScrewWeeklyChallengeLockView : public WeeklyPrizeWindow {
 public:
  static constexpr Address<ScrewWeeklyChallengeLockView> kAddress{"UIWeeklyChallenge/UIScrewWeekChallengeLock"};
  const WeeklyLook& Look() const override { return ScrewLook(); }
};
GAME_VIEW(ScrewWeeklyChallengeHelpView);
GAME_VIEW(ScrewWeeklyChallengeView);
GAME_VIEW(ScrewWeeklyChallengeLockView);

const WeeklyLook& ScrewLook() {
  static const WeeklyLook look{
      .week = []() -> WeeklyLadder& { return Week(); },
      .ladder = kViewKind<ScrewWeeklyChallengeView>,
      .help = kViewKind<ScrewWeeklyChallengeHelpView>,
      .prize = kViewKind<ScrewWeeklyChallengeLockView>,
      .gauge = GuideTargetType::ScrewWeeklyChallengeBtn,
      .tellTap = [](int32_t step) { BiUtil::SendGameEvent(BiUtil::GameEventScrewChallengeChestClick, step); },
      .locked = "&key.UI_weekchallenge_2",
      .next = "&key.UI_screwweek_next"};
  return look;
}

class ScrewWeeklyChallengeGateView : public WeeklyGauge {
 public:
  void OnViewOpen(ViewParam param) override {
    icon_->SetSprite("UIIconAllAtlas/screw");
    shown = SceneObject();
    EventDispatcher::Instance().Listen(this, &ScrewWeeklyChallengeGateView::OnHome);
    WeeklyGauge::OnViewOpen(std::move(param));
  }
  static inline Ref<Node> shown;

 private:
  const WeeklyLook& Look() const override { return ScrewLook(); }
  int32_t TakeGained() override {
    const int32_t gained = WeeklyGauge::TakeGained();
    // The page has its place by then, and the clouds have parted.
    if (gained > 0) CallLater(0.5f, {this, [this, gained] { FlyScrews(gained); }});
    return gained;
  }
  // What the level's screws have filled is the player's already.
  void OnHome(const EventScrewResultOtherExecute& home) {
    Refresh();
    auto& flights = FlySystem::Instance();
    for (auto& gift : Week().TakeGifts())
      flights.FlyItem(gift.id, gift.cnt, SceneObject(), {&flights, [turn = home.turn] {}});
  }
  // From the level that brought them.
  void FlyScrews(int32_t count) {
    constexpr int32_t kMost = 8;
    auto level = ParentView() ? ParentView()->SceneObject()->FindDeep("LevelButton") : nullptr;
    if (!level || !SceneObject()->Active()) return;
    auto& flights = FlySystem::Instance();
    const Vec2 from = flights.PlaceOf(level);
    PlayUISound("screw_weekly_reward");
    for (int32_t i = 0; i < std::min(kMost, count); ++i)
      flights.FlyObject(Copy(icon_->node(), flights.Root()),
                        {.from = from,
                         .to = flights.PlaceOf(icon_->node()),
                         .time = 0.5f,
                         .delay = 0.08f * float(i),
                         .scale = 0.6f,
                         .trail = false},
                        {&flights, [] { PlayUISound("screw_weekly_fly"); }});
  }
  Bound<Image> icon_{this, "Icon"};
};

Ref<Node> Place() {
  auto& gate = ScrewWeeklyChallengeGateView::shown;
  return gate && gate->Active() ? gate : nullptr;
}
bool Invite(LobbyTurn turn) {
  if (!Week().PopsUp() || !GuideSubSystem::Instance()->IsFinished(kLesson) ||
      !OpenInTurn<ScrewWeeklyChallengeView>(std::move(turn)))
    return false;
  Week().OnPopped();
  return true;
}
bool Teach(LobbyTurn turn) {
  auto* lobby = CommonUtils::TryGetLobbyView();
  return Week().Now() == WeeklyLadder::State::Runs && Place() && lobby &&
         lobby->NavBarView()->GetUIType() == UILobbyNavigationBarViewUIType::ScrewGameMain &&
         !UIViewSystem::Instance()->HasPopup() && Week().Kind().level() >= Week().Kind().opensAt() &&
         GuideSubSystem::Instance()->Trigger(GuideTrigger::ScrewWeeklyChallenge, "", std::move(turn));
}
const bool joined =
    RegisterLobbyEntry({"ButtonStars", &kViewKind<ScrewWeeklyChallengeGateView>, kScrewPage}) &&
    RegisterFlyTarget({&Place, ItemType::WeeklyChallengeCollect}) &&
    JoinLobby({.name = "ScrewWeeklyChallenge", .pages = kScrewPage, .invites = &Invite, .teaches = &Teach}) &&
    RegisterScrewGain("WeeklyChallenge",
                      [](bool) { return TMatchRewardItemData{"UIIconAllAtlas", "screw", true, Week().Brings()}; });

}  // namespace
