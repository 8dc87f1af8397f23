#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "economy/shop/buy_button.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "liveops/boards/persist/windows.h"
#include "liveops/framework/event_popup.h"
#include "lobby/guide/guide_sub_system.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/early_tap_filter.h"

using namespace engine;

namespace {

void CashIn();

// Asks whether the player wants to stop and keep the rewards so far.
class QuitSurePopup : public EventPopup {
 public:
  static constexpr Address<QuitSurePopup> kAddress{"Activities/Persist/UIPersistTips"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    const bool empty = !HasRewards();
    text_->SetKey(!empty                      ? "&key.UI_xmas_exit_desc1"
                  : Trail().Rewards().empty() ? "&key.UI_xmas_exit_desc2"
                                              : "&key.UI_xmas_exit_lost");
    quitText_->SetKey(empty ? "&key.UI_xmas_exit_quit" : "&key.UI_xmas_exit_collect");
    AddChildView<ItemRow>(items_)->Show(Trail().Rewards());
    nothing_->SetActive(Trail().Rewards().empty());
    items_->GetOrAdd<CanvasGroup>()->SetAlpha(empty ? 0.4f : 1);
  }

 private:
  LiveEvent& Event() override { return Trail(); }
  static bool HasRewards() { return !Trail().IsLost() && !Trail().Rewards().empty(); }
  void OnQuit();
  void OnStay() { DoViewClose(); }
  Bound<Label> text_{this, "Root/DescText"};
  Bound<Node> items_{this, "Root/InsideGroup/Items"};
  Bound<Node> nothing_{this, "Root/InsideGroup/Nothing"};
  Bound<Label> quitText_{this, "Root/Buttons/QuitButton/Text"};
  Bound<Button> quit_{this, "Root/Buttons/QuitButton", &QuitSurePopup::OnQuit};
  Bound<Button> stay_{this, "Root/Buttons/StayButton", &QuitSurePopup::OnStay};
  Bound<Button> close_{this, "Root/CloseButton", &QuitSurePopup::OnStay};
};

// A run. The screen is built from the saved record, and a pick is booked before its box opens.
class PersistGamePopup : public PersistWindow {
 public:
  static constexpr Address<PersistGamePopup> kAddress{"Activities/Persist/UIPersistGameMain"};
  void OnViewOpen(ViewParam param) override {
    PersistWindow::OnViewOpen(std::move(param));
    rewards_ = AddChildView<ItemRow>(rewardPlace_);
    ShowItem(prize_, {Trail().Base().MaxRewardId, Trail().Base().MaxRewardCnt});
    revive_->Sell({.shopId = Trail().Base().ReviveShopId, .asker = this, .run = Trail().Run().id});
    auto lessons = GuideSubSystem::Instance();
    lessons->RegisterTarget(GuideTargetType::PersistBox, boxes_);
    lessons->RegisterTarget(GuideTargetType::PersitMaxReward, track_->SceneObject()->Find("Prize"));
    EventDispatcher::Instance().Listen(this, &PersistGamePopup::OnSale);
    Enter();
    if (Trail().HasTables()) TakeFreeTokens();
  }
  LobbyTurn TakeTurn() { return std::move(turn_); }

 private:
  void Enter() {
    track_->Refresh();
    Lay();
    ShowState();
    const PersistLevel* level = Trail().CurrentLevel();
    if (!level) return;
    PlayUISound("YX_Activity_xmas_1");
    for (auto moment : {GuideTrigger::PersistEnterGame, GuideTrigger::PersistGame})
      if (GuideSubSystem::Instance()->Trigger(moment, std::to_string(level->Id))) break;
  }
  void ShowState() {
    const bool lost = Trail().IsLost(), complete = Trail().IsComplete();
    ShowRewards();
    rewardPlace_->GetOrAdd<CanvasGroup>()->SetAlpha(lost ? 0.4f : 1);
    lost_->SetActive(lost);
    end_->SetActive(complete);
    track_->SceneObject()->Find("Prize")->SetActive(!complete);  // it is in the middle now
    revive_->node()->SetActive(lost);
    collect_->node()->SetActive(!lost);
    collect_->SetInteractable(!Trail().Rewards().empty() && !busy_.Any());
    close_->node()->SetActive(!complete && (lost || Trail().Level() > 1));
    close_->SetInteractable(!busy_.Any());
  }
  void ShowRewards() {
    const auto rewards = Trail().Rewards();
    rewards_->Show(rewards);
    nothing_->SetActive(rewards.empty());
    shown_ = rewards.size();
  }

  // --- the boxes: centred, up to three in one row, more in two
  void Lay() {
    Ref<Node> pattern = boxes_->Child(0);
    pattern->SetActive(false);
    while (boxes_->ChildCount() > 1) DestroyNow(boxes_->Child(1));
    const PersistLevel* level = Trail().CurrentLevel();
    if (!level) return;
    const int32_t count = PersistController::BoxesOf(*level), above = count > 3 ? (count + 1) / 2 : count;
    for (int32_t i = 0; i < count; ++i) {
      const bool first = i < above;
      const float row = float(first ? above : count - above), at = float(first ? i : i - above);
      auto box = Copy(pattern, boxes_);
      box->SetName("Box" + std::to_string(i));
      box->SetActive(true);
      box->Find<Image>("Whole")->SetSprite(BoxPictureOf(*level, "box"));
      box->Find<Image>("Open")->SetSprite(BoxPictureOf(*level, "open"));
      box->SetPosition({(at - (row - 1) / 2) * 280, count > above ? (first ? 70.f : -220.f) : -120.f, 0});
      box->Get<Button>()->Clicked.Add({this, [this, i] { OnBox(i); }});
      GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::PersistBox, box, std::to_string(i + 1));
      box->SetScale(0);
      ScaleTo(box, 1.f, 0.25f).SetDelay(0.06f * float(i)).SetEase(Ease::OutBack);
    }
    earlyTaps_.Restart();
  }
  void OnBox(int32_t box) {
    if (busy_.Any() || earlyTaps_.BlocksUnread(0.5)) return;
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::PersistBox);
    if (auto pick = Trail().Pick(box)) Play(std::move(*pick), box).Detach();
  }
  Ref<Node> Box(int32_t i) const { return boxes_->Child(size_t(i) + 1); }
  void Open(int32_t i, const ItemData& content, bool chosen) {
    auto box = Box(i);
    CompleteTweens(box);
    box->Find("Whole")->SetActive(false);
    box->Find("Open")->SetActive(true);
    auto shown = box->Find(content.id ? "Item" : "Clown");
    shown->SetActive(true);
    if (content.id) ShowItem(shown, content);
    const float full = content.id ? 0.8f : 1;
    shown->SetScale(full * 0.2f);
    ScaleTo(shown, full, 0.3f).SetEase(Ease::OutBack);
    if (chosen)
      ScaleTo(box, 1.2f, 0.2f).SetEase(Ease::OutBack);
    else
      box->GetOrAdd<CanvasGroup>()->SetAlpha(0.55f);
  }
  // The chosen box shakes and opens. Then the others show what they might have held.
  Task<> Play(PersistPick pick, int32_t box) {
    auto busy = busy_.Take();
    collect_->SetInteractable(false);
    close_->SetInteractable(false);
    for (float angle : {7.f, -7.f, 6.f, -5.f, 0.f}) co_await RotateTo(Box(box), {0, 0, angle}, 0.07f);
    PlayUISound(pick.won ? "Yx_Activity_xmas_2" : "Yx_Activity_xmas_4");
    const auto place = size_t(box);
    Open(box, pick.boxes[place], true);
    co_await Seconds(0.45f);
    for (size_t i = 0; i < pick.boxes.size(); ++i)
      if (i != place) Open(int32_t(i), pick.boxes[i], false);
    co_await Seconds(0.6f);
    if (pick.won) co_await FlyReward(Box(box)->Find("Item"), pick.boxes[place].id);
    for (size_t i = 0; i < pick.boxes.size(); ++i)
      if (pick.won || i != place) ScaleTo(Box(int32_t(i)), 0.f, 0.18f).SetEase(Ease::InQuad);
    co_await Seconds(0.2f);
    busy.Release();
    if (!Trail().IsLost()) {  // won, or revived by a payment that has just arrived
      Continue();
    } else {
      MoveTo(Box(box), {0, -110, 0}, 0.35f).SetEase(Ease::OutQuad);
      ShowState();
    }
  }
  // Flies the gift to the cell of its item. A new cell appears when the gift lands.
  Task<> FlyReward(Ref<Node> gift, int32_t item) {
    const auto rewards = Trail().Rewards();
    const auto place = size_t(std::ranges::find(rewards, item, &ItemData::id) - rewards.begin());
    if (place == rewards.size()) co_return;
    PlayUISound("Yx_Activity_xmas_3");
    const bool isNew = place >= shown_;
    if (isNew) ShowRewards();
    Ref<Node> cell = rewardPlace_->Child(place + 1);  // child 0 is the pattern
    auto group = cell->GetOrAdd<CanvasGroup>();
    if (isNew) group->SetAlpha(0);
    gift->SetParent(SceneObject(), Keep::World);
    ScaleTo(gift, 0.5f, 0.5f);
    Completion<bool> landed;
    FlySystem::Instance().NormalFly(
        gift, {.from = gift->WorldPosition().xy(), .to = FlySystem::Instance().PlaceOf(cell), .time = 0.5f},
        {this, [landed] { landed.Set(true); }});
    co_await landed;
    Destroy(gift);
    group->SetAlpha(1);
    ShowRewards();
    cell->SetScale(1.35f);
    ScaleTo(cell, 1.f, 0.3f).SetEase(Ease::OutBack);
  }
  // After a won or revived level: the next one or, after the last, the main prize, which flies here from the track.
  void Continue() {
    Enter();
    if (Trail().IsComplete()) FlyPrize().Detach();
  }
  Task<> FlyPrize() {
    const Vec3 middle = prize_->Position();
    prize_->SetWorldPosition(track_->SceneObject()->Find("Prize")->WorldPosition());
    co_await MoveTo(prize_, middle, 0.5f).SetEase(Ease::InOutQuad);
    PlayUISound("Yx_Activity_xmas_7");
  }

  void OnSale(const IAPSuccessEvent& sale) {
    if (sale.shop->Id != Trail().Base().ReviveShopId || !Trail().IsPlaying() || busy_.Any()) return;
    UIViewSystem::Instance()->Close<QuitSurePopup>();  // it may still say that everything is lost
    PlayUISound("Yx_Activity_xmas_5");
    Continue();
  }
  void OnCollect() {
    if (busy_.Any()) return;
    if (Trail().IsComplete()) return CashIn();
    UIViewSystem::Instance()->Open<QuitSurePopup>();
  }
  void OnLeave() {
    if (!busy_.Any()) UIViewSystem::Instance()->Open<QuitSurePopup>();
  }
  void OnHelp() { HelpPopup::Show("Activities/Persist/UIPersistHelp"); }
  void OnOver() override;

  Holds busy_;
  EarlyTapFilter earlyTaps_;  // taps on a box that is gone must not open the next one unseen
  size_t shown_ = 0;          // cells in the row of rewards
  Ref<ItemRow> rewards_;
  Bound<Node> boxes_{this, "Root/Night/Boxes"};
  Bound<Node> lost_{this, "Root/Night/FaildText"};
  Bound<Node> end_{this, "Root/Night/End"};
  Bound<Node> prize_{this, "Root/Night/End/Prize"};
  Bound<Node> rewardPlace_{this, "Root/RewGroup/Items"};
  Bound<Node> nothing_{this, "Root/RewGroup/Nothing"};
  Bound<BuyButton> revive_{this, "Root/ReviveButton"};
  Bound<Button> collect_{this, "Root/CollectButton", &PersistGamePopup::OnCollect};
  Bound<Button> help_{this, "Root/HelpButton", &PersistGamePopup::OnHelp};
  Bound<Button> close_{this, "Root/CloseButton", &PersistGamePopup::OnLeave};
};
GAME_VIEW(QuitSurePopup);
GAME_VIEW(PersistGamePopup);

// Grants the rewards and returns to the page where the next run starts.
void CashIn() {
  auto run = UIViewSystem::Instance()->Get<PersistGamePopup>();
  LobbyTurn turn = run ? run->TakeTurn() : LobbyTurn();
  auto items = Trail().CashIn();
  OpenTrail(nullptr, std::move(turn));
  UIViewSystem::Instance()->Close<PersistGamePopup>();
  ShowGranted(std::move(items), {});
}
// If the claim time ends while this window is open, the player gets the rewards of the run.
void PersistGamePopup::OnOver() {
  LobbyTurn turn = std::move(turn_);
  auto items = Trail().CashIn();
  PersistWindow::OnOver();
  ShowGranted(std::move(items), {}, std::move(turn));
}
void QuitSurePopup::OnQuit() {
  const bool collects = HasRewards();
  DoViewClose();
  if (collects) return CashIn();
  BiUtil::SendGameEvent(BiUtil::GameEventStopToEndFail, Trail().Runs(), Trail().LostLevel());
  UIViewSystem::Instance()->Close<PersistGamePopup>();
}

Ref<Node> TokensOfRun() {
  auto window = UIViewSystem::Instance()->Get<PersistGamePopup>();
  return window ? window->TokenPlace() : nullptr;
}
const bool target = RegisterFlyTarget({&TokensOfRun, ItemType::PersistToken});

}  // namespace

bool OpenTrailRun(LobbyTurn turn) { return OpenInTurn<PersistGamePopup>(std::move(turn)); }
