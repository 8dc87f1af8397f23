#include <algorithm>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/team.h"
#include "core/services/mini_games_service.h"
#include "core/services/team_service.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "lobby/guide/guide_sub_system.h"
#include "settings/look/look_cell.h"
#include "ui/popup.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"
#include "ui/widgets/gold_name.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

using LookKind = AvatarModel::Kind;
using UnLockType = AvatarModel::UnLockType;

constexpr float kBubbleSeconds = 3;
constexpr const char* kCells[] = {"UIPortrait/PortraitItem", "UIPortrait/PortraitFrameItem", "UIPortrait/BadgeItem"};

// Returns the rows of a list, unlocked ones first. Portraits that are sold or won in mini-games are listed only if they
// are unlocked or can be won now.
std::vector<Avatar> RowsOf(LookKind kind) {
  auto& tables = *GameConfigManager::Instance();
  auto& looks = *AvatarModel::Instance();
  std::vector<Avatar> rows;
  if (kind == LookKind::Avatar) {
    for (auto& row : tables.AvatarList()) {
      const auto type = UnLockType(row.Unlock_type);
      const bool elsewhere = type == UnLockType::LittleGame || type == UnLockType::Purchase;
      if (looks.IsUnlocked(row.Item_id) || !elsewhere ||
          (type == UnLockType::LittleGame && MiniGames::Get().GrantsAvatar(row.Item_id)))
        rows.push_back(row);
    }
  } else if (kind == LookKind::Frame) {
    for (auto& row : tables.AvatarFrameList()) rows.push_back(row);
  } else {
    for (auto& row : tables.BadgeList())
      rows.push_back({.Item_id = row.Item_id, .Weights = row.Weights, .Lock_desc = row.Lock_desc});
  }
  std::ranges::sort(rows, {},
                    [&](const Avatar& row) { return std::pair(!looks.IsUnlocked(row.Item_id), row.Weights); });
  return rows;
}

// Lets players choose their portrait, frame and badge. Nothing changes until they tap OK.
class UIPortraitSetView : public UIPopup {
 public:
  static constexpr Address<UIPortraitSetView> kAddress{"UIPortrait/UIPortraitSet"};

  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    auto& looks = *AvatarModel::Instance();
    auto avatar = looks.UsingAvatar();
    auto frame = looks.UsingFrame();
    selected_[0] = avatar ? avatar->Item_id : 0;
    selected_[1] = frame ? frame->Item_id : 0;
    selected_[2] = looks.UsingBadgeItemId();
    for (LookKind kind : {LookKind::Avatar, LookKind::Frame, LookKind::Badge}) {
      auto list = lists_[size_t(kind)]->get();
      for (auto& row : RowsOf(kind)) {
        auto cell = AddChildView<LookCell>(
            kCells[size_t(kind)], Ref<Node>(list->Content()),
            std::make_shared<LookCellParam>(kind, row, Callback<void(int32_t)>{this, &UIPortraitSetView::OnCell}));
        if (cell) cells_[size_t(kind)].push_back(cell);
      }
      list->Moved.Add({this, &UIPortraitSetView::OnScroll});
    }
    CommonUtils::UpdateAvatarShow(head_, selected_[0], selected_[1], selected_[2]);
    RefreshName();
    ShowTab(LookKind::Avatar);
    EventDispatcher::Instance().AddEventListener(TeamModifyPlayerNameSuccessEvent::kName, this,
                                                 &UIPortraitSetView::RefreshName);
    auto& guides = *GuideSubSystem::Instance();
    guides.RegisterTarget(GuideTargetType::AvatarList, headList_->node(), "2");
    guides.RegisterTarget(GuideTargetType::SeasonBadgeTab, badgeTab_->node());
    guides.RegisterTarget(GuideTargetType::SeasonBadgeOK, ok_->node());
  }
  Task<> OnViewClose() override {
    AvatarModel::Instance()->CloseAllRedPoint();
    return UIPopup::OnViewClose();
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &UIPortraitSetView::DoViewClose}; }

 private:
  int32_t& Selected() { return selected_[size_t(tab_)]; }

  template <LookKind kind>
  void OnTab() {
    ShowTab(kind);
    if (kind == LookKind::Badge) GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::SeasonBadgeTab);
  }
  void ShowTab(LookKind kind) {
    tab_ = kind;
    for (size_t i = 0; i < 3; ++i) {
      const bool now = i == size_t(kind);
      (*tabs_[i])->node()->Find("Selected")->SetActive(now);
      (*tabs_[i])->node()->Find("UnSelected")->SetActive(!now);
      (*lists_[i])->node()->SetActive(now);
    }
    CloseBubble();
    Refresh();
  }
  void Refresh() {
    auto& looks = *AvatarModel::Instance();
    for (auto& cell : cells_[size_t(tab_)]) cell->Refresh(Selected());
    for (size_t i = 0; i < 3; ++i)
      (*tabs_[i])->node()->Find("RedPoint")->SetActive(looks.ShouldShowRedPoint(LookKind(i)));
    const bool open = looks.IsUnlocked(Selected());
    ok_->node()->SetActive(open);
    gray_->node()->SetActive(!open);
  }
  void RefreshName() {
    name_->SetText(Team::Get().PlayerName());
    CommonUtils::TryToAddMyGoldNameEffect(name_);
  }

  void OnCell(int32_t id) {
    Selected() = id;
    if (tab_ == LookKind::Avatar) {
      CommonUtils::UpdateHeadShow(head_, id);
      GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::AvatarList);
    }
    if (tab_ == LookKind::Frame) CommonUtils::UpdateAvatarFrameShow(head_, id);
    if (tab_ == LookKind::Badge) CommonUtils::UpdateBadgeShow(head_, id);
    const bool again = bubbleId_ == id;
    CloseBubble();
    if (!again && !AvatarModel::Instance()->IsUnlocked(id)) OpenBubble(id);
    Refresh();
  }

  // All cells share one bubble above them. If it were in a cell, the next cells and the edge of the list would cover
  // it.
  void OpenBubble(int32_t id) {
    auto& cells = cells_[size_t(tab_)];
    auto cell = std::ranges::find(cells, id, [](auto& one) { return one->Id(); });
    if (cell == cells.end()) return;
    bubbleId_ = id;
    bubbleText_->SetText((*cell)->LockText());
    const Vec3 above = bubble_->Parent()->ToLocal((*cell)->SceneObject()->ToWorld({0, 96, 0}));
    const float x = std::clamp(above.x, -200.f, 200.f);
    bubble_->SetPosition({x, above.y, 0});
    auto tail = bubble_->Find("Tail");
    tail->SetPosition({above.x - x, tail->Position().y, 0});
    bubble_->SetActive(true);
    bubbleTimer_ = CommonUtils::DelayedCall(kBubbleSeconds, {this, &UIPortraitSetView::CloseBubble}, true);
  }
  void CloseBubble() {
    bubbleTimer_.Kill();
    bubbleId_ = 0;
    bubble_->SetActive(false);
  }
  void OnScroll(Vec2) {
    if (bubbleId_ != 0) CloseBubble();
  }

  void OnOk() {
    auto& looks = *AvatarModel::Instance();
    looks.UseAvatar(selected_[0]);
    looks.UseAvatarFrame(selected_[1]);
    looks.UseBadge(selected_[2]);
    Team::Get().UpdatePlayerInfo();
    DoViewClose();
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::SeasonBadgeOK);
  }
  void OnName() { UIViewSystem::Instance()->Open("UiPlayerNameModifyController"); }

  int32_t selected_[3] = {};
  int32_t bubbleId_ = 0;  // the look whose bubble is open; 0: none
  LookKind tab_ = LookKind::Avatar;
  std::vector<Ref<LookCell>> cells_[3];
  Tween bubbleTimer_;

  Bound<Button> close_{this, "CloseButton", &UIPortraitSetView::DoViewClose};
  Bound<Button> ok_{this, "ClaimButton", &UIPortraitSetView::OnOk};
  Bound<Button> gray_{this, "GrayButton"};
  Bound<Button> nameButton_{this, "NameBtn", &UIPortraitSetView::OnName};
  Bound<Label> name_{this, "Root/TopGroup/NameBtn/Text"};
  Bound<Node> head_{this, "HeadItem"};
  Bound<Button> avatarTab_{this, "Tab1", &UIPortraitSetView::OnTab<LookKind::Avatar>};
  Bound<Button> frameTab_{this, "Tab2", &UIPortraitSetView::OnTab<LookKind::Frame>};
  Bound<Button> badgeTab_{this, "Tab3", &UIPortraitSetView::OnTab<LookKind::Badge>};
  Bound<ScrollView> headList_{this, "HeadList"};
  Bound<ScrollView> frameList_{this, "FrameList"};
  Bound<ScrollView> badgeList_{this, "BadgeList"};
  Bound<Node> bubble_{this, "BubbleGroup"};
  Bound<Label> bubbleText_{this, "Root/BubbleGroup/Text"};
  Bound<Button>* const tabs_[3] = {&avatarTab_, &frameTab_, &badgeTab_};
  Bound<ScrollView>* const lists_[3] = {&headList_, &frameList_, &badgeList_};
};
GAME_VIEW(UIPortraitSetView);

}  // namespace
