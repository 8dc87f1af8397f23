#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/events/team.h"
#include "core/services/team_service.h"
#include "core/services/texts_service.h"
#include "economy/energy_model.h"
#include "economy/lives_bank_model.h"
#include "engine/data/text.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_rect.h"
#include "lobby/lobby_entries.h"
#include "lobby/pass_offer.h"
#include "progress/clock.h"
#include "ui/fly/fly_system.h"
#include "ui/popup.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int32_t kLife = 2;  // item id
constexpr int32_t kRoom = 10;
constexpr float kGap = 20;

struct UILivesBankHelpItemData : UIViewParam {
  explicit UILivesBankHelpItemData(Ref<StorageLivesBankHelpInfo> info) : info(info) {}
  Ref<StorageLivesBankHelpInfo> info;
};
// A spare life. If there is room, a tap grants it immediately; the flying heart is only an animation.
class UILivesBankHelpItem : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(param);
    const auto info = std::static_pointer_cast<UILivesBankHelpItemData>(param)->info;
    sendId_ = info->sendId;
    const bool help = info->helpType == int32_t(LivesBankModel::HelpType::Team);
    help ? name_->SetText(Replace(Texts::Get().Get("&key.UI_lives_13"), "%s", *info->sendPlayerName))
         : name_->SetKey("&key.UI_lives_8");
    full_->node()->SetActive(false);
  }

 private:
  Task<> OnUse() {
    use_->SetInteractable(false);
    const Vec3 from = icon_->WorldPosition();
    if (LivesBankModel::Instance()->TryToUseLives(sendId_)) {
      auto& flights = FlySystem::Instance();
      const Vec2 to = flights.PlaceOf(flights.GetTargetTransform(kLife));
      flights.FlyItem(kLife, 1, from.xy(), to);
      co_return;  // the list is rebuilt without this item
    }
    full_->SetKey(EnergyModel::Instance()->IsEnergyUnlimited() ? "&key.item_name_unlimited_lives"
                                                               : "&key.UI_lobby_lives_full");
    name_->node()->SetActive(false);
    full_->node()->SetActive(true);
    co_await Seconds(3);
    name_->node()->SetActive(true);
    full_->node()->SetActive(false);
    use_->SetInteractable(true);
  }
  void OnUseButton() { OnUse().Detach(); }
  int64_t sendId_ = 0;
  Bound<Node> icon_{this, "Icon"};
  Bound<Label> name_{this, "NameText"};
  Bound<Label> full_{this, "TipText"};
  Bound<Button> use_{this, "UseButton", &UILivesBankHelpItem::OnUseButton};
};

// Lists the spare lives, and leads to the team, which can send more.
class UILivesBankMainView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    auto& bank = *LivesBankModel::Instance();
    bank.SetReady();
    bank.TryToSendFreeLives();
    auto& bus = EventDispatcher::Instance();
    for (const char* event : {LivesBankDataRefreshEvent::kName, TeamJoinTeamSuccessEvent::kName,
                              TeamGetTipsInfoSuccessEvent::kName, TeamCreateEvent::kName, TeamLeaveSuccessEvent::kName})
      bus.AddEventListener(event, this, &UILivesBankMainView::Refresh);
    TimeTickModel::Instance()->Register({this, &UILivesBankMainView::RefreshGoldPassItem});
    Refresh();
  }
  // Ends the list above the offer at the bottom.
  void OnViewUpdate(float deltaTime) override {
    UIView::OnViewUpdate(deltaTime);
    auto& list = RectOf(list_);
    const float foot = RectOf(foot_).Size().y;
    if (const Vec2 low{list.OffsetMin().x, foot > 0 ? foot + kGap : 0}; low != list.OffsetMin())
      list.SetOffsets(low, list.OffsetMax());
  }
  // The height at which everything that it shows now is visible.
  float WishedHeight() const {
    const float above = -RectOf(list_).OffsetMax().y, foot = RectOf(foot_).Size().y;
    return above + RectOf(rows_.empty() ? ask_ : content_).Size().y + (foot > 0 ? foot + kGap : 0);
  }

 private:
  void Refresh() {
    auto& bank = *LivesBankModel::Instance();
    count_->SetText(Format("{0}/{1} ", bank.Count(), kRoom) + Texts::Get().Get("&key.UI_lives_2"));
    for (auto& row : rows_) {
      row->SceneObject()->SetActive(false);  // otherwise it would be drawn once more, below the new rows
      RemoveChildView(row);
    }
    rows_.clear();
    for (auto& info : bank.GetStorageHelpList())
      rows_.push_back(AddChildView<UILivesBankHelpItem>("UILivesBank/UILivesMoreItems", content_,
                                                        std::make_shared<UILivesBankHelpItemData>(info)));
    // Once teams are unlocked, the button leads to them: members can ask their team for lives, and other players can
    // join one.
    const bool team = Team::Get().HasTeam();
    join_->node()->SetActive(FindLobbyPage(UILobbyNavigationBarViewUIType::Team) && Team::Get().IsUnlocked() &&
                             (!team || rows_.empty()));
    join_->node()->Find<Label>("Text")->SetKey(team ? "&key.UI_lobby_ask_team" : "&key.UI_lobby_join_team");
    ask_->SetActive(rows_.empty());
    empty_->SetKey(team ? "&key.UI_lobby_bank_team" : "&key.UI_lobby_bank_empty");  // members get no free lives
  }
  void RefreshGoldPassItem() {
    passPlace_->SetActive(SeasonPass::Get().IsShopShow());
    offer_.Refresh(passPlace_, SeasonPass::Get().GetLivesBankBuyPrefab(), SeasonPassService::Source::Lives);
  }
  void OnJoin() {
    EventDispatcher::Instance().DispatchEvent(
        JumpToLobbyNavigationTypeEvent{.type = UILobbyNavigationBarViewUIType::Team});
  }
  std::vector<Ref<UILivesBankHelpItem>> rows_;
  PassOffer offer_;
  Bound<Label> count_{this, "FreeText"};
  Bound<Node> list_{this, "LivesScrollView"};
  Bound<Node> foot_{this, "Foot"};
  Bound<Node> content_{this, "Content"};
  Bound<Node> ask_{this, "AskGroup"};
  Bound<Label> empty_{this, "EmptyText"};
  Bound<Button> join_{this, "JoinButton", &UILivesBankMainView::OnJoin};
  Bound<Node> passPlace_{this, "GoldPassLivePack"};
};

class LivesBankPopup : public UIPopup {
 public:
  static constexpr Address<LivesBankPopup> kAddress{"UILivesBank/UILivesBankMain"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    bank_ = AddChildView<UILivesBankMainView>(SceneObject());
  }
  void OnViewUpdate(float deltaTime) override {
    UIPopup::OnViewUpdate(deltaTime);
    constexpr float kFrame = 190, kLeast = 760, kMost = 1500;
    // The window never shrinks, so that a player who uses several lives finds each next button where the last one was.
    height_ = std::max(height_, std::clamp(bank_->WishedHeight() + kFrame, kLeast, kMost));
    auto& root = RectOf(SceneObject()->Find("Root"));
    if (const Vec2 size{root.SizeDelta().x, height_}; size != root.SizeDelta()) root.SetSizeDelta(size);
  }

 private:
  void OnClose() { DoViewClose(); }
  Ref<UILivesBankMainView> bank_;
  float height_ = 0;
  Bound<Button> close_{this, "Root/CloseButton", &LivesBankPopup::OnClose};
};
GAME_VIEW(LivesBankPopup);

const bool joined = RegisterLobbyPage(
    {UILobbyNavigationBarViewUIType::Energy, &kViewKind<UILivesBankMainView>, &kViewKind<LivesBankPopup>});

}  // namespace
