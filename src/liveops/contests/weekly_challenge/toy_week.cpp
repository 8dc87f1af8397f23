/*
 * Puts the triple match's weekly challenge into the lobby and the strip before a level, using the
 * shared weekly windows. WeeklyChallengeController supplies the item of the week, the progress and
 * the time left of the boost, and the views read them again when they open or refresh, since the
 * item changes with the week. Gifts are already granted when the lobby asks for results: OpenGifts
 * lets the gauge fill first if it is visible, then ShowGifts takes them and opens the reward
 * window. The registrations at the end run during static initialization and connect gauge, fly
 * targets, lobby turns and level strip.
 */
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/time/time_text.h"
#include "liveops/contests/weekly_challenge/weekly_windows.h"
#include "liveops/framework/event_strip.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/item_kinds.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// Invite doesn't offer the ladder window before this lesson is finished.
constexpr char kLesson[] = "GUIDE_3201";
WeeklyChallengeController& Week() { return *WeeklyChallengeController::Instance(); }
const WeeklyLook& ToyLook();

class WeeklyChallengeHelpView : public HelpPopup {
 public:
  static constexpr Address<WeeklyChallengeHelpView> kAddress{"UIWeeklyChallenge/UIWeekChallengeHelp"};
  void OnViewOpen(ViewParam param) override {
    HelpPopup::OnViewOpen(std::move(param));
    icon_->SetSprite(WeeklyPicture(Week().Item()));
  }

 private:
  Bound<Image> icon_{this, "Root/Step1/Icon"};
};
// The ladder window of the triple match, with the picture of the week at the top.
class WeeklyChallengeView : public WeeklyLadderWindow {
 public:
  static constexpr Address<WeeklyChallengeView> kAddress{"UIWeeklyChallenge/UIWeekChallenge"};
  void OnViewOpen(ViewParam param) override {
    WeeklyLadderWindow::OnViewOpen(std::move(param));
    // The boost is shown once for the opening and again on each WeeklyChallengeStateReset, so an
    // open window follows a boost that changes.
    ShowBoost();
    EventDispatcher::Instance().AddEventListener(EventName::WeeklyChallengeStateReset, this,
                                                 &WeeklyChallengeView::ShowBoost);
  }

 private:
  const WeeklyLook& Look() const override { return ToyLook(); }
  void Show() override {
    WeeklyLadderWindow::Show();
    icon_->SetSprite(WeeklyPicture(Week().Item()));
    // If the table has no row for the recorded week, the picture keeps the sprite it has.
    if (auto week = GameConfigManager::Instance()->GetWeeklyChallenge(Week().Kind().record().curWeekId))
      picture_->SetSprite("ContestsAtlas/" + week->WeekPicture);
  }
  void ShowBoost() {
    // The leading :: selects the function of this file even if a base class has a member called
    // Week. It returns the toys' own controller, which has BuffMs().
    const int64_t doubled = ::Week().BuffMs();
    doubled_->node()->SetActive(doubled > 0);
    // The countdown needs a point in time, not a duration: with 90,000 ms left, it ends at the
    // server's present time plus 90,000. The callback then hides the node, so the window needs no
    // other signal when the boost runs out.
    doubled_->Until(int64_t(ServerTime::Get().NowMs()) + doubled,
                    {this, [this] { doubled_->node()->SetActive(false); }});
  }
  Bound<Image> icon_{this, "Root/Bar/Icon"};
  Bound<Image> picture_{this, "Root/Picture"};
  Bound<Countdown> doubled_{this, "Root/Doubled"};
};
class WeeklyChallengeLockView : public WeeklyPrizeWindow {
 public:
  static constexpr Address<WeeklyChallengeLockView> kAddress{"UIWeeklyChallenge/UIWeekChallengeLock"};
  const WeeklyLook& Look() const override { return ToyLook(); }
};
// Shows the gifts of full steps, which have been granted already.
class WeeklyChallengeGetRewardView : public UIGetRewardNoLimitView {
 public:
  static constexpr Address<WeeklyChallengeGetRewardView> kAddress{UIGetRewardNoLimitView::kAddress.path};
};
GAME_VIEW(WeeklyChallengeHelpView);
GAME_VIEW(WeeklyChallengeView);
GAME_VIEW(WeeklyChallengeLockView);
GAME_VIEW(WeeklyChallengeGetRewardView);

// Defined below the windows because it names their kinds; they use the declaration above. The tap
// event is sent without the step, so the lambda ignores its argument.
const WeeklyLook& ToyLook() {
  static const WeeklyLook look{.week = []() -> WeeklyLadder& { return Week(); },
                               .ladder = kViewKind<WeeklyChallengeView>,
                               .help = kViewKind<WeeklyChallengeHelpView>,
                               .prize = kViewKind<WeeklyChallengeLockView>,
                               .gauge = GuideTargetType::WeeklyChallengeBtn,
                               .tellTap = [](int32_t) { BiUtil::SendGameEvent(BiUtil::GameEventChallengeChestClick); },
                               .locked = "&key.UI_week_locked",
                               .next = "&key.UI_week_next"};
  return look;
}

// The gifts are taken when this is called, not when the turn was given. A delayed call therefore
// also shows gifts that were added in the meantime, and TakeGifts() hands them to a single window.
void ShowGifts(LobbyTurn turn, Callback<void()> then = nullptr) {
  ShowGranted<WeeklyChallengeGetRewardView>(Week().TakeGifts(), {.reason = BiUtil::ItemChangeReason::ChallengeActivite},
                                            std::move(turn), 0, std::move(then));
}

class WeeklyChallengeGateView : public WeeklyGauge {
 public:
  void OnViewOpen(ViewParam param) override {
    shown = this;
    WeeklyGauge::OnViewOpen(std::move(param));
    RefreshOn(EventName::WeeklyChallengeStateReset);
  }
  static inline Ref<WeeklyChallengeGateView> shown;
  void OpenGifts(LobbyTurn turn) {
    // The gauge gets the time kFills to fill before the window opens. The lambda's copy of the
    // turn keeps it alive during this wait, and OnGiftShown is passed on so that the gauge hears
    // of the shown gifts.
    CallLater(kFills, {this, [this, turn] { ShowGifts(turn, {this, &WeeklyChallengeGateView::OnGiftShown}); }});
  }

 private:
  const WeeklyLook& Look() const override { return ToyLook(); }
  LobbyFace Face() override {
    icon_->SetSprite(WeeklyPicture(Week().Item()));  // a different item each week
    // The base goes first, because the tag and the time below replace what it has set. Without a
    // boost, the tag is emptied and the week's time stays.
    LobbyFace face = WeeklyGauge::Face();
    const int64_t doubled = ::Week().BuffMs();
    face.tag = doubled > 0 ? "x2" : "";
    if (doubled > 0) ShowTime(CommonUtils::GetUnlimiteLeftTimeString(doubled));  // instead of the week's
    return face;
  }
};

// Shown before a level: the item among its toys, and the step that it fills.
class WeeklyChallengeStrip : public EventStrip {
 public:
  static constexpr Address<WeeklyChallengeStrip> kAddress{"Activities/Chests/ChestStrip"};
  void OnViewOpen(ViewParam param) override {
    EventStrip::OnViewOpen(std::move(param));
    // Null once the ladder is finished. The gift's picture is then an empty name, Part() is 0, and
    // the test below keeps the step from being read.
    auto* step = Week().Current();
    Show(WeeklyPicture(Week().Item()), step ? WeeklyPicture(step->RewardId) : "", Week().Part(), Week().Gathered(),
         Week().Needed());
    doubles_->SetActive(step && DoublesItems(step->RewardId));
    ShowLeft(Week().LeftMs());
    // Fills in the boost's node and time now, so that the strip doesn't show the layout's own
    // values until the first update.
    OnViewUpdate(0);
  }
  void OnViewUpdate(float delta) override {
    EventStrip::OnViewUpdate(delta);
    // Read anew at each update, so a boost that ends while the strip is open disappears from it.
    const int64_t doubled = Week().BuffMs();
    doubled_->SetActive(doubled > 0);
    doubledTime_->SetText(CommonUtils::GetUnlimiteLeftTimeString(doubled));
  }

 private:
  Bound<Node> doubled_{this, "Doubled"};
  Bound<Label> doubledTime_{this, "Doubled/Time"};
  Bound<Node> doubles_{this, "Box/Doubles"};  // the gift is such a boost
};
GAME_VIEW(WeeklyChallengeStrip);

// Returns null if no gauge is open or its object is inactive. OpenGifts and Teach use this to ask
// whether the gauge can be seen.
Ref<Node> Place() {
  auto& gate = WeeklyChallengeGateView::shown;
  return gate && gate->SceneObject()->Active() ? gate->SceneObject() : nullptr;
}
bool OpenGifts(LobbyTurn turn) {
  if (Week().Gifts().empty()) return false;
  // Without a visible gauge there is no filling to wait for, so the window is opened at once. In
  // both cases the gifts are shown and the turn is passed on.
  Place() ? WeeklyChallengeGateView::shown->OpenGifts(std::move(turn)) : ShowGifts(std::move(turn));
  return true;
}
bool Invite(LobbyTurn turn) {
  // The turn is moved only when the lesson is finished; otherwise the first operand ends the
  // expression.
  return GuideSubSystem::Instance()->IsFinished(kLesson) && OpenWhenDue<WeeklyChallengeView>(Week(), std::move(turn));
}
bool Teach(LobbyTurn turn) {
  // The lesson starts only when the week runs, the gauge is there to be pointed at, the town is
  // shown and no popup covers it. The turn is moved last, so a failed condition leaves it
  // untouched.
  return Week().Now() == WeeklyLadder::State::Runs && Place() && CommonUtils::ShowsTown() &&
         !UIViewSystem::Instance()->HasPopup() && Currency::Get().MainLevel() >= Week().Kind().opensAt() &&
         GuideSubSystem::Instance()->Trigger(GuideTrigger::WeeklyChallenge, "", std::move(turn));
}
// A registration that returns false stops those after it. The last operand is an assignment: it
// makes the boost's item kind show the item of the week, asked for at each use, and counts as true
// because a function has just been stored.
const bool joined =
    RegisterLobbyEntry({"ButtonWeeklyChallenge", &kViewKind<WeeklyChallengeGateView>}) &&
    RegisterFlyTarget({&Place, ItemType::WeeklyChallengeCollect}) &&
    RegisterFlyTarget({&Place, ItemType::WeeklyChallengeBuff}) &&
    JoinLobby({.name = "WeeklyChallenge", .result = &OpenGifts, .invites = &Invite, .teaches = &Teach}) &&
    RegisterLevelPanel({"WeeklyChallenge", LevelMoment::Strip,
                        [] { return Week().Now() == WeeklyLadder::State::Runs && WeeklyLadder::KnowsTime(); },
                        kViewKind<WeeklyChallengeStrip>}) &&
    (ItemKindOf(ItemType::WeeklyChallengeBuff).shownItem = [] { return Week().Item(); });

}  // namespace
