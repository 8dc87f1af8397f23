#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/lobby.h"
#include "core/join_lobby.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/guard.h"
#include "engine/scene/template.h"
#include "items/rewards.h"
#include "liveops/collect/dig/dig.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "liveops/framework/first_day.h"
#include "liveops/framework/last_chance.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/match/screens/prepare_view.h"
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

DigTreasureController& Digging() { return *DigTreasureController::Instance(); }

class DigTreasurGiftPackPopup : public EventPackPopup<DigTreasureController> {
 public:
  static constexpr Address<DigTreasurGiftPackPopup> kAddress{"Activities/DigTreasure/UIDigTreasureGiftPack"};

 private:
  int32_t ShopId() const override { return Digging().PackShopId(); }
  int64_t EndMs() const override { return int64_t(Digging().Run().rewardEnd); }
};
void OpenPack() { UIViewSystem::Instance()->Open<DigTreasurGiftPackPopup>(); }

// The board. A block's contents are booked before it breaks; the animation only shows them.
class DigTreasureMainPopup : public EventPopup {
 public:
  static constexpr Address<DigTreasureMainPopup> kAddress{"Activities/DigTreasure/UIDigTreasureMain"};
  static constexpr char kHelp[] = "Activities/DigTreasure/UIDigTreasureHelp";
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    for (int32_t level = 1; level <= DigTreasureController::kLevels; ++level)
      boxes_.push_back(AddChildView<RewardSlot>(boxGroup_->Child(size_t(level) - 1), Box(level)));
    ShowBoard();
    Tally::Of(*score_, {this, [] { return Digging().Score(); }}, CommonUtils::FirstItemOf(ItemType::DigTreasure));
    ShowPack();
    EventDispatcher::Instance().AddEventListener(EventName::DigTreasureRefresh, this, &DigTreasureMainPopup::ShowPack);
    BiUtil::SendGameEvent(BiUtil::GameEventDigForTreasurePage, "click", board_.level, Digging().Score());
    EventDispatcher::Instance().Listen(this, &DigTreasureMainPopup::OnLesson);
    if (!BeginLesson()) Guide().Detach();
  }
  Ref<Node> ShovelPlace() const { return score_->node(); }

 private:
  LiveEvent& Event() override { return Digging(); }
  bool PayLast() override {
    std::vector<ItemData> gifts;
    for (int32_t level = 1; level <= DigTreasureController::kLevels; ++level)
      CommonUtils::AddUp(gifts, Digging().OpenBox(level));
    if (gifts.empty()) return false;
    ShowGranted(std::move(gifts), {.reason = BiUtil::ItemChangeReason::DigForTreasureReward}, turn_);
    ShowBoxes();
    return true;
  }

  // --- boxes and counters around the board
  std::shared_ptr<RewardSlotParam> Box(int32_t level) {
    auto box = std::make_shared<RewardSlotParam>();
    box->items = Digging().BoxItems(level);
    box->state = Digging().BoxTaken(level)   ? RewardState::Claimed
                 : Digging().BoxWaits(level) ? RewardState::Ready
                 : level == board_.level     ? RewardState::Coming
                                             : RewardState::Locked;
    box->claim = {this, [this, level] { OpenBox(level); }};
    return box;
  }
  void OpenBox(int32_t level) {
    ShowGranted<UIGetGradeRewardView>(
        Digging().OpenBox(level),
        {.reason = BiUtil::ItemChangeReason::DigForTreasureReward, .data1 = std::to_string(level)}, {}, level);
    ShowBoxes();
  }
  void ShowBoxes() {
    for (int32_t i = 0; i < int32_t(boxes_.size()); ++i) {
      const auto box = Box(i + 1);
      boxes_[size_t(i)]->Refresh(*box);
      boxGroup_->Child(size_t(i))->Find("Open")->SetActive(box->state == RewardState::Ready);
      boxGroup_->Child(size_t(i))->SetScale(i + 1 == board_.level ? 0.96f : 0.8f);  // the present board's box is larger
    }
  }
  void ShowPack() { pack_->node()->SetActive(Digging().OffersPack()); }
  void ShowFish(size_t treasure, bool found) {
    auto slot = fish_->Child(treasure + 1);
    slot->Find<Image>("Icon")->flash = found ? 0.f : 0.4f;
    slot->Find("Check")->SetActive(found);
  }

  // --- the board
  void Place(Ref<Node> node, float x, float y, float width, float height) {
    RectOf(node).SetSizeDelta(Vec2{width, height} * board_.blockSize);
    RectOf(node).SetAnchoredPosition(Vec2{x + width / 2, -y - height / 2} * board_.blockSize);
    node->SetActive(true);
  }
  static float BarAt(int32_t level) { return float(level - 1) / float(DigTreasureController::kLevels - 1); }
  void ShowBoard() {
    board_ = Digging().Board();
    ShowBoxes();
    bar_->SetValue(BarAt(board_.level));
    finished_->SetActive(Digging().IsFinished());
    DestroyChildren(blocks_);
    DestroyChildren(treasures_);
    Ref<Node> pattern = fish_->Child(0);
    pattern->SetActive(false);
    while (fish_->ChildCount() > 1) DestroyNow(fish_->Child(1));
    for (size_t i = 0; i < board_.treasures.size(); ++i) {
      auto& treasure = board_.treasures[i];
      const std::string picture = treasure.row->Atlas + "/" + treasure.row->Icon;
      auto node = Copy(treasurePattern_, treasures_);
      Place(node, float(treasure.x), float(treasure.y), float(treasure.row->Width), float(treasure.row->Height));
      node->Find<Image>("Icon")->SetSprite(picture);
      node->SetActive(!treasure.found);
      auto slot = Copy(pattern, fish_);
      slot->SetActive(true);
      slot->Find<Image>("Icon")->SetSprite(picture);
      ShowFish(i, treasure.found);
    }
    for (int32_t i = 0; i < int32_t(board_.open.size()); ++i) {
      auto node = Copy(blockPattern_, blocks_);
      node->SetName("Block" + std::to_string(i));
      Place(node, float(i % board_.size), float(i / board_.size), 1, 1);
      node->SetActive(!board_.open[size_t(i)]);
      node->Get<Button>()->Clicked.Add({this, [this, i] { OnBlock(i); }});
    }
  }
  void Break(int32_t block) {
    Ref<Node> node = blocks_->Child(size_t(block));
    node->Get<Button>()->SetInteractable(false);
    ScaleTo(node, 0.f, 0.2f).SetEase(Ease::InQuad).OnComplete({this, [node] { node->SetActive(false); }});
  }
  void OnBlock(int32_t block) {
    const bool led = hand_->Active() || GuideSubSystem::Instance()->IsShowingGuide();
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::DigTreasureView);
    auto dug = Digging().Dig(block);
    if (!dug) return OnNoShovel();
    if (!led) Digging().EndLead();
    PlayUISound("YX_WB_hit");
    board_.open[size_t(block)] = true;
    Break(block);
    Strike(blocks_->Child(size_t(block))->WorldPosition());
    ShowPack();
    if (hand_->Active()) PointOut();
    if (dug->treasure >= 0) ShowFound(*dug).Detach();
  }
  void OnNoShovel() {
    ShowPack();
    if (Digging().Score() > 0) return ShowBoard();  // the board is outdated, for example because another run has begun
    if (Digging().IsOpen()) return OpenNoShovel();
    if (Digging().OffersPack()) return OpenPack();
    FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_findfish_itemlack2"));
  }
  void OpenNoShovel();
  void Strike(Vec3 at) {
    shovel_->SetActive(true);
    shovel_->SetLast();
    shovel_->SetWorldPosition(at);
    shovel_->SetAngles({0, 0, 35});
    strike_.Kill();
    strike_ = RotateTo(shovel_, {0, 0, -15}, 0.22f).OnComplete({this, [this] { shovel_->SetActive(false); }});
  }
  // The player can dig on during this, except after the last treasure: by then, the next board would get the taps.
  Task<> ShowFound(Dug dug) {
    std::optional<TouchLock> still;
    if (dug.level) still.emplace();
    Guard flies = flying_.Take();
    hand_->SetActive(false);
    co_await Seconds(0.3f);
    PlayUISound("YX_WB_findfish");
    Ref<Node> treasure = treasures_->Child(size_t(dug.treasure));
    auto flying = Copy(treasure, SceneObject());
    flying->SetWorldPosition(treasure->WorldPosition());
    treasure->SetActive(false);
    co_await ScaleTo(flying, 1.2f, 0.25f);
    ScaleTo(flying, 0.4f, 0.4f);
    co_await MoveWorldTo(flying, fish_->Child(size_t(dug.treasure) + 1)->WorldPosition(), 0.4f).SetEase(Ease::InQuad);
    Destroy(flying);
    ShowFish(size_t(dug.treasure), true);
    if (dug.level) co_await ShowNext();
  }
  Task<> ShowNext() {
    co_await Seconds(0.4f);
    for (int32_t i = 0; i < int32_t(board_.open.size()); ++i)
      if (!board_.open[size_t(i)]) Break(i);
    PlayUISound("YX_WB_icebreak");
    co_await Seconds(0.6f);
    ShowBoxes();
    if (!Digging().IsFinished()) {
      PlayUISound("YX_WB_reward");
      Change(bar_.get(), &Slider::Value, &Slider::SetValue, BarAt(board_.level + 1), 0.3f);
      const Vec3 place = group_->Position(), aside{900, 0, 0};
      co_await MoveTo(group_, place + aside, 0.35f).SetEase(Ease::InQuad);
      ShowBoard();
      group_->SetPosition(place - aside);
      co_await MoveTo(group_, place, 0.35f).SetEase(Ease::OutQuad);
    }
    finished_->SetActive(Digging().IsFinished());
    ShowPack();
  }

  // --- new players get a lesson, then a hand points at the first treasure unless they dig by themselves
  bool BeginLesson() {
    const bool found = std::ranges::any_of(board_.treasures, &DigBoard::Treasure::found);
    if (board_.level > 1 || found || Digging().Score() < 1) return false;
    const auto first = board_.Covered(0);  // some are open if the player left during the lesson
    const auto closed = std::ranges::find_if(first, [&](int32_t block) { return !board_.open[size_t(block)]; });
    if (closed == first.end()) return false;  // the treasure was laid elsewhere when the player dug
    auto lessons = GuideSubSystem::Instance();
    lessons->RegisterTarget(GuideTargetType::DigTreasureView, blocks_->Child(size_t(*closed)), "1");
    lessons->RegisterTarget(GuideTargetType::DigTreasureView, fish_->Parent(), "2");
    lessons->RegisterTarget(GuideTargetType::DigTreasureView, boxGroup_->Child(0), "3");
    return lessons->Trigger(GuideTrigger::DigTreasureView, "1");
  }
  void OnLesson(const GuideFinishEvent& lesson) {
    if (lesson.Config->GuideId == "GUIDE_1703") HelpPopup::Show(kHelp, {this, &DigTreasureMainPopup::PointOut});
  }
  Task<> Guide() {
    co_await Seconds(4);
    if (Digging().Score() > 0) PointOut();
  }
  void PointOut() {
    hand_->SetActive(false);
    if (!Digging().LeadsToFirst()) return;
    for (int32_t block : board_.Covered(0))
      if (!board_.open[size_t(block)]) {
        hand_->SetActive(true);
        hand_->SetLast();
        return hand_->SetWorldPosition(blocks_->Child(size_t(block))->WorldPosition());
      }
  }
  void OnHelp() { HelpPopup::Show(kHelp); }
  void OnPack() { OpenPack(); }
  void OnClose() {
    if (!flying_.Any()) DoViewClose();
  }

  DigBoard board_;
  Holds flying_;  // treasures that fly to their places above the board
  std::vector<Ref<RewardSlot>> boxes_;
  Tween strike_;
  Bound<Node> boxGroup_{this, "Root/BoxRew"};
  Bound<Slider> bar_{this, "Root/BoxSlider"};
  Bound<Node> fish_{this, "Root/AquariumGroup/FishSpecies"};
  Bound<Node> group_{this, "Root/Window/TreasureGroup"};
  Bound<Node> treasures_{this, "Root/Window/TreasureGroup/Treasures"};
  Bound<Node> blocks_{this, "Root/Window/TreasureGroup/Blocks"};
  Bound<Node> treasurePattern_{this, "Root/Window/TreasureGroup/IconPattern"};
  Bound<Node> blockPattern_{this, "Root/Window/TreasureGroup/UIIceBlockItem"};
  Bound<Node> finished_{this, "Root/Window/DescText"};
  Bound<Node> shovel_{this, "Root/IcePiton"};
  Bound<Node> hand_{this, "Root/hand"};
  Bound<Label> score_{this, "Root/IceChiselGroup/Text"};
  Bound<Button> close_{this, "Root/CloseButton", &DigTreasureMainPopup::OnClose};
  Bound<Button> help_{this, "Root/HelpButton", &DigTreasureMainPopup::OnHelp};
  Bound<Button> pack_{this, "Root/PackButton", &DigTreasureMainPopup::OnPack};
};
Ref<Node> ShovelsOnBeach() {
  auto main = UIViewSystem::Instance()->Get<DigTreasureMainPopup>();
  return main ? main->ShovelPlace() : nullptr;
}
const bool target = RegisterFlyTarget({&ShovelsOnBeach, ItemType::DigTreasure});

class DigTreasureBuyPopup : public EventPopup {
 public:
  static constexpr Address<DigTreasureBuyPopup> kAddress{"Activities/DigTreasure/UIDigTreasureBuy"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    pack_->node()->SetActive(Digging().OffersPack());
  }

 private:
  LiveEvent& Event() override { return Digging(); }
  bool StaysForClaims() override { return false; }
  void OnPack() {
    DoViewClose();
    OpenPack();
  }
  void OnMore() {
    DoViewClose();
    UIViewSystem::Instance()->Close<DigTreasureMainPopup>();
    UITMatchLevelPrepareView::TryToOpen(false);
  }
  Bound<Button> pack_{this, "Root/Buttons/PackButton", &DigTreasureBuyPopup::OnPack};
  Bound<Button> more_{this, "Root/Buttons/MoreButton", &DigTreasureBuyPopup::OnMore};
};
void DigTreasureMainPopup::OpenNoShovel() { UIViewSystem::Instance()->Open<DigTreasureBuyPopup>(); }

// Introduces the event or, if it is still locked, tells at which level it opens.
class DigTreasureEntrancePopup : public EventIntro {
 public:
  static constexpr Address<DigTreasureEntrancePopup> kAddress{"Activities/DigTreasure/UIDigTreasureEntrance"};
  void OnViewOpen(ViewParam param) override {
    EventIntro::OnViewOpen(std::move(param));
    if (Digging().IsPreview())
      playText_->SetText(Replace(Texts::Get().Get("&key.UI_common_function_locked_tip"), "%s",
                                 std::to_string(Digging().UnlockLevel())));
  }

 private:
  LiveEvent& Event() override { return Digging(); }
  void OnPlay(LobbyTurn turn) override {
    if (!Digging().IsPreview()) OpenInTurn<DigTreasureMainPopup>(std::move(turn));
  }
  Bound<Label> playText_{this, "Root/PlayButton/Text"};
};

class DigTreasureGateView : public EventEntry {
  LiveEvent& Event() override { return Digging(); }
  std::string Icon() const override { return "shovel"; }
  LobbyFace Face() override {
    return WithTime({.text = Digging().InReward() ? Texts::Get().Get("&key.UI_findfish_end") : "",
                     .claim = Digging().HasClaim(),
                     .stock = Digging().Score()});
  }
  int32_t TakeGained() override { return Digging().TakeGained(); }
  void OnLockedTap() override { UIViewSystem::Instance()->Open<DigTreasureEntrancePopup>(); }
  void OnTap() override {
    UIViewSystem::Instance()->Open<DigTreasureMainPopup>();
    BiUtil::SendGameEvent(BiUtil::GameEventDigForTreasureIcon, "click");
  }
};
class DigTreasureGiftPackGateView : public LobbyEntry {
  bool Shown() override { return Digging().OffersPack(); }
  LobbyFace Face() override { return {.leftMs = Digging().RewardLeftMs()}; }
  void OnTap() override { OpenPack(); }
};

GAME_VIEW(DigTreasurGiftPackPopup);
GAME_VIEW(DigTreasureMainPopup);
GAME_VIEW(DigTreasureBuyPopup);
GAME_VIEW(DigTreasureEntrancePopup);

// After the end: opens the board if there are boxes to open or shovels to use.
bool ShowLeft(LobbyTurn turn) {
  if (!Digging().InReward()) return false;
  if (Digging().HasClaim()) return OpenInTurn<DigTreasureMainPopup>(std::move(turn));
  return Digging().Score() > 0 && !Digging().IsFinished() &&
         OpenWhenDue<DigTreasureMainPopup>(LastChance(Digging()), std::move(turn));
}
bool Invite(LobbyTurn turn) {
  if (!OpenWhenDue<DigTreasureEntrancePopup>(Digging(), std::move(turn))) return false;
  BiUtil::SendGameEvent(BiUtil::GameEventDigForTreasureFirstPop);
  return true;
}
const bool joined =
    RegisterLobbyEntry({"ButtonDigTreasure", &kViewKind<DigTreasureGateView>}) &&
    RegisterLobbyEntry({"ButtonDigTreasureGiftPack", &kViewKind<DigTreasureGiftPackGateView>,
                        kClassicPage | kTMatchPage, nullptr, "treasure_purple", "orange"}) &&
    JoinLobby({.name = "DigTreasure", .prize = &ShowLeft, .invites = &Invite}) &&
    KeepTurn("DigTreasure", [] { return IsFirstDay(Digging()) && Digging().PopsUp() && Digging().Score() > 0; });

}  // namespace
