#include "lobby/frames/navigation_bar.h"

#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/services/analytics_service.h"
#include "core/text/enum_name.h"
#include "economy/energy_model.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/shop_popups.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_rect.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_task_system.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_targets.h"
#include "ui/red_points/red_point_center.h"
#include "ui/scene_root.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr float kSlide = 0.5f;
constexpr float kIconUp = 34, kIconGrows = 0.36f;  // the selected tab's icon moves up and grows by this
constexpr float kWorldAside = 0.999f;              // below 1, because a camera's viewport must not be empty

void ShowCount(const Node& tab, int32_t count) {
  auto mark = tab.Find("Tips");
  mark->SetActive(count != 0);
  mark->Find<Label>("Text")->SetText(count > 0 ? std::to_string(count) : "!");
}
LobbyList ListOf(UILobbyNavigationBarViewUIType page) {
  return page == UILobbyNavigationBarViewUIType::ScrewGameMain ? LobbyList::Screws : LobbyList::TripleMatch;
}
Ref<Node> HomeTab() {
  auto* lobby = CommonUtils::TryGetLobbyView();
  auto bar = lobby ? lobby->NavBarView() : nullptr;
  auto tab = bar ? bar->GetMainTopView() : nullptr;
  return tab && tab->Active() ? tab : nullptr;  // levels hide the lobby
}
// Purchased items without a counter fly to the home tab. All others do the same on pages without a level button.
const bool home = RegisterFlyTarget({&HomeTab, ItemType::None, kFlyShop | kFlyGuild, 5}) &&
                  RegisterFlyTarget({&HomeTab, ItemType::None, kFlyHome, 20});
const bool both = RegisterGuideCondition("IsMixGamePlayer", &CommonUtils::IsMixGamePlayer);
// Condition of the lesson that leads to the screw puzzle. It is only for players who have never won a level of it, are
// on the other page, and have a life to play with.
const bool untried = RegisterGuideCondition("ScrewsUntried", [] {
  return CommonUtils::IsMixGamePlayer() && ScrewLobbyPage() == MixGamePlayType::TMatch &&
         GetStorage<StorageScrew>().mainLevel <= 1 && !EnergyModel::Instance()->IsEnergyEmpty();
});

}  // namespace

void UILobbyNavigationBarView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  paramData_ = std::static_pointer_cast<NavigationBarParam>(param);
  for (Type type : paramData_->tabs) {
    auto node = root_->Find(EnumName(type));
    node->SetActive(true);
    node->Get<Button>()->Clicked.Add({this, [this, type] { OnTab(type); }});
    tabs_.push_back({node});
  }
  auto& guides = *GuideSubSystem::Instance();
  if (CommonUtils::IsMixGamePlayer()) {
    guides.RegisterTarget(GuideTargetType::MixNavigation, SceneObject());
    guides.RegisterTarget(GuideTargetType::MixNavigation, TabOf(Type::Main), "1");
    guides.RegisterTarget(GuideTargetType::MixNavigation, TabOf(Type::ScrewGameMain), "2");
  }
  auto& bus = EventDispatcher::Instance();
  bus.Listen(this, &UILobbyNavigationBarView::OnJump);
  bus.Listen(this, &UILobbyNavigationBarView::OnRedPoint);
  bus.AddEventListener(LivesBankDataRefreshEvent::kName, this, &UILobbyNavigationBarView::RefreshLivesBankRedTag);
  RefreshLivesBankRedTag();
  curUIType_ = Type(-1);
  NavigationBarOnClick(paramData_->first, false, true);
}
void UILobbyNavigationBarView::OnViewDestroy() {
  tween_.Kill();
  SlideWorldWithPages(false);
  UIView::OnViewDestroy();
}

int32_t UILobbyNavigationBarView::IndexOf(Type type) const {
  auto& tabs = paramData_->tabs;
  auto at = std::find(tabs.begin(), tabs.end(), type);
  return at == tabs.end() ? -1 : int32_t(at - tabs.begin());
}
Ref<Node> UILobbyNavigationBarView::TabOf(Type type) const {
  const int32_t index = IndexOf(type);
  return index < 0 ? nullptr : tabs_[size_t(index)].node;
}

void UILobbyNavigationBarView::OnTab(Type type) {
  auto& guides = *GuideSubSystem::Instance();
  const bool guided = guides.HoldsPlayer();
  NavigationBarOnClick(type, !guided);
  if (!guided) return;
  guides.FinishCurrent(GuideTargetType::MixNavigation);
  if (!guides.IsShowingGuide()) LobbyTaskSystem::Instance()->Teach(ListOf(type));
}

void UILobbyNavigationBarView::NavigationBarOnClick(Type type, bool isClicked, bool immediately) {
  auto& guides = *GuideSubSystem::Instance();
  const int32_t index = IndexOf(type);
  if (index < 0 || type == curUIType_) return;
  // A lesson keeps the player on the present page, except for GUIDE_207, which leads to the screw puzzle. The first
  // page always opens, otherwise the lobby would be a dead end.
  if (!immediately && guides.HoldsPlayer() && guides.GetCurGuideId() != "GUIDE_207") return;
  if (!paramData_->beforePage(type)) return;
  if (CommonUtils::IsMixGamePlayer())
    GetStorage<StorageScrew>().curLobbyUIType =
        int32_t(type == Type::ScrewGameMain ? MixGamePlayType::ScrewGame : MixGamePlayType::TMatch);
  if (isClicked && type == Type::Energy)
    Analytics::Get().SendGameEvent(BiUtil::GameEventType::GameEventLivesbankClick,
                                   {std::to_string(GetStorage<StorageGlobal>().livesBankHelpData.Count())});

  for (size_t i = 0; i < tabs_.size(); ++i) tabs_[i].from = tabs_[i].now, tabs_[i].to = i == size_t(index);
  pageFrom_ = page_;
  pageTo_ = float(index);
  curUIType_ = type;
  tween_.Kill();
  if (immediately) {
    Slide(1);
    paramData_->afterPage(type);
  } else {
    tween_ = Count(0, 1, kSlide, {this, &UILobbyNavigationBarView::Slide})
                 .SetEase(Ease::OutQuart)
                 .OnComplete({this, [this, type] { paramData_->afterPage(type); }});
  }
  EventDispatcher::Instance().DispatchEventImmediately(
      LobbyNavigationActiveTypeEvent{.type = type, .tapped = isClicked});
  const bool busy = isClicked && StartPageList(type);
  if (type == Type::Main && !immediately && !busy) LobbyTaskSystem::Instance()->OfferOnMainPage();
}

// For players of both games, each page starts its own list of windows when the player first comes there.
bool UILobbyNavigationBarView::StartPageList(Type type) {
  if (!CommonUtils::IsMixGamePlayer()) return false;
  auto& lists = *LobbyTaskSystem::Instance();
  const bool started = lists.TryStart(ListOf(type));
  if (!started) lists.BreakTaskList();
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LobbyRefreshShow);
  return started;
}

void UILobbyNavigationBarView::Slide(float part) {
  page_ = Lerp(pageFrom_, pageTo_, part);
  auto& pages = RectOf(paramData_->offsetRoot);
  pages.SetAnchors({-page_, 0}, {1 - page_, 1});
  pages.SetOffsets({}, {});
  SlideWorldWithPages(SceneObject()->Active());  // a level may have begun during the slide

  float whole = 0, left = 0;
  for (auto& tab : tabs_) {
    tab.now = Lerp(tab.from, tab.to, part);
    whole += 1 + (paramData_->wide - 1) * tab.now;
  }
  float middle = 0;
  for (auto& tab : tabs_) {
    const float width = (1 + (paramData_->wide - 1) * tab.now) / whole;
    auto& rect = RectOf(tab.node);
    rect.SetAnchors({left, 0}, {left + width, 1});
    rect.SetOffsets({}, {});
    middle += (left + width / 2) * tab.now;
    left += width;
    // If all tabs have the same width, there is room for all their names.
    const float named = paramData_->wide > 1 ? tab.now : 1;
    auto icon = tab.node->Find("Icon");
    icon->SetScale(1 + kIconGrows * tab.now);
    RectOf(icon).SetAnchoredPosition({0, kIconUp * named});
    auto text = tab.node->Find("Text");
    text->SetActive(named > 0.02f);
    text->SetScale(named);
  }
  const float half = paramData_->wide / whole / 2;
  auto& chosen = RectOf(bgSelect_);
  const float height = chosen.Size().y;
  chosen.SetAnchors({middle - half, 0}, {middle + half, 0});
  chosen.SetOffsets({0, 0}, {0, height});
}

void UILobbyNavigationBarView::SlideWorldWithPages(bool slides) {
  if (!SceneRoot::Exists()) return;  // the game ends
  if (auto camera = SceneRoot::Instance().mSceneCamera) camera->viewport.x = slides ? WorldAside() : 0;
}
// The world fills the screen between the pages that exist beside its own. They push it away when they come.
float UILobbyNavigationBarView::WorldAside() const {
  const auto home = float(IndexOf(Type::Main));
  float aside = 0;
  for (auto& page : paramData_->offsetRoot->Children()) {
    const float place = RectOf(page).AnchorMin().x;
    if (!page->ActiveSelf() || place == home) continue;
    aside += place < home ? std::max(place + 1 - page_, 0.f) : std::min(place - 1 - page_, 0.f);
  }
  return std::clamp(aside, -kWorldAside, kWorldAside);
}

void UILobbyNavigationBarView::OnJump(const JumpToLobbyNavigationTypeEvent& jump) {
  // The jump to the main page happens while a level loads. It is immediate, because nothing may open in the lobby now.
  if (IndexOf(jump.type) >= 0) return NavigationBarOnClick(jump.type, false, jump.type == Type::Main);
  std::shared_ptr<ShopBaseViewParam> shop;
  if (jump.type == Type::Shop) {
    shop = std::make_shared<ShopBaseViewParam>();
    shop->placement.place = BiUtil::MonetizationIAPEventPlacement::PlacementLobbyClickCoin;
    if (curUIType_ == Type::ScrewGameMain) return void(UIViewSystem::Instance()->Open<ScrewShopMainPopup>(shop));
  }
  if (auto* page = FindLobbyPage(jump.type); page && page->popup) UIViewSystem::Instance()->Open(*page->popup, shop);
}

void UILobbyNavigationBarView::RefreshLivesBankRedTag() {
  if (auto tab = TabOf(Type::Energy)) ShowCount(*tab, int32_t(GetStorage<StorageGlobal>().livesBankHelpData.Count()));
}
void UILobbyNavigationBarView::OnRedPoint(const RedPointEvent& point) {
  if (auto tab = TabOf(Type::Team); tab && point.Index == RedPointEvent::kTeam) ShowCount(*tab, point.Value);
}
