// The windows of the album, and its button in the lobby.
#include <algorithm>

#include "assets/resources.h"
#include "config/feature_config_managers.h"
#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/events/tasks.h"
#include "core/join_lobby.h"
#include "core/scene/cell_container.h"
#include "core/time/time_text.h"
#include "daily/cards/card_face.h"
#include "daily/cards/cards.h"
#include "engine/data/text.h"
#include "engine/draw/material.h"
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "engine/ui/one_finger.h"
#include "engine/ui/scroll_view.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/in_sight.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "progress/clock.h"
#include "progress/special_level_model.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/bubbles/bubbles.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/item_view.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

CollectCardModel& Album() { return *CollectCardModel::Instance(); }
auto& Tables() { return *CollectCardConfigManager::Instance(); }
std::string UnlockLevel(const CollectCard::Group& group) {
  return FilledText("&key.UI_CollectCard_unlock", group.UnlockLevel);
}
TMatchSpecialLevelModel& Challenge() { return *TMatchSpecialLevelModel::Instance(); }

struct UICollectCardGroupDetailParams : UIViewParam {
  explicit UICollectCardGroupDetailParams(int32_t groupId) : groupId(groupId) {}
  int32_t groupId;
};
// Shows the cards of a group, which removes the marks from new ones.
class UICollectCardGroupDetail : public UIPopup {
  // Shows a missing card as a silhouette with a light rim, and with its name, to make the player want it. Gold cards
  // keep their frame, because they are harder to get.
  static void ShowMissing(const Node& card, bool gold) {
    [[maybe_unused]] static const bool known = AddShader("Shape", "", R"(
      float light = dot(picture.rgb, vec3(0.30, 0.55, 0.15)) / max(picture.a, 0.001);
      vec3 inside = mix(vec3(0.19, 0.07, 0.46), vec3(0.38, 0.20, 0.74), light);
      return vec4(mix(vec3(0.87, 0.76, 1.0), inside, smoothstep(0.30, 0.42, light)) * picture.a, picture.a);)");
    static const auto shape = std::make_shared<Material>("Shape");
    if (!gold) card.Find<Image>("Face/Frame")->SetSprite("Common01Atlas/cell_purple");
    card.Find<Image>("Face/Icon")->material = shape;
  }

 public:
  static constexpr Address<UICollectCardGroupDetail> kAddress{"UICollectCard/UICollectCardDeck"};
  static ViewParam Sample() { return std::make_shared<UICollectCardGroupDetailParams>(1); }
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    if (auto own = std::dynamic_pointer_cast<UICollectCardGroupDetailParams>(param))
      group_ = Tables().GetGroupById(own->groupId);
    if (!group_) return;
    title_->SetKey("&key." + group_->GroupName);
    cards_ = CellContainerWrapper<>(card_);
    cards_.UpdateWith(Tables().GetAllCardByGroup(group_->Id), [](const RowRef<Card>& card, Node& node) {
      const CardStatus status = Album().StatusOf(card->Id);
      ShowCard(&node, *card);
      node.Find("Back")->SetActive(false);
      node.Find("Face")->SetActive(true);
      if (status == CardStatus::No) ShowMissing(node, CardType(card->CardType) == CardType::Gold);
      node.Find("New")->SetActive(status == CardStatus::Get);
    });
    items_ = CellContainerWrapper<>(item_);
    items_.UpdateWith(ItemsOf(group_->RewardId, group_->RewardCnt),
                      [](const ItemData& item, Node& node) { ShowItem(&node, item); });
    Refresh();
    Album().SetSeen(*group_);
    if (Album().StateOf(*group_).CanClaim()) PlayUISound("YX_card_complete");
  }

 private:
  void Refresh() {
    const auto state = Album().StateOf(*group_);
    claim_->node()->SetActive(state.CanClaim());
    complete_->SetActive(state.claimed);
    bar_->node()->SetActive(!state.claimed && !state.CanClaim());
    bar_->SetValue(float(state.held) / float(std::max(1, state.all)));
    count_->SetText(ProgressText(state.held, state.all));
  }
  void OnClaim() {
    ShowGranted(Album().Claim(*group_), {.reason = BiUtil::ItemChangeReason::CardReward});
    Refresh();
  }
  RowRef<CollectCard::Group> group_;
  CellContainerWrapper<> cards_, items_;
  Bound<Label> title_{this, "Root/TitleText"};
  Bound<Node> card_{this, "Root/Cards/Card"};
  Bound<Node> item_{this, "Root/Reward/Items/Item"};
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Label> count_{this, "Root/Bar/Text"};
  Bound<Button> claim_{this, "Root/ClaimButton", &UICollectCardGroupDetail::OnClaim};
  Bound<Node> complete_{this, "Root/Complete"};
};
GAME_VIEW(UICollectCardGroupDetail);

struct UICollectCardMainViewParam : UIViewParam {
  bool isGuide = false;  // a lesson has led here: shows the help first
};
class UICollectCardMainView : public UIPopup {
 public:
  static constexpr Address<UICollectCardMainView> kAddress{"UICollectCard/UICollectCardMain"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    auto own = std::dynamic_pointer_cast<UICollectCardMainViewParam>(param);
    guides_ = own && own->isGuide;
    groups_ = CellContainerWrapper<>(group_);
    about_ = AddChildView<DescBubbleView>(bubble_);
    EventDispatcher::Instance().AddEventListener(EventName::CollectCardRefresh, this, &UICollectCardMainView::Refresh);
    TimeTickModel::Instance()->Register({this, &UICollectCardMainView::OnTick});
    BiUtil::SendGameEvent(BiUtil::GameEventCardPage);
    ShowPoints(Album().ShownPoints());
    Refresh();
    PrepareAtlas("CardAtlas");
  }
  Ref<Node> PlaceOf(int32_t group) {
    auto& groups = Tables().GroupList();
    const auto place = std::ranges::find(groups, group, &CollectCard::Group::Id) - groups.begin();
    if (size_t(place) == groups.size()) return nullptr;
    Node* cell = groups_.GetCellAt(int32_t(place));
    CommonUtils::ScrollToCenter(list_, cell);
    return cell->Find("Icon");
  }

 protected:
  Callback<void()> OpenAnimComplete() override { return {this, &UICollectCardMainView::OnOpened}; }

 private:
  void OnOpened() {
    if (guides_) OnHelp();
    CountPoints();
  }
  void Refresh() {
    auto& groups = Tables().GroupList();
    const auto complete =
        std::ranges::count_if(groups, [](auto& group) { return Album().StateOf(group).IsComplete(); });
    counts_->SetText(Format("{0}  {1}/{2}", LocalizationManager::Instance().GetLocalizedString("&key.UI_album_cards"),
                            Album().CountCards(), Tables().CardList().size()) +
                     Format("   {0}  {1}/{2}",
                            LocalizationManager::Instance().GetLocalizedString("&key.UI_album_groups"), complete,
                            groups.size()));
    groups_.UpdateWith(groups, [this](const CollectCard::Group& group, Node& node) { Show(group, node); });
    CountPoints();
  }
  void Show(const CollectCard::Group& group, Node& node) {
    const auto state = Album().StateOf(group);
    const bool open = state.unlocked;
    node.Find<Label>("NameText")->SetKey("&key." + group.GroupName);
    node.Find<Image>("Icon")->SetSprite(group.Atlas + "/" + group.Icon);
    node.Find("Lock")->SetActive(!open);
    auto opens = node.Find<Label>("LockText");
    opens->node()->SetActive(!open);
    opens->SetText(UnlockLevel(group));
    auto bar = node.Find<Slider>("Bar");
    bar->node()->SetActive(open && !state.IsComplete());
    bar->SetValue(float(state.held) / float(std::max(1, state.all)));
    bar->node()->Find<Label>("Text")->SetText(ProgressText(state.held, state.all));
    const auto pays = ItemsOf(group.RewardId, group.RewardCnt);
    auto reward = bar->node()->Find("Reward");
    reward->SetActive(!pays.empty());
    if (!pays.empty()) ShowItem(reward, pays[0]);
    node.Find("Open")->SetActive(state.CanClaim());
    node.Find("Glow")->SetActive(state.CanClaim());
    node.Find("Check")->SetActive(state.claimed);
    node.Find("New")->SetActive(open && state.unseen > 0);
    node.Find<Label>("New/Text")->SetText(std::to_string(state.unseen));
    auto& tapped = node.Get<Button>()->Clicked;
    tapped.Clear();
    tapped.Add({this, [group = &group] {
                  if (!Album().StateOf(*group).unlocked) return FlySystem::Instance().ShowTip(UnlockLevel(*group));
                  UIViewSystem::Instance()->Open<UICollectCardGroupDetail>(
                      std::make_shared<UICollectCardGroupDetailParams>(group->Id));
                }});
  }

  // Raises the bar to the points that the player has. Each time it is full, they get a gold card.
  void CountPoints() {
    const int32_t shown = Album().ShownPoints(), need = CollectCardModel::GoldPrice();
    const int32_t to = std::min(Album().Points(), need);
    if (counting_.Alive() || buying_ || shown >= to) return;
    counting_ = Count(float(shown), float(to), 0.6f, {this, [this](float now) { ShowPoints(int32_t(now)); }})
                    .OnComplete({this, &UICollectCardMainView::OnCounted});
  }
  void OnCounted() {
    const int32_t need = CollectCardModel::GoldPrice();
    Album().SetPointsShown(std::min(Album().Points(), need));
    if (Album().Points() < need || !Album().Exchange()) return;
    ShowPoints(0);
    buying_ = true;
    auto param = std::make_shared<UICollectCardGetCardRewardViewParam>();
    param->itemData = {kGoldPack, 1};
    param->CloseAction = {this, [this] {
                            buying_ = false;
                            Refresh();
                          }};
    if (!UIViewSystem::Instance()->Open("UICollectCardGetGoldCardRewardView", param)) buying_ = false;
  }
  void ShowPoints(int32_t points) {
    const int32_t need = CollectCardModel::GoldPrice();
    points_->SetValue(float(points) / float(need));
    pointText_->SetText(ProgressText(points, need));
  }

  void OnTick() {
    const bool open = Challenge().IsInOpening();
    challenge_->node()->SetActive(open);
    if (open) time_->SetText(CommonUtils::FormatPropItemTime(Challenge().GetLeftOpeningTime()));
  }
  void OnChallenge() {
    auto param = std::make_shared<SpecialLevelPrepareViewParam>();
    param->source = "card";
    UIViewSystem::Instance()->Open("SpecialLevelPrepareView", param);
  }
  void OnHelp() { HelpPopup::Show("UICollectCard/UICollectCardHelp"); }
  void Explain(const char* key) {
    about_->SetText(key);
    about_->CheckShow();
  }
  void OnPoints() { Explain("&key.UI_album_points"); }
  void OnGold() { Explain("&key.UI_album_gold"); }

  static constexpr int32_t kGoldPack = 10002;  // item id
  bool guides_ = false, buying_ = false;
  Tween counting_;
  OneFinger oneFinger_;
  CellContainerWrapper<> groups_;
  Ref<DescBubbleView> about_;
  Bound<Button> help_{this, "Root/HelpButton", &UICollectCardMainView::OnHelp};
  Bound<Label> counts_{this, "Root/CountText"};
  Bound<Slider> points_{this, "Root/Points/Bar"};
  Bound<Label> pointText_{this, "Root/Points/Bar/Text"};
  Bound<Button> pointButton_{this, "PointButton", &UICollectCardMainView::OnPoints};
  Bound<Button> goldButton_{this, "GoldButton", &UICollectCardMainView::OnGold};
  Bound<Node> bubble_{this, "Root/Points/Bubble"};
  Bound<ScrollView> list_{this, "Root/List"};
  Bound<Node> group_{this, "Root/List/Viewport/Content/Group"};
  Bound<Button> challenge_{this, "Root/ChallengeButton", &UICollectCardMainView::OnChallenge};
  Bound<Label> time_{this, "Root/ChallengeButton/Time/Text"};
};
GAME_VIEW(UICollectCardMainView);

bool Teach(LobbyTurn turn) {
  return CollectCardModel::IsUnlock() && GetStorage<StorageGlobal>().collectCard.showedPopup &&
         CommonUtils::ShowsTown() && !UIViewSystem::Instance()->HasPopup() &&
         GuideSubSystem::Instance()->Trigger(GuideTrigger::CollectCard, "", std::move(turn));
}

// Announces the album. Its lesson follows immediately, in the same turn.
class UICollectCardEntrancePopup : public UIPopup {
 public:
  static constexpr Address<UICollectCardEntrancePopup> kAddress{"UICollectCard/UICollectCardEntrance"};

 private:
  void OnOk() {
    LobbyTurn turn = std::move(turn_);
    DoViewClose();
    if (turn) Teach(std::move(turn));
  }
  Bound<Button> ok_{this, "Root/OKButton", &UICollectCardEntrancePopup::OnOk};
};
GAME_VIEW(UICollectCardEntrancePopup);

class CollectCardGateView : public LobbyEntry {
 public:
  static inline Ref<CollectCardGateView> last;  // the latest one that was opened
  void OnViewOpen(ViewParam param) override {
    last = this;
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::CollectCardGateView, SceneObject());
    RefreshOn(EventName::CollectCardRefresh);
    LobbyEntry::OnViewOpen(std::move(param));
  }

 private:
  bool Shown() override { return CollectCardModel::IsUnlock(); }
  // Shows how long a challenge for cards is still open, if there is one.
  LobbyFace Face() override {
    const int64_t left = Challenge().IsInOpening() ? Challenge().GetLeftOpeningTime() : 0;
    return {.text = left > 0 ? "" : LocalizationManager::Instance().GetLocalizedString("&key.UI_album_entry"),
            .leftMs = left,
            .claim = Album().HasClaim(),
            .stock = Album().News()};
  }
  void OnTap() override {
    auto param = std::make_shared<UICollectCardMainViewParam>();
    param->isGuide = GuideSubSystem::Instance()->IsShowingGuide();
    UIViewSystem::Instance()->OpenLastFrame<UICollectCardMainView>(param);
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::CollectCardGateView);
    // The player has found the album, so it needn't be announced or explained any more.
    GetStorage<StorageGlobal>().collectCard.showedPopup = true;
    GuideSubSystem::Instance()->Skip(GuideTrigger::CollectCard);
  }
};

bool ShowEntrance(LobbyTurn turn) {
  auto& shown = GetStorage<StorageGlobal>().collectCard.showedPopup;
  if (!CollectCardModel::IsUnlock() || shown ||
      !UIViewSystem::Instance()->Open<UICollectCardEntrancePopup>(std::make_shared<UIViewParam>(std::move(turn))))
    return false;
  shown = true;
  return true;
}
const bool joined = RegisterLobbyEntry({"ButtonCollectCrad", &kViewKind<CollectCardGateView>,
                                        kClassicPage | kTMatchPage, nullptr, "card", "purple"}) &&
                    JoinLobby({.name = "CollectCard", .news = &ShowEntrance, .teaches = &Teach});

}  // namespace

Ref<Node> AlbumPlaceOf(const Card& card) {
  if (auto album = UIViewSystem::Instance()->Get<UICollectCardMainView>()) return album->PlaceOf(card.GroupId);
  auto gate = CollectCardGateView::last;
  if (!gate || !gate->SceneObject()->Active() || !CommonUtils::ShowsTown()) return nullptr;
  BringIntoSight(gate->SceneObject());
  return gate->SceneObject();
}
