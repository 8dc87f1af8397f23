// The team's screen: a page of the lobby, or a window of its own. Its tabs lead to different pages, depending on
// whether the player has a team.
#include <array>
#include <map>

#include "core/event_dispatcher.h"
#include "core/events/team.h"
#include "core/place_list.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "lobby/lobby_entries.h"
#include "social/team/team_page.h"
#include "social/team/team_views.h"
#include "ui/popup.h"

using namespace engine;

namespace {

using Page = TeamPageKind;
constexpr size_t kTabs = 3;
constexpr std::array<const char*, kTabs> kStranger{"&key.UI_team_1", "&key.UI_team_2", "&key.UI_team_search"};
constexpr std::array<const char*, kTabs> kMember{"&key.UI_team_26", "&key.UI_team_6", "&key.UI_team_search"};

bool formWanted = false;

constexpr std::string_view kPages[] = {"Lock",      "NoNet", "Create", "Search",  // in the order of TeamPageKind
                                       "Recommend", "Info",  "Modify", "Chat"};
constinit PlaceList<TeamPageInfo> allPages{"pages of the team", kPages};
int TabOf(Page page) {  // -1: none of them
  switch (page) {
    case Page::Recommend:
    case Page::Chat:
      return 0;
    case Page::Create:
    case Page::Info:
    case Page::Modify:
      return 1;
    case Page::Search:
      return 2;
    default:
      return -1;
  }
}

class UiTeamMainController : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    for (int i = 0; i < int(kTabs); ++i) tabs_[size_t(i)] = tabRow_->Child(size_t(i))->Get<Toggle>();
    for (int i = 0; i < int(kTabs); ++i)
      tabs_[size_t(i)]->Changed.Add({this, [this, i](bool on) {
                                       if (on) OnTab(i);
                                     }});
    auto& bus = EventDispatcher::Instance();
    bus.AddEventListener(TeamNetworkConnectedEvent::kName, this, &UiTeamMainController::OnConnected);
    bus.AddEventListener(TeamNetworkDisconnectEvent::kName, this, &UiTeamMainController::OnDisconnected);
    bus.AddEventListener(UITeamOpenModifyWindowEvent::kName, this, &UiTeamMainController::OnModify);
    TheTeam().Changed.Add({this, &UiTeamMainController::OnTeam});
    team_ = TheTeam().TeamId();
    unlocked_ = TheTeam().IsUnlocked();
    TheTeam().OnLobbyReady();
    ShowUI(FirstPage());
  }
  void OnViewDestroy() override {
    if (auto* shown = Shown()) shown->OnHidden();
    UIView::OnViewDestroy();
  }

 private:
  Page FirstPage() const {
    return !TheTeam().IsConnected()  ? Page::NoNet
           : !TheTeam().IsUnlocked() ? Page::Lock
           : !TheTeam().HasTeam()    ? Page::Recommend
           : formWanted              ? Page::Modify
                                     : Page::Chat;
  }
  TeamPage* Shown() const {
    auto known = pages_.find(page_);
    return known == pages_.end() ? nullptr : known->second.get();
  }
  void ShowUI(Page page) {
    formWanted &= page != Page::Modify;
    if (auto* before = Shown()) {
      before->SceneObject()->SetActive(false);
      before->OnHidden();
    }
    page_ = page;
    if (page != Page::NoNet) lastPage_ = page;
    if (!pages_.contains(page)) {
      auto& made = *allPages.Find(kPages[size_t(page)]);
      auto view = AddChild(*made.view, MakeChild(made.address, place_, false), nullptr);
      pages_[page] = static_cast<TeamPage*>(view.get());
      pages_[page]->go = {this, &UiTeamMainController::ShowUI};
    }
    Shown()->SceneObject()->SetActive(true);
    RefreshTabs();
    Shown()->OnShown();
  }
  void RefreshTabs() {
    const int chosen = TabOf(page_);
    tabRow_->SetActive(page_ != Page::Lock && page_ != Page::NoNet);
    for (int i = 0; i < int(kTabs); ++i) {
      auto& tab = tabs_[size_t(i)];
      tab->SetOn(i == chosen, false);
      for (const char* label : {"On/Text", "Off/Text"})
        tab->node()->Find<Label>(label)->SetKey((TheTeam().HasTeam() ? kMember : kStranger)[size_t(i)]);
    }
  }
  void OnTab(int tab) {
    const bool member = TheTeam().HasTeam();
    ShowUI(tab == 2 ? Page::Search : tab == 1 ? member ? Page::Info : Page::Create : FirstPage());
  }
  void OnTeam() {
    const bool moved = std::exchange(team_, TheTeam().TeamId()) != TheTeam().TeamId();
    if (!moved && std::exchange(unlocked_, TheTeam().IsUnlocked()) == TheTeam().IsUnlocked()) return;
    lastPage_ = Page::NoNet;
    ShowUI(FirstPage());
  }
  void OnModify() { ShowUI(Page::Modify); }
  void OnConnected() {
    if (page_ == Page::NoNet) ShowUI(lastPage_ == Page::NoNet ? FirstPage() : lastPage_);
  }
  void OnDisconnected() { ShowUI(Page::NoNet); }

  std::map<Page, Ref<TeamPage>> pages_;
  Page page_ = Page::NoNet, lastPage_ = Page::NoNet;
  int64_t team_ = 0;
  bool unlocked_ = false;
  std::array<Ref<Toggle>, kTabs> tabs_;
  Bound<Node> tabRow_{this, "MenuBarGroup"};
  Bound<Node> place_{this, "TeamPages"};
};

class TeamMainPopup : public UIPopup {
 public:
  static constexpr Address<TeamMainPopup> kAddress{"UIGuild/UIGuildMain"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    constexpr Vec2 kLocked{900, 920};  // enough for a short text
    if (!TheTeam().IsUnlocked()) RectOf(SceneObject()->Find("Root")).SetSizeDelta(kLocked);
    AddChildView<UiTeamMainController>(SceneObject());
  }
};
GAME_VIEW(TeamMainPopup);

const bool joined = RegisterLobbyPage(
    {UILobbyNavigationBarViewUIType::Team, &kViewKind<UiTeamMainController>, &kViewKind<TeamMainPopup>});

class LockPage : public TeamPage {
  void OnShown() override {
    text_->SetText(Replace(Texts::Get().Get("&key.UI_team_8"), "%s", std::to_string(TheTeam().Rules().unlockLevel)));
  }
  Bound<Label> text_{this, "LockText"};
};
class NoNetPage : public TeamPage {};
const bool added = RegisterTeamPage(Page::Lock, {&kViewKind<LockPage>, "UIGuild/PageLock"}) &&
                   RegisterTeamPage(Page::NoNet, {&kViewKind<NoNetPage>, "UIGuild/PageNoNet"});

}  // namespace

void OpenTeamForm() {
  formWanted = true;
  EventDispatcher::Instance().DispatchEvent(UITeamOpenModifyWindowEvent());
}
bool RegisterTeamPage(TeamPageKind kind, TeamPageInfo page) { return allPages.Fill(kPages[size_t(kind)], page); }
void TeamPage::Say(const char* key) {
  if (!bubble_) bubble_ = AddChildView<DescBubbleView>(SceneObject()->FindDeep("Bubble"));
  bubble_->SetText(key);
  if (!bubble_->SceneObject()->Active()) bubble_->CheckShow();
}
