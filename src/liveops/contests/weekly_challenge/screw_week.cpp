/*
 * Puts the screw game's weekly challenge into the lobby and the level, using the shared weekly
 * windows. The progress lives in ScrewWeeklyChallengeController, which the views read through
 * Week() and ScrewLook(). The controller grants a gift as soon as a step is full; a later lobby
 * turn finds it in Gifts(), and the gauge takes it and hands it to FlySystem. The gauge stores
 * itself in shown when it opens, and Place() offers it to the fly target, the gifts and the
 * lesson. The registrations at the end run during static initialization and connect these parts to
 * the game.
 */
#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/join_lobby.h"
#include "items/underway.h"
#include "liveops/contests/weekly_challenge/weekly_windows.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/screw/play/screw_level.h"
#include "modes/screw/play/screw_lists.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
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

// Declared above the windows because they return it, and defined below them because it names their
// kinds. The look is built on the first call and then shared by the windows and the gauge.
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

// Returns how many screws the player has taken out in this level. They only count if it is won.
int32_t AtStake() {
  // The result is 0 without a level, before the server has told the time, and in each state but
  // Runs. The fail panel registered below relies on this: it appears only for a result above 0, so
  // it never announces a loss of screws that would not have counted.
  auto level = ScrewLevel::Current();
  return level && WeeklyLadder::KnowsTime() && Week().Now() == WeeklyLadder::State::Runs ? level->Rules().TakenCount()
                                                                                         : 0;
}
class WeeklyChallengeFailWidget : public UIView {
 public:
  static constexpr Address<WeeklyChallengeFailWidget> kAddress{"UIScrewMain/WeekChallengeGroup"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    text_->SetText(FilledText("&key.UI_screwweek_lose", AtStake()));
  }

 private:
  Bound<Label> text_{this, "Text"};
};
GAME_VIEW(WeeklyChallengeFailWidget);

class ScrewWeeklyChallengeGateView : public WeeklyGauge {
 public:
  void OnViewOpen(ViewParam param) override {
    icon_->SetSprite("UIIconAllAtlas/screw");
    shown = this;
    RefreshOn(EventScrewResultOtherExecute::kName);
    WeeklyGauge::OnViewOpen(std::move(param));
  }
  static inline Ref<ScrewWeeklyChallengeGateView> shown;
  // Neither taps nor the lobby's next windows wait for the gifts. If the player starts a level first, the counters
  // simply go up.
  Task<> FlyGifts() {
    Refresh();  // shows the gauge full
    const auto gifts = Week().TakeGifts();
    // Lives in the coroutine's frame across the wait below, until FlyGifts ends. It is declared
    // after gifts and is therefore destroyed before them.
    const Underway waiting(gifts);
    // Both branches lead to OnGiftShown: as the callback of the flight, or directly if the gauge
    // can't be waited for in sight.
    if (co_await InSight(kFills))
      FlySystem::Instance().FlyItems(gifts, SceneObject(), {this, &ScrewWeeklyChallengeGateView::OnGiftShown});
    else
      OnGiftShown();
  }

 private:
  const WeeklyLook& Look() const override { return ScrewLook(); }
  LobbyFace Face() override {
    LobbyFace face = WeeklyGauge::Face();
    face.claim = false;  // gifts fly by themselves, a tap doesn't open them
    return face;
  }
};

// Returns null if no gauge is open or its object is inactive, so FlyGifts and Teach also use it to
// ask whether the gauge is there.
Ref<Node> Place() {
  auto& gate = ScrewWeeklyChallengeGateView::shown;
  return gate && gate->SceneObject()->Active() ? gate->SceneObject() : nullptr;
}
// Shows the gifts of full steps, even if the screws could only be counted after the level. They have been granted
// already.
bool FlyGifts(LobbyTurn) {
  // Gifts() only looks at the list. With a hidden gauge the gifts stay in it, and a later turn can
  // still show them; they are taken in the gauge's coroutine.
  if (!Place() || Week().Gifts().empty()) return false;
  ScrewWeeklyChallengeGateView::shown->FlyGifts().Detach();
  return true;
}
bool Invite(LobbyTurn turn) {
  // The turn is moved in the last operand, so it is left alone while the lesson is unfinished.
  return GuideSubSystem::Instance()->IsFinished(kLesson) &&
         OpenWhenDue<ScrewWeeklyChallengeView>(Week(), std::move(turn));
}
bool Teach(LobbyTurn turn) {
  auto* lobby = CommonUtils::TryGetLobbyView();
  // The lobby is tested before its navigation bar is read. The level may also be past the
  // unlocking one: if the challenge opens at 20, a player at level 25 can still get the lesson.
  return Week().Now() == WeeklyLadder::State::Runs && Place() && lobby &&
         lobby->NavBarView()->GetUIType() == UILobbyNavigationBarViewUIType::ScrewGameMain &&
         !UIViewSystem::Instance()->HasPopup() && Week().Kind().level() >= Week().Kind().opensAt() &&
         GuideSubSystem::Instance()->Trigger(GuideTrigger::ScrewWeeklyChallenge, "", std::move(turn));
}
// Each registration runs only if those before it returned true, so a failing one also stops the
// rest. Gifts are the lobby's result, the ladder window its invitation, and the guide its lesson.
const bool joined = RegisterLobbyEntry({"ButtonStars", &kViewKind<ScrewWeeklyChallengeGateView>, kScrewPage}) &&
                    RegisterFlyTarget({&Place, ItemType::WeeklyChallengeCollect}) &&
                    JoinLobby({.name = "ScrewWeeklyChallenge",
                               .pages = kScrewPage,
                               .result = &FlyGifts,
                               .invites = &Invite,
                               .teaches = &Teach}) &&
                    RegisterScrewPanel({"WeeklyChallenge", LevelMoment::AtStake, [] { return AtStake() > 0; },
                                        kViewKind<WeeklyChallengeFailWidget>}) &&
                    RegisterScrewGain("WeeklyChallenge", [](bool) {
                      return TMatchRewardItemData{"UIIconAllAtlas", "screw", true, Week().Brings()};
                    });

}  // namespace
