/*
 * Shows the screw game's weekly challenge with its own popups and a gauge beside the level button.
 * The gauge reads the controller's state for its fill, text and time; a tap opens the ladder while
 * the week runs, and the prize window when the ladder is finished or still locked. When a level's
 * result sends the player home, the gauge takes the granted gifts and lets them fly. Offer and
 * Teach are lobby checks that open the ladder once a week and start the lesson. Static
 * initialization registers it all, so nothing here is called directly.
 */
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/lobby_checks.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "engine/data/text.h"
#include "engine/ui/graphic.h"
#include "liveops/contests/weekly_challenge/weekly_challenge.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "modes/screw/levels/screw_lists.h"
#include "storage/screw.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/item_view.h"
#include "ui/rewards/reward_slot.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"
#include "ui/widgets/countdown.h"

using namespace engine;

namespace {

using State = WeeklyLadder::State;
// Offer holds back the ladder window until this lesson is finished.
constexpr char kLesson[] = "GUIDE_3202";
// Added to the present time to look up the prize of the week after this one.
constexpr int64_t kWeek = 604'800'000;  // ms
ScrewWeeklyChallengeController& Week() { return *ScrewWeeklyChallengeController::Instance(); }
// With no time left this is the present moment, so a countdown to it has nothing to count.
int64_t EndOfWeek() { return int64_t(ServerTime::Get().NowMs()) + Week().LeftMs(); }

class ScrewWeeklyChallengeHelpView : public HelpPopup {
 public:
  static constexpr Address<ScrewWeeklyChallengeHelpView> kAddress{"UIWeeklyChallenge/UIScrewWeekChallengeHelp"};
};
GAME_VIEW(ScrewWeeklyChallengeHelpView);

class ScrewWeeklyChallengeView : public UIPopup {
 public:
  static constexpr Address<ScrewWeeklyChallengeView> kAddress{"UIWeeklyChallenge/UIScrewWeekChallenge"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    // The window closes itself when the week ends, so it doesn't go on showing the steps of a week
    // that is over.
    time_->Until(EndOfWeek(), {this, &ScrewWeeklyChallengeView::OnClose});
    bar_->SetValue(Week().Part());
    count_->SetText(Format("{0}/{1}", Week().Gathered(), Week().Needed()));
    // The first child serves as the cell from which the container makes the others; each node gets
    // a RewardSlot as its child view.
    steps_ = {steps_node_->Child(0), [this](Ref<Node> node) { return AddChildView<RewardSlot>(node); }};
    steps_.UpdateWith(Week().Ladder(), [](const WeeklyChallengeReward* row, RewardSlot& slot, int32_t index) {
      RewardSlotParam step;
      step.items = {{row->RewardId, row->RewardCnt}};
      // The index counts from 0 and Step() from 1. At step 3, indexes 0 and 1 are Claimed, index 2
      // is Coming and the rest are Locked. Once the ladder is finished, Step() is past the last
      // index, so all are Claimed.
      step.state = index + 1 < Week().Step()    ? RewardState::Claimed
                   : index + 1 == Week().Step() ? RewardState::Coming
                                                : RewardState::Locked;
      slot.Refresh(step);
    });
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &ScrewWeeklyChallengeView::OnClose}; }

 private:
  void OnClose() { DoViewClose(); }
  void OnHelp() { UIViewSystem::Instance()->Open<ScrewWeeklyChallengeHelpView>(std::make_shared<HelpParam>()); }
  CellContainerWrapper<RewardSlot> steps_;
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Label> count_{this, "Root/Bar/Text"};
  Bound<Node> steps_node_{this, "Root/Steps"};
  Bound<Button> help_{this, "Root/HelpButton", &ScrewWeeklyChallengeView::OnHelp};
};
GAME_VIEW(ScrewWeeklyChallengeView);

struct WeeklyChallengeViewParam : UIViewParam {
  int64_t at = 0;                  // a time in the week whose prize is shown
  bool disableUnlockText = false;  // he has unlocked it long since
};
class ScrewWeeklyChallengeLockView : public UIPopup {
 public:
  static constexpr Address<ScrewWeeklyChallengeLockView> kAddress{"UIWeeklyChallenge/UIScrewWeekChallengeLock"};
  static ViewParam Sample() { return std::make_shared<WeeklyChallengeViewParam>(); }
  void OnViewOpen(ViewParam param) override {
    // Copied and not moved, because the parameters are read again below.
    UIPopup::OnViewOpen(param);
    // The cast isn't checked, so whoever opens this window must pass a WeeklyChallengeViewParam,
    // as ShowPrize does.
    auto& wanted = static_cast<WeeklyChallengeViewParam&>(*param);
    // The countdown is for players who have finished this week's ladder and wait for the next one.
    // Before the challenge is unlocked, the text names the level that opens it instead.
    time_->node()->SetActive(wanted.disableUnlockText && Week().LeftMs() > 0);
    time_->Until(EndOfWeek());
    if (wanted.disableUnlockText)
      tips_->SetKey("&key.UI_screwweek_next");
    else
      tips_->SetText(LocalizationManager::Instance().GetLocalizedStringWithFormat(
          "&key.UI_weekchallenge_2", std::to_string(Week().Kind().opensAt())));
    // Null if the week has no step marked as its large prize. The node is then hidden, and the
    // return below comes before the gift is read.
    auto* prize = WeeklyLadder::Prize(Week().LadderAt(wanted.at));
    prize_->SetActive(prize);
    if (!prize) return;
    auto item = std::make_shared<ItemViewParam>();
    item->data = {prize->RewardId, prize->RewardCnt};
    AddChildView<UIItemView>(prize_, item);
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &ScrewWeeklyChallengeLockView::OnClose}; }

 private:
  void OnClose() { DoViewClose(); }
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<Node> prize_{this, "Root/Prize"};
  Bound<Label> tips_{this, "Root/TipsText"};
  Bound<Button> continue_{this, "Root/ContinueButton", &ScrewWeeklyChallengeLockView::OnClose};
};
GAME_VIEW(ScrewWeeklyChallengeLockView);

// Beside the screws' level button: how full the present step is.
class ScrewWeeklyChallengeGateView : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    icon_->SetSprite("UIIconAllAtlas/screw");
    // Kept for Place(), through which the fly target and the lesson find the gauge without knowing
    // its view.
    shown = SceneObject();
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::ScrewWeeklyChallengeBtn, SceneObject());
    EventDispatcher::Instance().Listen(this, &ScrewWeeklyChallengeGateView::OnHome);
    LobbyEntry::OnViewOpen(std::move(param));
  }
  static inline Ref<Node> shown;

 private:
  bool Shown() override { return true; }
  int32_t PlayerLevel() override { return ScrewMainLevel(); }
  int32_t OpensAt() override { return Week().Kind().opensAt(); }
  // After the last step there is no current one and Part() is 0, so a finished ladder would look
  // empty without this case.
  float Part() override { return Week().Now() == State::Finished ? 1 : Week().Part(); }
  // The time is given only when the ladder is finished and the player waits for the next week. In
  // the other states the entry gets 0 and shows its text.
  int64_t LeftMs() override { return Week().Now() == State::Finished ? Week().LeftMs() : 0; }
  int32_t TakeGained() override { return Week().TakeGained(); }
  std::string Text() override {
    // Locked shows the unlocking level, a running week its count, such as 15/20. The dots stand
    // for a week that hasn't begun or a time that isn't known yet. Finished leaves the text empty.
    switch (Week().Now()) {
      case State::Locked:
        return Format("{0}", OpensAt());
      case State::Waits:
        return "…";
      case State::Runs:
        return WeeklyLadder::KnowsTime() ? Format("{0}/{1}", Week().Gathered(), Week().Needed()) : "…";
      case State::Finished:
        break;
    }
    return {};
  }
  void OnTap() override {
    Analytics::Get().SendGameEvent(BiUtil::GameEventScrewChallengeChestClick, {std::to_string(Week().Step())});
    auto& guides = *GuideSubSystem::Instance();
    // Must be read before FinishCurrent(), which ends the guide. The value is needed again below,
    // where a tap made during the lesson also opens the help, after the ladder.
    const bool taught = guides.IsShowingGuide();
    if (taught) guides.FinishCurrent(GuideTargetType::ScrewWeeklyChallengeBtn);
    // A time one week ahead selects the next week's ladder, even if that belongs to the table's
    // next round.
    if (Week().Now() == State::Finished) return ShowPrize(kWeek, true);
    if (Week().Now() != State::Runs) return;
    UIViewSystem::Instance()->Open<ScrewWeeklyChallengeView>();
    if (taught) UIViewSystem::Instance()->Open<ScrewWeeklyChallengeHelpView>(std::make_shared<HelpParam>());
  }
  // Here the present week's prize is shown, as a preview of what the unlocking level brings.
  void OnLockedTap() override { ShowPrize(0, false); }
  static void ShowPrize(int64_t later, bool unlocked) {
    auto param = std::make_shared<WeeklyChallengeViewParam>();
    param->at = int64_t(ServerTime::Get().NowMs()) + later;
    param->disableUnlockText = unlocked;
    UIViewSystem::Instance()->Open<ScrewWeeklyChallengeLockView>(param);
  }
  // What the level's screws have filled is the player's already.
  void OnHome(const EventScrewResultOtherExecute& home) {
    // Brings the gauge up to date before the gifts start from it.
    Refresh();
    auto& flights = FlySystem::Instance();
    // Taking the gifts removes them from the list of unseen ones, so the next return home doesn't
    // show them again.
    for (auto& gift : Week().TakeGifts()) {
      // The callback does nothing when called; it exists to hold a copy of the turn. The turn is
      // thus kept until the last flight has released its callback, and with no gifts nothing holds
      // it here.
      flights.FlyItem(gift.id, gift.cnt, SceneObject(), {&flights, [turn = home.turn] {}});
      // The pointer may be null. The sound is asked for only if at least one gift flies.
      if (home.needPlayAddSound) *home.needPlayAddSound = true;
    }
  }
  Bound<Image> icon_{this, "Icon"};
};

// Returns null if the gauge has not been opened, is gone or is inactive; Teach then doesn't start
// the lesson.
Ref<Node> Place() {
  auto& gate = ScrewWeeklyChallengeGateView::shown;
  return gate && gate->Active() ? gate : nullptr;
}
bool Offer(LobbyTurn turn) {
  // PopsUp() is false once the window has been shown this week, when no time is left, and in each
  // state but Runs. The turn is moved only if both conditions hold.
  return Week().PopsUp() && GuideSubSystem::Instance()->IsFinished(kLesson) &&
         OpenInTurn<ScrewWeeklyChallengeView>(std::move(turn));
}
bool Teach(LobbyTurn turn) {
  auto* lobby = CommonUtils::TryGetLobbyView();
  // The lobby is tested before its navigation bar is used, and the guide is triggered last because
  // that passes the turn on. The level must equal the unlocking one: if that is 20, this check
  // doesn't start the lesson at level 21.
  return Week().Now() == State::Runs && Place() && lobby &&
         lobby->NavBarView()->GetUIType() == UILobbyNavigationBarViewUIType::ScrewGameMain &&
         !UIViewSystem::Instance()->HasPopup() && ScrewMainLevel() == Week().Kind().opensAt() &&
         GuideSubSystem::Instance()->Trigger(GuideTrigger::ScrewWeeklyChallenge, "", std::move(turn));
}
// Evaluated from left to right, and a registration that returns false stops those after it. Offer
// is registered before Teach.
const bool joined = RegisterLobbyEntry({"ButtonStars", &kViewKind<ScrewWeeklyChallengeGateView>, kScrewPage}) &&
                    RegisterFlyTarget({&Place, ItemType::WeeklyChallengeCollect}) &&
                    RegisterLobbyCheck("CheckScrewWeeklyChallengePopUp", &Offer) &&
                    RegisterLobbyCheck("CheckScrewLobbyGuide.ScrewWeeklyChallengeGateView", &Teach) &&
                    RegisterScrewGain("WeeklyChallenge", [](bool) {
                      // Asked for when the gain is shown, so a week that begins during the level
                      // is already included in Brings().
                      return TMatchRewardItemData{"UIIconAllAtlas", "screw", true, Week().Brings()};
                    });

}  // namespace
