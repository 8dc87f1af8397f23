#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "items/rewards.h"
#include "liveops/collect/team_collect/team_collect.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/framework/event_strip.h"
#include "liveops/offers/team_lives/team_lives_pack.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "modes/match/screens/prepare_view.h"
#include "ui/fly/fly_system.h"
#include "ui/lists/table_view.h"
#include "ui/notices/notice.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/gold_name.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

CollectGuildController& Cups() { return *CollectGuildController::Instance(); }

class CollectGuildItemCell : public TableViewCell {
 public:
  void SetData(int32_t rank, const CollectGuildPlayerInfo& player, bool isSelf) {
    own_->SetActive(isSelf);
    rank_->SetText(std::to_string(rank));
    constexpr const char* kHues[] = {"gold", "steel", "orange"};
    medal_->node()->SetActive(rank <= 3);
    if (rank <= 3) medal_->SetSprite(Format("Common01Atlas/square_{0}", kHues[rank - 1]));
    name_->SetText(player.name);
    CommonUtils::TryToAddGoldNameEffect(name_, player.look.nameEffectEndTime, false, true);
    count_->SetText(std::to_string(player.collectNum));
    CommonUtils::UpdateAvatarShow(head_, player.look.avatar, player.look.avatarFrame, player.look.badge);
  }

 private:
  Bound<Node> own_{this, "Own"};
  Bound<Image> medal_{this, "Medal"};
  Bound<Label> rank_{this, "Rank"};
  Bound<Node> head_{this, "Head"};
  Bound<Label> name_{this, "Name"};
  Bound<Label> count_{this, "Count"};
};

// Shows the three boxes, and how much each member has collected.
class CollectGuildMainPopup : public EventPopup {
 public:
  static constexpr Address<CollectGuildMainPopup> kAddress{"Activities/CollectGuild/CollectGuildMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    for (int32_t box = 0; box < CollectGuildController::kBoxes; ++box)
      slots_.push_back(AddChildView<RewardSlot>(boxes_->Child(size_t(box)), Box(box)));
    auto cell = [this](int32_t index) {
      return table_->CellFrom<CollectGuildItemCell>("Prefabs/UI/Activities/CollectGuild/Member", index);
    };
    table_->Init({.numberOfCells = {this, [this] { return int32_t(members_.size()); }},
                  .sizeOfIndex = {this, [](int32_t) { return kRow; }},
                  .transformOfIndex = {this, cell},
                  .onInitCell = {this, &CollectGuildMainPopup::Fill}});
    table_->SetFloatingTransformAndIndex({this, [cell] { return cell(0); }}, {this, [this] { return own_; }});
    EventDispatcher::Instance().AddEventListener(EventName::CollectGuildRefresh, this, &CollectGuildMainPopup::Refresh);
    AddChildView<TeamLivesBanner>(lives_)->Gone.Add({this, &CollectGuildMainPopup::MakeRoom});
    Refresh();
    BiUtil::SendGameEvent(BiUtil::GameEventStarTeamChestClick, own_ + 1, Cups().Total(), Cups().Claimed());
  }

 private:
  static constexpr float kRow = 124;
  LiveEvent& Event() override { return Cups(); }
  bool StaysForClaims() override { return Cups().CanClaim(); }
  void OnLeft() override {
    if (!Cups().Left()) return EventPopup::OnLeft();
    ShowGranted(ClaimAll(), {.reason = BiUtil::ItemChangeReason::TeamChest}, turn_, 0,
                {&Cups(), [] { OpenNotice({.text = "&key.UI_team_chest_5"}); }});
  }
  bool PayLast() override {
    auto gifts = ClaimAll();
    if (gifts.empty()) return false;
    ShowGranted(std::move(gifts), {.reason = BiUtil::ItemChangeReason::TeamChest}, turn_);
    Refresh();
    return true;
  }
  std::vector<ItemData> ClaimAll() {
    std::vector<ItemData> gifts;
    while (Cups().CanClaim()) CommonUtils::AddUp(gifts, Claim());
    return gifts;
  }
  std::shared_ptr<RewardSlotParam> Box(int32_t box) {
    auto slot = std::make_shared<RewardSlotParam>();
    slot->items = Cups().BoxItems(box);
    slot->state = box < Cups().Claimed()                         ? RewardState::Claimed
                  : box == Cups().Claimed() && Cups().CanClaim() ? RewardState::Ready
                                                                 : RewardState::Locked;
    slot->claim = {this, &CollectGuildMainPopup::OnContinue};
    return slot;
  }
  void Refresh() override {
    members_ = Cups().Members();
    own_ = int32_t(std::ranges::find(members_, Cups().Me(), &CollectGuildPlayerInfo::playerId) - members_.begin());
    for (size_t i = 0; i < slots_.size(); ++i) slots_[i]->Refresh(*Box(int32_t(i)));
    bar_->SetValue(Cups().TotalPart());
    count_->SetText(ProgressText(Cups().Total(), Cups().Target()));
    const bool full = Cups().CanClaim();
    full ? tips_->SetKey("&key.UI_team_chest_3") : tips_->SetText(FilledText("&key.UI_team_chest_2", Cups().Target()));
    continue_->node()->Find<Label>("Text")->SetKey(full ? "&key.UI_team_chest_claim" : "&key.UI_button_play");
    MakeRoom();
    table_->ReloadData();
  }
  // The list fills the space above the offer of lives. For a small team, the window is lower.
  void MakeRoom() {
    constexpr float kHead = 620, kMost = 1560;
    const float foot = lives_->ActiveSelf() ? 580 : 240;
    auto &root = RectOf(SceneObject()->Find("Root")), &list = RectOf(table_->node());
    const float rows = kRow * float(members_.size());
    root.SetSizeDelta({root.SizeDelta().x, std::min(kMost, kHead + rows + foot)});
    list.SetOffsets({list.OffsetMin().x, foot}, list.OffsetMax());
  }
  void Fill(Ref<TableViewCell> made, int32_t index) {
    static_cast<CollectGuildItemCell&>(*made).SetData(index + 1, members_[size_t(index)], index == own_);
  }
  std::vector<ItemData> Claim() {
    BiUtil::SendGameEvent(BiUtil::GameEventStarTeamChestGet, own_ + 1, Cups().Total(), Cups().Claimed() + 1);
    return Cups().Claim();
  }
  void OnContinue() {
    if (!Cups().CanClaim()) {
      DoViewClose();
      UITMatchLevelPrepareView::TryToOpen(false);
      return;
    }
    const int32_t box = Cups().Claimed() + 1;
    auto gifts = Claim();
    // Players who have left the team get no further boxes. The window waits until they have seen this one, because it
    // opens a notice when it closes.
    const bool left = Cups().Left() && !Cups().CanClaim();
    // For others, it closes after the last box, or if another run has begun.
    const bool over = !left && (box == CollectGuildController::kBoxes || Cups().Claimed() != box);
    ShowGranted<UIGetGradeRewardView>(std::move(gifts), {.reason = BiUtil::ItemChangeReason::TeamChest}, turn_, box,
                                      {this, [this, left] {
                                         if (left) DoViewClose();
                                       }});
    over ? DoViewClose() : Refresh();
  }

  std::vector<Ref<RewardSlot>> slots_;
  std::vector<CollectGuildPlayerInfo> members_;
  int32_t own_ = 0;  // the player's index in members_
  Bound<Node> boxes_{this, "Root/Boxes"};
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Label> count_{this, "Root/Bar/Text"};
  Bound<Label> tips_{this, "Root/TipsText"};
  Bound<TableView> table_{this, "Root/List"};
  Bound<Node> lives_{this, "Root/TeamLives"};
  Bound<Button> continue_{this, "Root/ContinueButton", &CollectGuildMainPopup::OnContinue};
};

// Introduces the event, once in a run.
class CollectGuildLockPopup : public EventPopup {
 public:
  static constexpr Address<CollectGuildLockPopup> kAddress{"Activities/CollectGuild/CollectGuildLock"};

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &CollectGuildLockPopup::OnClose}; }

 private:
  LiveEvent& Event() override { return Cups(); }
  bool StaysForClaims() override { return false; }
  void OnContinue() {
    UITMatchLevelPrepareView::TryToOpen(false, std::move(turn_));
    DoViewClose();
  }
  Bound<Button> continue_{this, "Root/ContinueButton", &CollectGuildLockPopup::OnContinue};
};

class CollectGuildGateView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    RefreshOn(EventName::CollectGuildRefresh);
  }

 private:
  LiveEvent& Event() override { return Cups(); }
  std::string Icon() const override { return "cup"; }
  bool Shown() override { return Cups().IsOpen(); }
  LobbyFace Face() override {
    return WithTime(
        {.claim = Cups().CanClaim(), .part = Cups().Part(), .next = EventStrip::BoxPicture(Cups().Claimed() + 1)});
  }
  int32_t TakeGained() override { return Cups().TakeGained(); }
  void OnTap() override { UIViewSystem::Instance()->Open<CollectGuildMainPopup>(); }
};

class CollectGuildStrip : public EventStrip {
 public:
  static constexpr Address<CollectGuildStrip> kAddress{"Activities/Chests/ChestStrip"};
  void OnViewOpen(ViewParam param) override {
    EventStrip::OnViewOpen(std::move(param));
    Show(Cups().ItemId(), Cups().Claimed() + 1, Cups().Part(), Cups().Total(), Cups().Target());
    ShowLeft(Cups().LeftMs());
  }
};

// Shows an item in the middle of the screen, then lets it fly to its counter.
class CollectGuildOpeningView : public UIView {
 public:
  static constexpr Address<CollectGuildOpeningView> kAddress{"Activities/CollectGuild/CollectGuildOpening"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    Fly().Detach();
  }

 private:
  Task<> Fly() {
    icon_->SetScale(0);
    co_await Seconds(0.25f);
    co_await ScaleTo(icon_.get(), 1, 0.4f).SetEase(Ease::OutBack);
    co_await Seconds(0.3f);
    auto& flights = FlySystem::Instance();
    const int32_t item = Cups().ItemId();
    const Vec2 to = flights.PlaceOf(item ? flights.GetTargetTransform(item) : nullptr);
    ScaleTo(icon_.get(), 0.3f, 0.7f).SetEase(Ease::InQuad);
    co_await MoveWorldTo(icon_.get(), Vec3{to.x, to.y, icon_->WorldPosition().z}, 0.7f).SetEase(Ease::InQuart);
    DoViewClose();
  }
  Bound<Node> icon_{this, "Icon"};
};

GAME_VIEW(CollectGuildMainPopup);
GAME_VIEW(CollectGuildLockPopup);
GAME_VIEW(CollectGuildStrip);
GAME_VIEW(CollectGuildOpeningView);

// Opens the window if boxes can still be claimed after the end. For players who have left their team, it also opens
// before that, because they have no button for the event any more.
bool ShowBoxes(LobbyTurn turn) {
  const bool last = Cups().InReward() || (Cups().Left() && Cups().RewardLeftMs() > 0);
  return last && Cups().CanClaim() && OpenInTurn<CollectGuildMainPopup>(std::move(turn));
}
bool Invite(LobbyTurn turn) { return OpenWhenDue<CollectGuildLockPopup>(Cups(), std::move(turn)); }
const bool joined = RegisterLobbyEntry({"ButtonGuildCollection", &kViewKind<CollectGuildGateView>}) &&
                    JoinLobby({.name = "CollectGuild", .prize = &ShowBoxes, .invites = &Invite}) &&
                    RegisterLevelPanel({"CollectGuild", LevelMoment::Strip, [] { return Cups().IsInCollecting(); },
                                        kViewKind<CollectGuildStrip>});

}  // namespace

void ShowFlyingPiece(LobbyTurn arrived) {
  UIViewSystem::Instance()->Open<CollectGuildOpeningView>(std::make_shared<UIViewParam>(std::move(arrived)));
}
