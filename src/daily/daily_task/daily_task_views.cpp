/*
 * Draws the daily task window and its lobby button, and offers the window to the lobby. The window
 * holds no progress of its own: it reads the controller when it opens, on the controller's events
 * and on a regular tick. A tap on a line travels through the callbacks in TaskParam to the window,
 * which claims at the controller first and plays the animation afterwards. A claimed task of the
 * chain then changes its place, so a line isn't bound to one slot for good. Openings go through
 * Show, which tells the controller whether the player tapped.
 */
#include <algorithm>

#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/events/tasks.h"
#include "core/join_lobby.h"
#include "core/services/server_time_service.h"
#include "core/time/time_text.h"
#include "daily/daily_task/daily_task.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "items/rewards.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "progress/clock.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/widgets/bar_mark.h"
#include "ui/widgets/countdown.h"

using namespace engine;

namespace {

DailyTaskController& Tasks() { return *DailyTaskController::Instance(); }

// Lets a line report its taps without knowing the window. The slot is passed along because a line
// may show another slot later.
struct TaskParam : UIViewParam {
  Callback<void(int32_t slot)> claim, go;
};
// A line of the window, which can show the task of any slot.
class TaskView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(param);
    // With any other kind of param the line keeps the default param_, so the pointer isn't null.
    if (auto own = std::dynamic_pointer_cast<TaskParam>(param)) param_ = own;
    reward_ = AddChildView<RewardSlot>(item_);
  }
  int32_t Slot() const { return slot_; }
  Ref<Node> Points() const { return points_; }
  Ref<Node> Item() const { return item_; }
  // Fills in what depends on the slot alone, then leaves the changing rest to Refresh. It has to
  // run again whenever the line gets another slot or the slot gets another task, since Refresh
  // doesn't touch the title, the description or the reward.
  void Show(int32_t slot) {
    slot_ = slot;
    auto pay = Tasks().PayOf(slot);
    item_->SetActive(!pay.items.empty());
    RewardSlotParam reward;
    reward.items = pay.items;
    reward.state = RewardState::Coming;
    if (!pay.items.empty()) reward_->Refresh(reward);
    pointText_->SetText(std::to_string(pay.points));
    // The tasks of the chain are numbered from 1, so slot 2 is titled with 2 - 1 = 1.
    if (slot == DailyTaskController::kHonor)
      title_->SetKey("&key.UI_dailytask_honor");
    else
      title_->SetText(FilledText("&key.UI_dailytask_normal", slot - DailyTaskController::kHonor));
    text_->SetText(Tasks().TaskOf(slot).Desc());
    Refresh();
  }
  // Updates everything that may change while the window is open.
  void Refresh() {
    // The slot may be empty, for example before the first Show, when slot_ is 0. The line then
    // keeps its last look.
    auto* detail = Tasks().Detail(slot_);
    if (!detail) return;
    auto& task = Tasks().TaskOf(slot_);
    const bool open = Tasks().IsUnlocked(slot_), done = task.IsFinished(), claimed = task.IsRewarded();
    // As a signed number the difference turns negative once the end time has passed, instead of
    // becoming huge.
    const int64_t left = int64_t(detail->endTime - ServerTime::Get().NowMs());
    time_->SetActive(slot_ == DailyTaskController::kHonor && !claimed);
    if (time_->ActiveSelf()) time_->Find<Label>("Text")->SetText(CommonUtils::FormatPropItemTime(left));
    open_->SetActive(open);
    wait_->SetActive(!open);
    lock_->SetActive(!open);
    // Go needs a task that counts now, isn't done and has a place to jump to. Since it requires an
    // unfinished task and Claim a finished one, the two buttons don't show together.
    go_->node()->SetActive(open && !done && task.HasPlace());
    claim_->node()->SetActive(done && !claimed);
    check_->SetActive(claimed);
    // Progress beyond the target is cut off, so 7 of 5 fills the bar with 5 / 5 = 1. A target of 0
    // is divided by 1 instead.
    bar_->SetValue(float(std::min(task.Current(), task.Target())) / float(std::max(1, task.Target())));
    count_->SetText(task.Progress());
    SceneObject()->GetOrAdd<CanvasGroup>()->SetAlpha(claimed ? 0.7f : 1);
  }

 private:
  void OnClaim() { param_->claim(slot_); }
  void OnGo() { param_->go(slot_); }
  std::shared_ptr<TaskParam> param_ = std::make_shared<TaskParam>();
  int32_t slot_ = 0;
  Ref<RewardSlot> reward_;
  Bound<Node> item_{this, "Item"};
  Bound<Node> points_{this, "Points/Icon"};
  Bound<Label> pointText_{this, "Points/Text"};
  Bound<Label> title_{this, "Title"};
  Bound<Node> time_{this, "Time"};
  Bound<Node> open_{this, "Open"};
  Bound<Node> wait_{this, "Wait"};
  Bound<Label> text_{this, "Open/Text"};
  Bound<Slider> bar_{this, "Open/Bar"};
  Bound<Label> count_{this, "Open/Bar/Text"};
  Bound<Button> go_{this, "GoButton", &TaskView::OnGo};
  Bound<Button> claim_{this, "ClaimButton", &TaskView::OnClaim};
  Bound<Node> check_{this, "Check"};
  Bound<Node> lock_{this, "Lock"};
};

class DailyTaskMainView : public UIPopup {
 public:
  static constexpr Address<DailyTaskMainView> kAddress{"UIDailyTasks/UIDailyTasksMain"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    for (size_t i = 0; i < boxes_->ChildCount(); ++i) boxViews_.push_back(AddChildView<RewardSlot>(boxes_->Child(i)));
    // Both the chain's factory and the honour line must exist before ShowTasks runs, and before an
    // event or a tick can reach them.
    chain_ = {task_, [this](Ref<Node> node) { return MakeTask(node); }};
    honorView_ = MakeTask(honor_);
    auto& bus = EventDispatcher::Instance();
    bus.AddEventListener(EventName::DailyTaskDailyRefresh, this, &DailyTaskMainView::OnNewTasks);
    bus.AddEventListener(EventName::DailyTaskHonorRefreshOnTimeEnd, this, &DailyTaskMainView::OnNewHonor);
    bus.AddEventListener(EventName::DailyTaskWeeklyRefresh, this, &DailyTaskMainView::ShowWeek);
    TimeTickModel::Instance()->Register({this, &DailyTaskMainView::OnTick});
    ShowWeek();
    ShowTasks();
  }

 private:
  Ref<TaskView> MakeTask(Ref<Node> node) {
    auto param = std::make_shared<TaskParam>();
    param->claim = {this, &DailyTaskMainView::OnClaimTask};
    param->go = {this, &DailyTaskMainView::OnGo};
    return AddChildView<TaskView>(node, param);
  }
  void ShowTasks() {
    auto slots = Tasks().Slots();
    // Slots puts the honour task first if there is one. It has a fixed place in the window, so it
    // is taken out of the list before the rest goes to the chain's lines.
    const bool honor = !slots.empty() && slots[0] == DailyTaskController::kHonor;
    honor_->SetActive(honor);
    if (honor) {
      honorView_->Show(slots[0]);
      slots.erase(slots.begin());
    }
    chain_.UpdateWith(slots, [](int32_t slot, TaskView& view) { view.Show(slot); });
  }
  // The line is flattened at once and then grows to full height. A hundredth of the height is left
  // at the start.
  static Tween Unfold(const UIView& line) {
    line.SceneObject()->SetScale(Vec3{1, 0.01f, 1});
    return ScaleTo(line.SceneObject(), 1, 0.22f).SetEase(Ease::OutBack);
  }
  void OnNewHonor() {
    ShowTasks();
    Unfold(*honorView_);
  }
  void OnNewTasks() {
    // This also runs ShowTasks, so the chain already has its new lines when they unfold below.
    OnNewHonor();
    chain_.ForEach([](TaskView& view) { Unfold(view); });
  }
  // Refreshes the lines in place and leaves their order alone, so a tick doesn't disturb a claimed
  // line that is still waiting to move.
  void OnTick() {
    if (honor_->ActiveSelf()) honorView_->Refresh();
    chain_.ForEach([](TaskView& view) { view.Refresh(); });
    next_->SetText(FilledText("&key.UI_dailytask_new", CommonUtils::FormatPropItemTime(
                                                           int64_t(CrossDaysModel::Instance()->GetTodayLeftTime()))));
  }

  void ShowWeek() {
    time_->Until(int64_t(ServerTime::Get().NowMs()) + Tasks().WeekLeftMs());
    const auto boxes = Tasks().Boxes();
    // The last box sets the length of the bar, which relies on Boxes being sorted by points. With
    // boxes at 20, 50 and 100, a player with 120 points sees 100 of 100, and the first box stands
    // at 20 / 100 = 0.2. Without boxes the length is 1, which avoids a division by zero.
    const int32_t most = boxes.empty() ? 1 : std::max(1, boxes.back()->Point);
    const int32_t points = std::min(Tasks().Points(), most);
    points_->SetText(ProgressText(points, most));
    bar_->SetValue(float(points) / float(most));
    constexpr const char* kHues[] = {"green", "blue", "purple"};
    for (size_t i = 0; i < boxViews_.size(); ++i) {
      auto node = boxes_->Child(i);
      node->SetActive(i < boxes.size());
      // The prefab decides how many box views exist. Those without a row are hidden and skipped,
      // and rows beyond the last view aren't shown.
      if (i >= boxes.size()) continue;
      auto box = boxes[i];
      node->Get<Mark>()->PlaceAt(float(box->Point) / float(most));
      node->Find<Label>("Points")->SetText(std::to_string(box->Point));
      const bool claimed = Tasks().IsClaimed(*box);
      RewardSlotParam slot;
      slot.items = ItemsOf(box->RwdId, box->RwdNum);
      slot.state = claimed ? RewardState::Claimed : Tasks().IsReached(*box) ? RewardState::Ready : RewardState::Coming;
      slot.picture = Format("RewardAtlas/{0}_{1}", claimed ? "box-open" : "box", kHues[i % 3]);
      // The row reference is captured by value, because the loop variable is gone when the player
      // taps.
      slot.claim = {this, [this, box] { OnClaimBox(*box); }};
      boxViews_[i]->Refresh(slot);
    }
  }
  void OnClaimBox(const WeeklyReward& box) {
    ShowGranted(Tasks().Claim(box), {.reason = BiUtil::ItemChangeReason::DailyTaskIntegralReward});
    // Claim has changed the record by now, so this draws the box as open.
    ShowWeek();
  }

  void OnClaimTask(int32_t slot) {
    const auto pay = Tasks().Claim(slot);
    // A task may pay points without items, so both are checked. When both are missing nothing was
    // claimed, as with a second tap, and no animation starts.
    if (pay.points || !pay.items.empty()) ShowClaimed(slot, pay.items).Detach();
  }
  // The points fly to the week's bar, and the items rise and fade. Then the task moves down the list, behind those that
  // are still open.
  Task<> ShowClaimed(int32_t slot, std::vector<ItemData> items) {
    auto view = ViewOf(slot);
    // The reward was granted before this call, so without a line just the animation is dropped.
    if (!view) co_return;
    // Takes the claim button away before the first wait.
    view->Refresh();
    auto& fly = FlySystem::Instance();
    // A copy flies, so the line keeps its own icon. ShowWeek is handed over as the callback
    // instead of being called here, so the bar doesn't run ahead of the points.
    fly.FlyObject(Copy(view->Points(), fly.Root()),
                  {.from = fly.PlaceOf(view->Points()), .to = fly.PlaceOf(point_), .time = 0.5f},
                  {this, &DailyTaskMainView::ShowWeek});
    for (size_t i = 0; i < items.size(); ++i) {
      const Vec2 from = fly.PlaceOf(view->Item());
      // Several items start side by side: the third one, with i = 2, begins 220 to the right of
      // the first.
      fly.FlyItem_Flutter(items[i].id, items[i].cnt, {from.x + float(i) * 110, from.y});
    }
    // The honour task keeps its fixed place, so it has no move to show.
    if (slot == DailyTaskController::kHonor) co_return;
    co_await Seconds(1);
    // During the wait a new day may have given this line another slot, or the slot a new task that
    // isn't claimed. Folding it would then hide an open task.
    if (view->Slot() != slot || !Tasks().TaskOf(slot).IsRewarded()) co_return;
    co_await ScaleTo(view->SceneObject(), Vec3{1, 0.01f, 1}, 0.16f).SetEase(Ease::InQuad);
    ShowTasks();
    // ShowTasks may have given this folded line to another slot, so its height is restored. The
    // line that now shows the claimed task is looked up again and unfolds.
    view->SceneObject()->SetScale(1);
    if (auto last = ViewOf(slot)) Unfold(*last);
  }
  Ref<TaskView> ViewOf(int32_t slot) {
    if (slot == DailyTaskController::kHonor) return honorView_;
    Ref<TaskView> found;
    chain_.ForEach([&](TaskView& view) {
      if (view.Slot() == slot) found = &view;
    });
    return found;
  }

  void OnGo(int32_t slot) {
    // The turn is copied before the window closes, because Jump needs it afterwards.
    LobbyTurn turn = turn_;
    DoViewClose();
    Tasks().TaskOf(slot).Jump(std::move(turn));
  }
  void OnHelp() { HelpPopup::Show("UIDailyTasks/UIDailyTasksHelp"); }

  std::vector<Ref<RewardSlot>> boxViews_;
  CellContainerWrapper<TaskView> chain_;
  Ref<TaskView> honorView_;
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<Button> help_{this, "Root/HelpButton", &DailyTaskMainView::OnHelp};
  Bound<Slider> bar_{this, "Root/Week/Slider"};
  Bound<Label> points_{this, "Root/Week/Slider/Text"};
  Bound<Node> point_{this, "Root/Week/Slider/Point"};
  Bound<Node> boxes_{this, "Root/Week/Slider/Boxes"};
  Bound<Node> honor_{this, "Honor"};
  Bound<Label> next_{this, "NextText"};
  Bound<Node> task_{this, "Task"};
};
GAME_VIEW(DailyTaskMainView);

bool Show(bool bySelf, LobbyTurn turn = {}) {
  // If the window doesn't open, OnShown is skipped, so the controller doesn't count the task as
  // seen and the lobby hears false.
  if (!UIViewSystem::Instance()->Open<DailyTaskMainView>(std::make_shared<UIViewParam>(std::move(turn)))) return false;
  Tasks().OnShown(bySelf);
  return true;
}

bool PopUp(LobbyTurn turn) { return Tasks().PopsUp() && Show(true, std::move(turn)); }

class DailyTaskGateView : public LobbyEntry {
  bool Shown() override { return Tasks().IsOpen(); }
  LobbyFace Face() override {
    return {.text = LocalizationManager::Instance().GetLocalizedString("&key.UI_dailytask_entry"),
            .claim = Tasks().HasClaim()};
  }
  void OnTap() override { Show(false); }
};

// Runs while the program loads. The lobby gets two ways to open the window by itself: one for a
// finished task that the player hasn't seen, and one that follows PopsUp. Both pass true to Show,
// unlike a tap on the button.
const bool joined =
    RegisterLobbyEntry(
        {"ButtonDailyTasks", &kViewKind<DailyTaskGateView>, kClassicPage | kTMatchPage, nullptr, "target", "blue"}) &&
    JoinLobby({.name = "DailyTask",
               .prize = [](LobbyTurn turn) { return Tasks().HasUnseenTask() && Show(true, std::move(turn)); },
               .invites = &PopUp});

}  // namespace
