#include <algorithm>

#include "assets/resources.h"
#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/join_lobby.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/text/enum_name.h"
#include "economy/purchase/iap_controller.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "items/avatar_model.h"
#include "items/res_util.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/hub/screens.h"
#include "storage/screw.h"
#include "ui/fly/fly_system.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct HeadsParam : UIViewParam {
  std::vector<AvatarInfo> heads;
};
// Lists all avatars, or those of its parameter, and where each is won.
class LittleGameHelpView : public UIPopup {
 public:
  static constexpr Address<LittleGameHelpView> kAddress{"UILittleGame/UILittleGameHelp"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    auto some = std::dynamic_pointer_cast<HeadsParam>(param);
    rule_->SetText(FilledText("UI_ASMR_27", GameConfigManager::Instance()->GlobalConfig().AvatarUnlock));
    rows_ = {row_.get()};
    rows_.UpdateWith(some ? some->heads : LittleGameManager::Instance()->GetAvatarInfos(),
                     [](const AvatarInfo& head, Node& row) {
                       row.Find<Image>("Icon")->SetSprite(ResUtil::GetIcon(head.id));
                       row.Find<Label>("Text")->SetText(head.Model->GetAvatarInfoString(head.id));
                     });
  }

 private:
  Callback<void()> EmptyCloseAction() override { return {this, &LittleGameHelpView::DoViewClose}; }
  CellContainerWrapper<> rows_;
  Bound<Node> row_{this, "RewardItem"};
  Bound<Label> rule_{this, "DescText1"};
};

class LittleGameMainView : public UIPopup {
 public:
  static constexpr Address<LittleGameMainView> kAddress{"UILittleGame/UILittleGameMain"};

  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    auto& hub = Hub();
    if (auto wish = std::dynamic_pointer_cast<LittleGameMainViewParam>(param)) {
      hub.LastUIGameType = wish->LittleGameType;
      guided_ = wish->hasGuide;
      fromPlot_ = wish->fromPlot;
    }
    games_ = Games();
    StableSort(games_, [first = hub.GetFirstGameType()](auto& a, auto& b) {
      return a->game.type == first && b->game.type != first;
    });
    MakeTabs();
    MakePages();
    ShowHeads();
    tab_ = hub.LastUIGameTabType == ELittleGameTabType::None ? ELittleGameTabType::Normal : hub.LastUIGameTabType;
    const bool known = std::ranges::any_of(games_, [&](auto& game) { return game->game.type == hub.LastUIGameType; });
    if (!games_.empty()) ShowGame(known ? hub.LastUIGameType : games_[0]->game.type);
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::LittleGameMainCloseBtn, close_->node());
    for (auto& page : pages_) page->CheckPlayBtnGuide();
    EventDispatcher::Instance().Listen(this, &LittleGameMainView::OnSale);
    TellOpened();
  }
  Task<> OnViewClose() override {
    IAPController::Instance()->IapShopBiData3.clear();
    TellClosed();
    return UIPopup::OnViewClose();
  }

 protected:
  static LittleGameManager& Hub() { return *LittleGameManager::Instance(); }
  virtual std::vector<Ref<MiniGameModel>> Games() const { return Hub().GetOpenedGameModels(); }
  virtual bool Slides() const { return false; }  // see MiniGamePageParam
  virtual void TellOpened() const {}
  virtual void TellClosed() const { BiUtil::SendGameEvent(BiUtil::GameEventSmallGameExit, EnumName(shown_)); }
  virtual void TellPage(const MiniGamePage& page, bool seen) const {
    SendLevels(seen ? BiUtil::GameEventSmallGameEnterMainui : BiUtil::GameEventSmallGameExit, page, EnumName(shown_));
  }
  template <class... First>
  static void SendLevels(BiUtil::GameEventType event, const MiniGamePage& page, First... first) {
    BiUtil::SendGameEvent(event, first..., page.MaxUnlock(ELittleGameTabType::Normal),
                          page.MaxUnlock(ELittleGameTabType::Vip));
  }
  const MiniGamePage& FirstPage() const { return *pages_.at(0); }
  Ref<Node> HelpButton() const { return help_->node(); }
  virtual void OnHelp() {
    auto param = std::make_shared<HeadsParam>();
    param->heads = Heads();
    UIViewSystem::Instance()->Open<LittleGameHelpView>(param);
  }
  virtual std::vector<AvatarInfo> Heads() const { return Hub().GetAvatarInfos(); }

 private:
  void OnSale(const IAPSuccessEvent&) { RefreshTabs(); }  // VIP levels may have opened
  void MakeTabs() {
    tabs_ = {tabItem_.get()};
    tabItem_->Parent()->SetActive(games_.size() > 1);
    tabs_.UpdateWith(games_, [this](auto& model, Node& tab) {
      const ELittleGameType type = model->game.type;
      tab.Get<Button>()->Clicked.Add({this, [this, type] {
                                        auto model = Hub().GetModelByType(type);
                                        if (model->GameIsUnlocked()) return ShowGame(type);
                                        FlySystem::Instance().ShowTip(
                                            FilledText("UI_ASMR_level_locked", OpensAt(*model)));
                                      }});
    });
  }
  // Returns the level from which the first level of a game can be played.
  static int32_t OpensAt(const MiniGameModel& model) {
    const auto levels = model.Levels(ELittleGameTabType::Normal);
    const int32_t first = levels.empty() ? 0 : model.GetUnlockLevel(*levels[0]);
    return std::max(GameConfigManager::Instance()->GlobalConfig().LittlegameUnlock, first);
  }
  void RefreshTabs() {
    title_->SetKey(std::string("&key.") + Hub().GetModelByType(shown_)->game.name);
    vipBadge_->SetActive(Hub().GetModelByType(shown_)->IsVIPReminder());
    if (games_.size() == 1) return;  // nothing to choose
    tabs_.UpdateWith(games_, [this](auto& model, Node& tab) {
      const bool open = model->GameIsUnlocked(), chosen = model->game.type == shown_;
      tab.Find<Image>("Face/Icon")->SetSprite(model->IconName(2));
      tab.Find("Selected")->SetActive(chosen);
      tab.Find("Face/Lock")->SetActive(!open);
      std::string opens = FilledText("UI_SAVELADY_5", OpensAt(*model));
      std::ranges::replace(opens, ' ', '\n');  // the tabs are narrow
      tab.Find<Label>("Face/Lock/LockText")->SetText(opens);
      tab.Find("Reminder")->SetActive(model->IsReminder());
    });
  }
  void MakePages() {
    list_->SetActive(false);
    for (auto& model : games_) {
      const bool story = model->game.type == ELittleGameType::Plot;
      Ref<Node> place = story ? Ref<Node>(plot_) : Copy(list_);
      place->SetActive(true);
      auto page = AddChild(model->Page(), place, std::make_shared<MiniGamePageParam>(model, Slides()));
      pages_.push_back(static_cast<MiniGamePage*>(page.get()));
    }
  }
  void ShowGame(ELittleGameType type) {
    if (type == shown_) return;
    shown_ = type;
    Hub().LastUIGameType = type;
    Hub().GetModelByType(type)->PrepareScene();
    RefreshTabs();
    Refresh();
  }
  void ShowTab(ELittleGameTabType tab) {
    if (tab == tab_) return;
    tab_ = Hub().LastUIGameTabType = tab;
    Refresh();
  }
  void OnNormal() { ShowTab(ELittleGameTabType::Normal); }
  void OnVip() { ShowTab(ELittleGameTabType::Vip); }
  void Refresh() {
    for (auto [button, tab] :
         {std::pair(&normalTab_, ELittleGameTabType::Normal), {&vipTab_, ELittleGameTabType::Vip}}) {
      (*button)->node()->Find("Selected")->SetActive(tab == tab_);
      (*button)->node()->Find("UnSelected")->SetActive(tab != tab_);
    }
    const bool story = shown_ == ELittleGameType::Plot;
    plot_->SetActive(story);
    normal_->SetActive(!story);
    vipTab_->node()->SetActive(!Hub().GetModelByType(shown_)->Levels(ELittleGameTabType::Vip).empty());
    if (story && games_.size() == 1)
      BiUtil::SendGameEvent(BiUtil::GameEventNewDressUpEnterMainui, guided_ ? "guide" : "tap");
    for (size_t i = 0; i < games_.size(); ++i) {
      const bool seen = games_[i]->game.type == shown_;
      pages_[i]->SceneObject()->SetActive(seen);
      if (seen) pages_[i]->ShowTab(story ? ELittleGameTabType::Normal : tab_);  // stories have only one list
      if (seen || games_[i]->game.type != ELittleGameType::Plot) TellPage(*pages_[i], seen);
    }
  }

  void ShowHeads() {
    auto& heads = Hub().GetAvatarInfos();
    StableSort(heads, [](auto& a, auto& b) { return a.status != AvatarInfo::Owned && b.status == AvatarInfo::Owned; });
    heads_ = {head_.get()};
    heads_.UpdateWith(Heads(), [this](const AvatarInfo& head, Node& tile) {
      ShowHead(tile, head);
      tile.Get<Button>()->Clicked.Add({this, &LittleGameMainView::OnHelp});
    });
  }
  void OnClose() {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::LittleGameMainCloseBtn);
    DoViewClose();
    if (!fromPlot_) return;
    const bool screws = CommonUtils::IsMixGamePlayer() && ScrewLobbyPage() != MixGamePlayType::TMatch;
    if (auto lesson = FindLobbyFeature(screws ? "ScrewLessons" : "Lessons").teaches) lesson({});
  }

  std::vector<Ref<MiniGameModel>> games_;
  std::vector<Ref<MiniGamePage>> pages_;  // one for each game
  ELittleGameType shown_{};
  ELittleGameTabType tab_{};
  bool guided_ = false, fromPlot_ = false;
  CellContainerWrapper<> tabs_, heads_;
  Bound<Label> title_{this, "TitleText"};
  Bound<Node> tabItem_{this, "LitGItem"};
  Bound<Node> list_{this, "SelectGroup"};
  Bound<Button> normalTab_{this, "Tab1", &LittleGameMainView::OnNormal};
  Bound<Button> vipTab_{this, "Tab2", &LittleGameMainView::OnVip};
  Bound<Node> vipBadge_{this, "Reminder", "Tab2"};
  Bound<Button> close_{this, "CloseButton", &LittleGameMainView::OnClose};
  Bound<Node> head_{this, "PortraitItem"};
  Bound<Button> help_{this, "HelpButton", &LittleGameMainView::OnHelp};
  Bound<Node> normal_{this, "Normal"};
  Bound<Node> plot_{this, "Plot"};
};

// The hub with a single game, for its own button in the lobby. It also explains the avatars.
class OneGameMainView : public LittleGameMainView {
 public:
  void OnViewOpen(ViewParam param) override {
    Hub().LastUIGameTabType = ELittleGameTabType::Normal;
    LittleGameMainView::OnViewOpen(std::move(param));
    if (AvatarModel::Instance()->IsActivity())
      desc_->SetKey("&key.UI_ASMR_3");
    else
      desc_->SetText(FilledText("UI_ASMR_31", GameConfigManager::Instance()->GlobalConfig().AvatarUnlock));
  }

 protected:
  virtual ELittleGameType Type() const = 0;
  MiniGameModel& Game() const { return *Hub().GetModelByType(Type()); }

 private:
  Callback<void()> EmptyCloseAction() override { return {this, &OneGameMainView::DoViewClose}; }
  std::vector<Ref<MiniGameModel>> Games() const override { return {&Game()}; }
  bool Slides() const override { return true; }
  std::vector<AvatarInfo> Heads() const override {
    auto own = LittleGameMainView::Heads();
    std::erase_if(own, [&](auto& head) { return head.Model->game.type != Type(); });
    return own;
  }
  void TellPage(const MiniGamePage&, bool) const override {}
  Bound<Label> desc_{this, "DescText"};
};

class FLGMainPopup : public OneGameMainView {
 public:
  static constexpr Address<FLGMainPopup> kAddress{"UIFLG/UIFLGMain"};

 private:
  ELittleGameType Type() const override { return ELittleGameType::Asmr; }
  void TellOpened() const override {
    BiUtil::SendGameEvent(BiUtil::GameEventAsmrEnterMainui, "tap", "", "", Game().game.key);
  }
  void TellClosed() const override {
    auto levels = Game().Levels(ELittleGameTabType::Normal);
    std::erase_if(levels, [&](auto* level) { return Game().GetLevelStatus(level->Id) != LevelStatus::UnLock; });
    BiUtil::SendGameEvent(BiUtil::GameEventAsmrExit, levels.empty() ? 0 : levels.front()->Id,
                          levels.empty() ? 0 : levels.back()->Id, "", Game().game.key);
  }
};

class OneLineMainPopup : public OneGameMainView {
 public:
  static constexpr Address<OneLineMainPopup> kAddress{"UIFLG/UIFLGMain"};
  void OnViewOpen(ViewParam param) override {
    OneGameMainView::OnViewOpen(std::move(param));
    auto& guides = *GuideSubSystem::Instance();
    guides.RegisterTarget(GuideTargetType::OnelineHelpBtn, HelpButton());
    if (auto first = FirstPage().FirstPlayButton()) guides.RegisterTarget(GuideTargetType::OnelineLevelList, first);
    if (Currency::Get().MainLevel() > 4) guides.Trigger(GuideTrigger::OnelineLevelOpen, "5");
  }

 private:
  ELittleGameType Type() const override { return ELittleGameType::OneLine; }
  void TellOpened() const override { SendLevels(BiUtil::GameEventLineEnterMainui, FirstPage()); }
  void TellClosed() const override {
    SendLevels(BiUtil::GameEventLineExit, FirstPage());
    GuideSubSystem::Instance()->Trigger(GuideTrigger::OnelineLevelClose, std::to_string(Currency::Get().MainLevel()));
  }
  void OnHelp() override {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::OnelineHelpBtn);
    OneGameMainView::OnHelp();
  }
};

// The one-stroke game's own button in the lobby, which only developers see. Players find the game in the hub.
class OneLineEntry : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    LobbyEntry::OnViewOpen(std::move(param));
    icon_->SetSprite(std::string("Common02Atlas/") + Game().game.entry);
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::OnelineLobbyEnter, SceneObject());
  }

 private:
  static MiniGameModel& Game() { return *LittleGameManager::Instance()->GetModelByType(ELittleGameType::OneLine); }
  bool Shown() override { return LittleGameManager::Instance()->ShowOneLineEnter; }
  LobbyFace Face() override {
    const auto levels = Game().Levels();
    const auto won = std::ranges::count_if(levels, [](auto* level) { return Game().GetPassTimes(level->Id) > 0; });
    const float part = levels.empty() ? 0 : float(won) / float(levels.size());
    return {.text = Percent(int32_t(part * 100)), .claim = Game().IsReminder(), .part = part};
  }
  void OnTap() override {
    Game().SetClickedEnterBtn();
    UIViewSystem::Instance()->Open<OneLineMainPopup>();
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::OnelineLobbyEnter);
  }
  Bound<Image> icon_{this, "Icon"};
};
const bool joined = RegisterLobbyEntry(
    {"btnOneLine", &kViewKind<OneLineEntry>, kClassicPage | kTMatchPage, nullptr, "gamepad", "purple"});

GAME_VIEW(LittleGameMainView);
GAME_VIEW(FLGMainPopup);
GAME_VIEW(OneLineMainPopup);
GAME_VIEW(LittleGameHelpView);

}  // namespace

bool OpenHub(std::shared_ptr<LittleGameMainViewParam> param) {
  auto& views = *UIViewSystem::Instance();
  if (param->LittleGameType == ELittleGameType::Asmr) return bool(views.Open<FLGMainPopup>(std::move(param)));
  return bool(views.Open<LittleGameMainView>(std::move(param)));
}
void CloseHub() {
  UIViewSystem::Instance()->Close<LittleGameMainView>();
  UIViewSystem::Instance()->Close<FLGMainPopup>();
  UIViewSystem::Instance()->Close<OneLineMainPopup>();
}

void ShowHead(Node& tile, const AvatarInfo& head) {
  tile.Find<Image>("Icon")->SetSprite(ResUtil::GetIcon(head.id));
  tile.Find("Choose")->SetActive(head.status == AvatarInfo::Owned);
  tile.Find("Lock")->SetActive(head.status == AvatarInfo::Locked ||
                               (head.status == AvatarInfo::Unlocked && !AvatarModel::Instance()->IsActivity()));
}
