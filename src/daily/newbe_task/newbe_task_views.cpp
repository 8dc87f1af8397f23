/*
 * Shows the beginner's boxes in the lobby: a main window, a greeting, a window for a single gift
 * and the lobby button. DueAtHome picks at most one thing to announce, so the gift, the greeting
 * and the reminder don't compete. Inside the main window a claim runs in a circle: Run counts the
 * bar up and claims a ready box, the reward window covers the scene, then Bake drops the cake
 * layer and calls Run again. When no box is left, the window closes itself.
 */
#include <algorithm>

#include "config/filled_text.h"
#include "core/join_lobby.h"
#include "core/services/next_level_service.h"
#include "core/services/server_time_service.h"
#include "core/time/time_text.h"
#include "daily/newbe_task/newbe_task.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "progress/clock.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/widgets/looks.h"

using namespace engine;

namespace {

using State = ENewbeTaskState;
using Due = NewbeTaskController::Due;
NewbeTaskController& Ladder() { return *NewbeTaskController::Instance(); }

// Shows three boxes and a cake, which gets a layer with each box. A box that is ready opens by itself.
class NewbeTaskMainPopup : public UIPopup {
 public:
  static constexpr Address<NewbeTaskMainPopup> kAddress{"UINewbeTask/UINewbeTaskMain"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    for (size_t i = 0; i < boxes_->ChildCount(); ++i) views_.push_back(AddChildView<RewardSlot>(boxes_->Child(i)));
    // This must come before Refresh, which draws the bar at the old level, so that Run can count
    // up from there. It also marks the present level as shown, so the next opening doesn't repeat
    // the count.
    level_ = Ladder().TakeShownLevel();
    Refresh();
    TimeTickModel::Instance()->Register({this, &NewbeTaskMainPopup::OnTick});
  }

 protected:
  // Holds Run back until the opening animation is over, so the player sees the bar move.
  Callback<void()> OpenAnimComplete() override { return {this, &NewbeTaskMainPopup::OnOpened}; }

 private:
  void OnOpened() { Run().Detach(); }
  void Refresh() {
    // Both values are kept for OnTick, which compares them with the controller. They must be set
    // before the OnTick call at the end, or the two methods would call each other without end.
    const int32_t box = box_ = Ladder().Current();
    const State state = state_ = Ladder().StateOf(box);
    // Hides the bar while the current box waits for its day, and also after the last claim, when
    // StateOf reports Lock for a box that doesn't exist.
    const bool counts = state == State::NoReward || state == State::CanClaim;
    constexpr const char* kHues[] = {"green", "blue", "purple"};
    for (int32_t i = 0; i < int32_t(views_.size()); ++i) {
      const bool claimed = Ladder().StateOf(i + 1) == State::Claimed, current = i + 1 == box;
      RewardSlotParam slot;
      slot.items = NewbeTaskController::RewardsOf(i + 1);
      // A box after the current one is shown as locked even if its level is passed, because the
      // boxes are claimed in turn.
      slot.state = claimed                               ? RewardState::Claimed
                   : current && state == State::CanClaim ? RewardState::Ready
                   : current                             ? RewardState::Coming
                                                         : RewardState::Locked;
      slot.picture = Format("RewardAtlas/{0}_{1}", claimed ? "box-open" : "box", kHues[i % 3]);
      slot.claim = {this, &NewbeTaskMainPopup::OnClaim};
      views_[size_t(i)]->Refresh(slot);
      boxes_->Child(size_t(i))->SetScale(current ? 1.2f : 1);
    }
    // Layer i belongs to box i + 1, so the cake needs its layers in the order of the boxes.
    for (size_t i = 0; i < cake_->ChildCount(); ++i)
      cake_->Child(i)->SetActive(Ladder().StateOf(int32_t(i) + 1) == State::Claimed);
    bar_->node()->SetActive(counts);
    ShowLevel(level_);
    claim_->node()->SetActive(state == State::CanClaim);
    play_->node()->SetActive(state != State::CanClaim && Ladder().IsOpen());
    GreyOutUnless(*play_->node(), state != State::Lock);
    playText_->SetKey(state == State::Lock ? "&key.UI_3dayTask_tomorrow" : "&key.UI_3dayTask_play1");
    left_->SetText(FilledText("&key.UI_3dayTask_desc1", Ladder().LeftBoxes()));
    left_->node()->Parent()->SetActive(Ladder().IsOpen());
    guests_->SetActive(!Ladder().IsOpen());
    OnTick();
  }
  void OnTick() {
    const int32_t box = Ladder().Current();
    if (box != box_) return;                                // the reward just claimed still covers this window
    if (Ladder().StateOf(box) != state_) return Refresh();  // a new day has begun
    // This goes before the check for Lock, because after the last claim the state is Lock too and
    // there is no day to wait for.
    if (!Ladder().IsOpen())
      goal_->SetKey("&key.UI_3dayTask_help3");
    else if (Ladder().StateOf(box) == State::Lock)
      goal_->SetText(
          FilledText("&key.UI_3dayTask_desc4", CommonUtils::FormatLongToTimeStr(Ladder().StartsInMs(box), true)));
    else
      goal_->SetText(FilledText("&key.UI_3dayTask_desc2", Ladder().TargetOf(box)));
  }
  void ShowLevel(int32_t level) {
    const int32_t target = Ladder().TargetOf(Ladder().Current());
    bar_->SetValue(float(level) / float(target));
    levels_->SetText(ProgressText(level, target));
  }

  // Shows the levels won since the last visit, then claims the box if it is ready.
  Task<> Run() {
    // The count stops at the target: with 7 levels passed and a target of 5 it runs to 5.
    const int32_t to = std::min(NewbeTaskController::Passed(), Ladder().TargetOf(Ladder().Current()));
    if (bar_->node()->ActiveSelf() && level_ < to)
      co_await Count(float(level_), float(to), 0.5f, {this, [this](float now) { ShowLevel(int32_t(now)); }});
    // The full level is kept, not the capped one, so the next box starts from 7 in that case.
    level_ = NewbeTaskController::Passed();
    // The state is read again here, since the player may have tapped the claim button during the
    // count.
    if (Ladder().StateOf(Ladder().Current()) == State::CanClaim) OnClaim();
  }
  void OnClaim() {
    // Claim moves the current box on, so the number is taken first. Bake needs that of the box
    // just claimed.
    const int32_t box = Ladder().Current();
    auto items = Ladder().Claim();
    // Nothing was granted, so the window is just brought up to date.
    if (items.empty()) return Refresh();
    ShowGranted<UIGetGradeRewardView>(std::move(items), {.reason = BiUtil::ItemChangeReason::NoviceTask}, {}, box,
                                      {this, [this, box] { Bake(box).Detach(); }});
  }
  Task<> Bake(int32_t box) {
    // Catches up with the claim, which OnTick has ignored so far, and switches the new layer on.
    // Only then can the layer be seen falling.
    Refresh();
    // Box 1 has layer 0. If the prefab has no layer for the box, the fall is skipped and the rest
    // goes on.
    if (auto layer = cake_->Child(size_t(box) - 1)) {
      const Vec3 place = layer->Position();
      layer->SetPosition(place + Vec3{0, 260, 0});
      PlayUISound("Yx_Reward");
      co_await MoveTo(layer, place, 0.5f).SetEase(Ease::OutBounce);
    }
    // The next box may be ready already, and Run then claims it in the same way. Otherwise the
    // window stays open for the player.
    if (Ladder().IsOpen()) co_return co_await Run();
    co_await Seconds(2);
    DoViewClose();
  }

  void OnPlay() {
    // While the box waits for its day, a tap explains this instead of starting a level, and the
    // window stays open.
    if (Ladder().StateOf(Ladder().Current()) == State::Lock)
      return FlySystem::Instance().ShowTip("&key.UI_3dayTask_tomorrowTips");
    // The turn is copied before the window closes, because the next level's window takes it over.
    LobbyTurn turn = turn_;
    DoViewClose();
    NextLevel::Get().Open(std::move(turn));
  }
  void OnHelp() { HelpPopup::Show("UINewbeTask/UINewbeTaskHelp"); }

  int32_t level_ = 0;  // the level that the bar shows
  int32_t box_ = 0;
  State state_ = State::Lock;
  std::vector<Ref<RewardSlot>> views_;
  Bound<Node> boxes_{this, "Root/Boxes"};
  Bound<Node> cake_{this, "Root/Cake"};
  Bound<Node> guests_{this, "Root/Guests"};  // shown when the cake is complete
  Bound<Label> left_{this, "Root/Left/Text"};
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Label> levels_{this, "Root/Bar/Text"};
  Bound<Label> goal_{this, "Root/Goal"};
  Bound<Button> claim_{this, "Root/ClaimButton", &NewbeTaskMainPopup::OnClaim};
  Bound<Button> play_{this, "Root/PlayButton", &NewbeTaskMainPopup::OnPlay};
  Bound<Label> playText_{this, "Root/PlayButton/Text"};
  Bound<Button> help_{this, "Root/HelpButton", &NewbeTaskMainPopup::OnHelp};
};
GAME_VIEW(NewbeTaskMainPopup);

bool ShowMain(Due why, LobbyTurn turn = {}) {
  if (!UIViewSystem::Instance()->Open<NewbeTaskMainPopup>(std::make_shared<UIViewParam>(std::move(turn)))) return false;
  // Noted after the window has really opened, so a failed attempt doesn't use up the day's
  // reminder.
  Ladder().OnShown(why);
  return true;
}

// The greeting, which hands its lobby turn to the main window. It passes Due::Nothing there,
// because the player asked for that window by a tap.
class NewbeTaskBeginPopup : public UIPopup {
 public:
  static constexpr Address<NewbeTaskBeginPopup> kAddress{"UINewbeTask/UINewbeTaskEntrance"};

 private:
  void OnPlay() {
    LobbyTurn turn = turn_;
    DoViewClose();
    ShowMain(Due::Nothing, std::move(turn));
  }
  Bound<Button> play_{this, "Root/PlayButton", &NewbeTaskBeginPopup::OnPlay};
};
GAME_VIEW(NewbeTaskBeginPopup);

class NewbeTaskGateView : public LobbyEntry {
  bool Shown() override { return Ladder().IsOpen(); }
  LobbyFace Face() override {
    const auto state = Ladder().StateOf(Ladder().Current());
    return {.text = LocalizationManager::Instance().GetLocalizedString(state == State::Lock ? "&key.UI_3dayTask_nextday"
                                                                                            : "&key.UI_3dayTask_title"),
            .claim = state == State::CanClaim,
            .part = float(NewbeTaskController::Passed()) / float(Ladder().TargetOf(Ladder().Current()))};
  }
  void OnTap() override {
    // A player who finds the window alone is spared the greeting from then on.
    if (ShowMain(Due::Nothing)) Ladder().OnFound();
  }
};

// Gives the gift a prefab of its own and takes all behaviour from the base.
class NewbeTaskRewardView : public UIGetRewardNoLimitView {
 public:
  static constexpr Address<NewbeTaskRewardView> kAddress{"UINewbeTask/UINewbeTaskReward"};
};
GAME_VIEW(NewbeTaskRewardView);

// Shows only the gift, because the player can look at the cake at any time. The last gift opens the main window
// instead, where the player sees the cake completed.
bool ShowGift(LobbyTurn turn) {
  if (Ladder().DueAtHome() != Due::Reward) return false;
  // A reward is due, so a single box left must be the ready one. It isn't claimed here, because
  // the main window does that itself once it has opened.
  if (Ladder().LeftBoxes() == 1) return ShowMain(Due::Reward, std::move(turn));
  ShowGranted<NewbeTaskRewardView>(Ladder().Claim(), {.reason = BiUtil::ItemChangeReason::NoviceTask}, std::move(turn));
  return true;
}
bool Greet(LobbyTurn turn) {
  if (Ladder().DueAtHome() != Due::Welcome ||
      !UIViewSystem::Instance()->Open<NewbeTaskBeginPopup>(std::make_shared<UIViewParam>(std::move(turn))))
    return false;
  // Sets the flag that keeps DueAtHome from asking for the greeting again.
  Ladder().OnShown(Due::Welcome);
  return true;
}
bool Invite(LobbyTurn turn) { return Ladder().DueAtHome() == Due::Today && ShowMain(Due::Today, std::move(turn)); }

// The greeting joins under a name of its own, because the first entry's news is already taken by
// the gift.
const bool joined = RegisterLobbyEntry({"Button3DayTask", &kViewKind<NewbeTaskGateView>, kClassicPage | kTMatchPage,
                                        nullptr, "cake", "orange"}) &&
                    JoinLobby({.name = "NewbeTask", .news = &ShowGift, .invites = &Invite}) &&
                    JoinLobby({.name = "NewbeTaskGreeting", .news = &Greet});

}  // namespace
