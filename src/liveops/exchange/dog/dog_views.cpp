#include <algorithm>
#include <optional>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/texts_service.h"
#include "economy/shop/price.h"
#include "engine/data/text.h"
#include "engine/motion/animator.h"
#include "engine/scene/template.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "liveops/exchange/dog/dog.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/lobby_entries.h"
#include "modes/match/screens/prepare_view.h"
#include "progress/clock.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/tally.h"

using namespace engine;

namespace {

ShibaInuController& Dog() { return *ShibaInuController::Instance(); }

class ShibaInuGiftPackPopup : public EventPackPopup<ShibaInuController> {
 public:
  static constexpr Address<ShibaInuGiftPackPopup> kAddress{"Activities/ShibaInu/UIShibalnuGift"};

 private:
  int32_t ShopId() const override { return Dog().PackShopId(); }
  int64_t EndMs() const override { return int64_t(Dog().Run().rewardEnd) - ShibaInuController::kPackNeedsMs; }
};
void OpenPack() { UIViewSystem::Instance()->Open<ShibaInuGiftPackPopup>(); }

// Tells how to get more bones.
class UIShibalnuNotEnoughPopup : public EventPopup {
 public:
  static constexpr Address<UIShibalnuNotEnoughPopup> kAddress{"Activities/ShibaInu/UIShibalnuPopup"};

 private:
  LiveEvent& Event() override { return Dog(); }
  bool StaysForClaims() override { return false; }
  void OnConfirm();
  Bound<Button> confirm_{this, "Root/ConfirmButton", &UIShibalnuNotEnoughPopup::OnConfirm};
};

// The dog in its garden, and the rewards for bones. A reward is granted at the tap; the animation only shows it.
class UIShibalnuMain : public EventPopup {
 public:
  static constexpr Address<UIShibalnuMain> kAddress{"Activities/ShibaInu/UIShibalnuMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    rows_ = Dog().GetNormalExchangeCfgs();
    Ref<Node> pattern = normal_->Child(0);
    for (auto& row : rows_) {
      auto cell = Copy(pattern, normal_);
      cell->SetName("Reward" + std::to_string(row.Id));
      cells_.push_back(AddCell(cell, row));
    }
    pattern->SetActive(false);
    if (auto row = Dog().GetUnlimitExchangeCfg()) endless_ = AddCell(infinite_->Find("UIShibalnuRewardItem2"), *row);
    auto prize = std::make_shared<ItemBubbleViewParam>();
    prize->ItemDatas = Dog().GetSpecialRewards();
    prize->Seconds = kTells;
    bubble_ = AddChildView<ItemBubbleView>(bubbleNode_, prize);
    Tally::Of(*integral_, {this, [] { return Dog().GetIntegral(); }}, CommonUtils::FirstItemOf(ItemType::ShibaInu));
    ShowPack();
    bar_->SetValue(Part());
    Refresh();
    dog_->Clicked.Add({this, [this](const Touch&) { Pet(); }});
    EventDispatcher::Instance().AddEventListener(EventName::ShibaInuPopup, this, &UIShibalnuMain::Refresh);
    TimeTickModel::Instance()->Register({this, &UIShibalnuMain::OnTick});
    TellPrize().Detach();
  }
  Ref<Node> BonePlace() const { return integral_->node(); }

 private:
  LiveEvent& Event() override { return Dog(); }
  bool StaysForClaims() override { return Dog().IsOfUse(); }

  // --- the rewards
  std::shared_ptr<RewardSlotParam> Cell(const ShibaInuExchange& row) {
    auto cell = std::make_shared<RewardSlotParam>();
    cell->items = {{row.ItemId, row.ItemCount}};
    cell->state = !row.IsUnlimit && Dog().IsExchanged(row) ? RewardState::Claimed
                  : Dog().GetIntegral() >= row.Integral    ? RewardState::Ready
                                                           : RewardState::Coming;
    cell->claim = {this, [this, row] { OnReward(row); }};
    if (cell->state == RewardState::Coming) cell->tapped = cell->claim;
    return cell;
  }
  Ref<RewardSlot> AddCell(Ref<Node> node, const ShibaInuExchange& row) {
    node->SetActive(true);
    node->Find<Label>("Price/NumText")->SetText(std::to_string(row.Integral));
    return AddChildView<RewardSlot>(node->Find("Slot"), Cell(row));
  }
  void OnReward(const ShibaInuExchange& row) {
    auto items = Dog().DoExchange(row);
    if (items.empty()) return OnMissing();
    (row.IsUnlimit ? endless_ : cells_[size_t(Place(row))])->FlyUp();
    if (!row.IsUnlimit) ShowProgress().Detach();
    Refresh();
  }
  ptrdiff_t Place(const ShibaInuExchange& row) {
    return std::ranges::find(rows_, row.Id, &ShibaInuExchange::Id) - rows_.begin();
  }
  void OnMissing() {
    if (Dog().InReward())
      return Dog().OffersPack() ? OpenPack() : FlySystem::Instance().ShowTip("&key.UI_Christmas_notice_end");
    UIViewSystem::Instance()->Open<UIShibalnuNotEnoughPopup>();
  }

  // --- progress
  float Part() { return rows_.empty() ? 1 : float(Dog().GetNormalExchangedCnt()) / float(rows_.size()); }
  Task<> ShowProgress() {
    auto prize = Dog().TakeSpecial();
    completed_ = !prize.empty();
    const Underway held(prize);
    std::optional<TouchLock> still;  // until the prize's box appears
    if (completed_) still.emplace();
    co_await Change(bar_.get(), &Slider::Value, &Slider::SetValue, Part(), 0.4f);
    if (prize.empty()) co_return;
    dogAnimator_->Play("happy");
    constexpr int32_t kBox = 5;  // grade
    ShowGranted<UIGetGradeRewardView>(std::move(prize),
                                      {.reason = BiUtil::ItemChangeReason::Pointscarnival, .data1 = "finish"},
                                      std::move(turn_), kBox, {this, [this] {
                                                                 completed_ = false;
                                                                 Refresh();
                                                               }});
  }
  void OnTick() {  // the pack's sale ends before the event's time for rewards
    if (board_->ActiveSelf() != Dog().OffersPack()) Refresh();
  }
  void Refresh() override {
    const bool all = Dog().IsExchangeAll() && !completed_;
    progress_->SetText(ProgressText(Dog().GetNormalExchangedCnt(), rows_.size()));
    for (size_t i = 0; i < cells_.size(); ++i) cells_[i]->Refresh(*Cell(rows_[i]));
    if (auto* row = Dog().GetUnlimitExchangeCfg(); row && endless_) endless_->Refresh(*Cell(*row));
    normal_->SetActive(!all);
    infinite_->SetActive(all && endless_);
    prize_->node()->SetActive(!all);
    received_->SetActive(all);
    if (all) bubble_->Hide();
    const bool sells = Dog().OffersPack();
    board_->SetActive(sells);
    constexpr float kHigh = 1610, kPack = 190;
    SetHeight(kHigh - (sells ? 0 : kPack));
  }

  // --- the extra prize: a bubble shows its contents a few times, including those when the player has asked for it
  static constexpr float kTells = 5;
  Task<> TellPrize() {
    co_await Seconds(1);
    for (; told_ < Dog().Base().QipaoMax && prize_->node()->Active(); co_await Seconds(1))
      if (!quiet_.Alive()) OnPrize();
  }
  void OnPrize() {
    bubble_->CheckShow();
    if (!bubble_->SceneObject()->Active()) return;
    ++told_;
    quiet_ = CallLater(kTells + float(std::max(1, Dog().Base().QipaoCD)), nullptr);
  }

  // --- the dog
  void Pet() {
    if (resting_.Alive()) return;
    resting_ = CallLater(3, nullptr);
    PlayUISound("Yx_Dog_Click");
    dogAnimator_->Play("happy");
  }

  // --- the pack: its first item is shown in its picture
  void ShowPack() {
    auto goods = GameConfigManager::Instance()->GetRewardsByShopId(Dog().PackShopId());
    if (goods.empty()) return;
    packCount_->SetText("x" + std::to_string(goods[0].cnt));
    ShowPrice(price_, Dog().PackShopId());
    for (size_t i = 0; i < packItems_->ChildCount(); ++i) {
      packItems_->Child(i)->SetActive(i + 1 < goods.size());
      if (i + 1 < goods.size()) ShowItem(packItems_->Child(i), goods[i + 1]);
    }
  }
  void OnPack() { OpenPack(); }
  void OnHelp() { HelpPopup::Show("Activities/ShibaInu/UIShibalnuHelp"); }

  std::vector<ShibaInuExchange> rows_;
  std::vector<Ref<RewardSlot>> cells_;
  Ref<RewardSlot> endless_;
  Ref<ItemBubbleView> bubble_;
  Tween resting_, quiet_;
  int32_t told_ = 0;
  bool completed_ = false;  // the last reward was bought just now, and the list stays until the prize was shown
  Bound<TouchArea> dog_{this, "Root/TopGroup/UI_dog"};
  Bound<engine::Animator> dogAnimator_{this, "Root/TopGroup/UI_dog"};
  Bound<Label> integral_{this, "Root/TopGroup/NumIcon/NumText"};
  Bound<Slider> bar_{this, "Root/SliderGroup"};
  Bound<Label> progress_{this, "Root/SliderGroup/Text"};
  Bound<Button> prize_{this, "Root/DamoButton", &UIShibalnuMain::OnPrize};
  Bound<Node> received_{this, "Root/DamoReceived"};
  Bound<Node> bubbleNode_{this, "Root/Inside/BubbleGroup"};
  Bound<Node> normal_{this, "Root/Normal"};
  Bound<Node> infinite_{this, "Root/Infinite"};
  Bound<Node> board_{this, "Root/BoardGroup"};
  Bound<Node> packItems_{this, "Root/BoardGroup/ItemRoot"};
  Bound<Label> packCount_{this, "Root/BoardGroup/NumText"};
  Bound<Label> price_{this, "Root/BoardGroup/BuyButton/Text"};
  Bound<Button> buy_{this, "Root/BoardGroup/BuyButton", &UIShibalnuMain::OnPack};
  Bound<Button> help_{this, "Root/HelpButton", &UIShibalnuMain::OnHelp};
};
Ref<Node> BonesInGarden() {
  auto main = UIViewSystem::Instance()->Get<UIShibalnuMain>();
  return main ? main->BonePlace() : nullptr;
}
const bool target = RegisterFlyTarget({&BonesInGarden, ItemType::ShibaInu});
void UIShibalnuNotEnoughPopup::OnConfirm() {
  UIViewSystem::Instance()->Close<UIShibalnuMain>();
  DoViewClose();
  UITMatchLevelPrepareView::TryToOpen(false);
}

// Introduces the event or, if it is still locked, tells at which level it opens.
class UIShibalnuEntrance : public EventIntro {
 public:
  static constexpr Address<UIShibalnuEntrance> kAddress{"Activities/ShibaInu/UIShibalnuEntrance"};
  void OnViewOpen(ViewParam param) override {
    EventIntro::OnViewOpen(std::move(param));
    if (!Dog().IsPreview()) return BiUtil::SendGameEvent(BiUtil::GameEventStarPointscarnivalFirst);
    playText_->SetText(
        Replace(Texts::Get().Get("&key.UI_common_function_locked_tip"), "%s", std::to_string(Dog().UnlockLevel())));
  }

 private:
  LiveEvent& Event() override { return Dog(); }
  void OnPlay(LobbyTurn turn) override {
    if (!Dog().IsPreview()) OpenInTurn<UIShibalnuMain>(std::move(turn));
  }
  Bound<Label> playText_{this, "Root/PlayButton/Text"};
};

bool Introduce(LobbyTurn turn) { return OpenWhenDue<UIShibalnuEntrance>(Dog(), std::move(turn)); }
class ShibaInuGateView : public EventEntry {
  LiveEvent& Event() override { return Dog(); }
  std::string Icon() const override { return "bone"; }
  bool Shown() override { return Dog().IsOpen() || Dog().CanShow() || Dog().IsPreview(); }
  LobbyFace Face() override {
    return WithTime({.text = Dog().InReward() ? Texts::Get().Get("&key.UI_exchange_end") : "",
                     .claim = Dog().CanExchangeCnt() > 0});
  }
  int32_t TakeGained() override { return Dog().TakeGained(); }
  void OnLockedTap() override { UIViewSystem::Instance()->Open<UIShibalnuEntrance>(); }
  void OnTap() override {
    if (Introduce({})) return;  // the player hasn't seen the introduction yet
    if (!Dog().IsOfUse()) return FlySystem::Instance().ShowTip("&key.UI_Christmas_notice_end");
    BiUtil::SendGameEvent(BiUtil::GameEventStarPointscarnivalClick);
    UIViewSystem::Instance()->Open<UIShibalnuMain>();
  }
};
class ShibaInuGiftPackGateView : public LobbyEntry {
  bool Shown() override { return Dog().OffersPack(); }
  LobbyFace Face() override { return {.leftMs = Dog().RewardLeftMs() - ShibaInuController::kPackNeedsMs}; }
  void OnTap() override { OpenPack(); }
};

GAME_VIEW(ShibaInuGiftPackPopup);
GAME_VIEW(UIShibalnuNotEnoughPopup);
GAME_VIEW(UIShibalnuMain);
GAME_VIEW(UIShibalnuEntrance);

bool Invite(LobbyTurn turn) {
  if (Introduce(turn)) return true;
  if (!Dog().InvitesAgain() || !OpenInTurn<UIShibalnuMain>(std::move(turn))) return false;
  Dog().OnInvited();
  return true;
}
// Bones can still be spent in the claim time after the end.
bool ShowLeft(LobbyTurn turn) {
  return Dog().InReward() && Dog().CanExchangeCnt() > 0 && OpenInTurn<UIShibalnuMain>(std::move(turn));
}
const bool joined = RegisterLobbyEntry({"ButtonShibaInu", &kViewKind<ShibaInuGateView>}) &&
                    RegisterLobbyEntry({"ButtonShibaInuGift", &kViewKind<ShibaInuGiftPackGateView>,
                                        kClassicPage | kTMatchPage, nullptr, "paw", "orange"}) &&
                    JoinLobby({.name = "ShibaInu", .prize = &ShowLeft, .invites = &Invite});

}  // namespace
