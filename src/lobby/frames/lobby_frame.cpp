#include <map>

#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/services/next_level_service.h"
#include "core/services/team_service.h"
#include "core/services/texts_service.h"
#include "core/text/enum_name.h"
#include "economy/lives_bank_model.h"
#include "economy/shop/shop_popups.h"
#include "engine/scene/template.h"
#include "engine/ui/ui_rect.h"
#include "lobby/frames/main_page.h"
#include "lobby/frames/navigation_bar.h"
#include "lobby/frames/top_bar.h"
#include "lobby/lobby_entries.h"
#include "storage/screw.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/star_popups.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

using Type = UILobbyNavigationBarViewUIType;

// Everything in which the two lobbies differ. The template's Root has one child per page, named like the page's tab.
struct LobbyForm {
  std::vector<Type> tabs;  // from left to right
  float wide;              // width of the selected tab, relative to the others
  struct MainPage {
    Type type;
    LobbyPages entries;
    const ViewKind* view;
  };
  std::vector<MainPage> mainPages;  // created with the lobby; the other pages are created when the player opens them
};

template <LobbyPages page>
const ViewKind kMainPage{"LobbyMainPage", "", "", false, [] { return Own<UIView>(new LobbyMainPage(page)); }, nullptr};

const LobbyForm kClassic{{Type::Shop, Type::Energy, Type::Main, Type::Team, Type::Rank},
                         2,
                         {{Type::Main, kClassicPage, &kMainPage<kClassicPage>}}};
const LobbyForm kMix{
    {Type::ScrewGameMain, Type::Main},
    1,
    {{Type::Main, kTMatchPage, &kMainPage<kTMatchPage>}, {Type::ScrewGameMain, kScrewPage, &kMainPage<kScrewPage>}}};

// The lobby, which lies over the home world between levels. Its pages lie side by side, below the counters and above
// the tabs. One page is visible at a time.
class LobbyFrame : public UIView, public IUILobbyView {
 public:
  explicit LobbyFrame(const LobbyForm& form) : form_(form) {}
  UIViewLayer ViewLayer() const override { return UIViewLayer::Lobby; }

  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LobbyRefreshShow);
    AddChildView<UILobbyTopView>(top_);
    for (size_t i = 0; i < form_.tabs.size(); ++i) {
      auto& page = RectOf(PageOf(form_.tabs[i]));
      page.SetAnchors({float(i), 0}, {float(i + 1), 1});
      page.SetOffsets({}, {});
    }
    for (auto& page : form_.mainPages) {
      auto view = AddChild(*page.view, PageOf(page.type), nullptr);
      if (page.type == Type::Main) main_ = static_cast<LobbyMainPage*>(view.get());
    }
    auto bar = std::make_shared<NavigationBarParam>();
    bar->tabs = form_.tabs;
    bar->wide = form_.wide;
    if (&form_ == &kMix && ScrewLobbyPage() == MixGamePlayType::ScrewGame) bar->first = Type::ScrewGameMain;
    bar->offsetRoot = root_;
    bar->beforePage = {this, &LobbyFrame::OpenPage};
    bar->afterPage = {this, &LobbyFrame::ShowOnlyOne};
    bar_ = AddChildView<UILobbyNavigationBarView>(barNode_, bar);
    Team::Get().OnLobbyReady();
    LivesBankModel::Instance()->SetReady();
    LivesBankModel::Instance()->TryToSendFreeLives();
  }

  IUILobbyMainView* MainView() const override { return main_.get(); }
  IUILobbyNavBarView* NavBarView() const override { return bar_.get(); }
  void Show() override {
    SceneObject()->SetActive(true);
    bar_->SlideWorldWithPages(true);
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LobbyRefreshShow);
  }
  void Hide() override {
    bar_->SlideWorldWithPages(false);
    SceneObject()->SetActive(false);
  }

 private:
  Ref<Node> PageOf(Type type) const {
    auto side = sidePages_.find(type);
    return side == sidePages_.end() ? root_->Find(EnumName(type)) : side->second->SceneObject();
  }
  bool IsMainPage(Type type) const {
    for (auto& page : form_.mainPages)
      if (page.type == type) return true;
    return false;
  }
  // Creates the page if necessary, and shows all open pages, because they are visible while they slide. Returns false
  // if the page isn't available.
  bool OpenPage(Type type) {
    if (!IsMainPage(type) && !sidePages_.contains(type)) {
      auto* page = FindLobbyPage(type);
      if (!page || !page->page) return FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_COMINGSOON_Msg")), false;
      auto node = Copy(PageOf(type), root_);
      node->SetActive(true);
      sidePages_[type] = AddChild(*page->page, node, nullptr);
    }
    for (auto& page : form_.mainPages) PageOf(page.type)->SetActive(true);
    return true;
  }
  // Hides the other main pages and destroys the other side pages, which are created again when the player comes back.
  void ShowOnlyOne(Type type) {
    for (auto& page : form_.mainPages) PageOf(page.type)->SetActive(page.type == type);
    std::erase_if(sidePages_, [&](auto& page) {
      if (page.first == type) return false;
      RemoveChildView(page.second);
      return true;
    });
  }

  const LobbyForm& form_;
  Ref<LobbyMainPage> main_;
  Ref<UILobbyNavigationBarView> bar_;
  std::map<Type, Ref<UIView>> sidePages_;  // only the open ones
  Bound<Node> root_{this, "Root"};
  Bound<Node> top_{this, "TopPanelHome"};
  Bound<Node> barNode_{this, "UINavigationBar"};
};

const ViewKind kClassicLobby{
    "UILobbyView", "UILobbyMain/UILobbyMain", "", false, [] { return Own<UIView>(new LobbyFrame(kClassic)); }, nullptr};

const ViewKind kMixLobby{
    "UIMixLobbyView", "UILobbyMain/UIMixLobby", "", false, [] { return Own<UIView>(new LobbyFrame(kMix)); }, nullptr};

const bool joined = RegisterView(kClassicLobby) && RegisterView(kMixLobby) &&
                    RegisterLobbyPage({Type::Shop, &kViewKind<LobbyShopView>, &kViewKind<ShopWholePopup>}) &&
                    (StarHelp::Play = [] { NextLevel::Get().Open(); }, true);

}  // namespace
