// The pages about the player's own team: its members, and the forms to create and to change it.
#include "assets/helpers/text_checks.h"
#include "core/event_dispatcher.h"
#include "core/events/team.h"
#include "core/services/currency_service.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "engine/ui/text_input.h"
#include "social/team/team_page.h"
#include "social/team/team_rows.h"
#include "social/team/team_views.h"
#include "ui/view_system.h"
#include "ui/widgets/disable_briefly.h"

using namespace engine;

namespace {

class InfoPage : public TeamPage {
 public:
  void OnViewOpen(ViewParam param) override {
    TeamPage::OnViewOpen(std::move(param));
    members_ = New<MemberRows>(list_);
    TheTeam().Changed.Add({this, &InfoPage::Refresh});
    Refresh();
  }
  void OnShown() override { TheTeam().AskOwn().Detach(); }

 private:
  void Refresh() {
    badge_->SetSprite(TeamBadge(TheTeam().Badge()));
    name_->SetText(TheTeam().TeamName());
    const auto* team = TheTeam().Own();
    count_->SetText(team ? Format("{0}/{1}", team->members.size(), TheTeam().Rules().memberMax) : "");
    members_->Show(team ? *team : TeamRecord());
  }
  void OnDetails() {
    if (auto* team = TheTeam().Own())
      UIViewSystem::Instance()->Open("UiTeamDetailController", std::make_shared<TeamViewParam>(*team));
  }
  Own<MemberRows> members_;
  Bound<Image> badge_{this, "Badge"};
  Bound<Label> name_{this, "NameText"};
  Bound<Label> count_{this, "CountText"};
  Bound<TableView> list_{this, "Members"};
  Bound<Button> details_{this, "DetailButton", &InfoPage::OnDetails};
};

// Base class of both forms: a description, and the level that players need to join.
class TeamForm : public TeamPage {
 public:
  void OnViewOpen(ViewParam param) override {
    TeamPage::OnViewOpen(std::move(param));
    level_->allows = {this, [](char32_t c) { return c >= '0' && c <= '9'; }};
  }

 protected:
  int32_t Level() const {
    int32_t level = 0;
    ParseNumber(level_->Text(), level);
    return level;
  }
  void SetLevel(int32_t level) { level_->SetText(std::to_string(level)); }
  std::string Desc() const { return CommonUtils::GetSubString(Trim(desc_->Text()), 0, TeamRules::kDescMax); }
  void ShowBadge(int32_t badge) { badge_->SetSprite(TeamBadge(badge)); }
  Bound<TextInput> desc_{this, "DescInput"};

 private:
  static constexpr int32_t kStep = 10;
  void OnLess() { SetLevel(std::max(0, Level() - kStep)); }
  void OnMore() {
    const int32_t most = Currency::Get().MainLevel();
    Level() >= most ? Say("&key.UI_common_notice4") : SetLevel(std::min(most, Level() + kStep));
  }
  Bound<Image> badge_{this, "Badge"};
  Bound<TextInput> level_{this, "LevelInput"};
  Bound<Button> less_{this, "ReduceButton", &TeamForm::OnLess};
  Bound<Button> more_{this, "EnlargeButton", &TeamForm::OnMore};
};

class CreatePage : public TeamForm {
 public:
  void OnViewOpen(ViewParam param) override {
    TeamForm::OnViewOpen(std::move(param));
    SetLevel(0);
    EventDispatcher::Instance().Listen(this, &CreatePage::OnBadge);
  }
  void OnShown() override {
    price_->SetText(std::to_string(TheTeam().Rules().createCoins));
    name_->limit = TheTeam().Rules().teamNameMax;
    OnBadge({.badge = Chance().Range(1, kTeamBadges + 1)});
  }

 private:
  void OnBadge(const TeamCreateOnSetBadgeEvent& chosen) { ShowBadge(chosenBadge_ = chosen.badge); }
  void OnChoose() { UIViewSystem::Instance()->Open("UiTeamBadgeController"); }
  void OnCreate() {
    const int32_t price = TheTeam().Rules().createCoins;
    if (!Currency::Get().CanAfford(ResourceId::Coin, price))
      return IAPController::Instance()->OpenPartPopup(int32_t(price - Currency::Get().Amount(ResourceId::Coin)),
                                                      ShopPartSource::createteam, "team");
    const std::string name(Trim(name_->Text()));
    const int32_t width = CommonUtils::GetStringLength(name);
    auto& rules = TheTeam().Rules();
    if (width < rules.teamNameMin || width > rules.teamNameMax) return Say("&key.UI_common_notice1");
    for (auto& text : {name, desc_->Text()})
      if (auto* fault = TeamManager::FaultIn(text)) return Say(fault);
    if (Currency::Get().MainLevel() < Level()) return Say("&key.UI_common_notice4");
    DisableBriefly(create_);
    BiUtil::SendGameEvent(BiUtil::GameEventCreateTeamClick, name);
    TheTeam().CreateTeam(name, Desc(), chosenBadge_, Level()).Detach();
  }
  int32_t chosenBadge_ = 1;
  Bound<TextInput> name_{this, "NameInput"};
  Bound<Button> choose_{this, "BadgeButton", &CreatePage::OnChoose};
  Bound<Button> create_{this, "CreateButton", &CreatePage::OnCreate};
  Bound<Label> price_{this, "CreateButton/Price/Text"};
};

class ModifyPage : public TeamForm {
 public:
  void OnShown() override { Fill().Detach(); }

 private:
  Task<> Fill() {
    if (!TheTeam().Own()) co_await TheTeam().AskOwn();
    if (!TheTeam().Own()) co_return go(TeamPageKind::Info);
    auto& team = *TheTeam().Own();
    name_->SetText(team.name);
    ShowBadge(team.badge);
    SetLevel(team.requireLevel);
    desc_->SetText(team.desc);
  }
  void OnSave() {
    if (auto* fault = TeamManager::FaultIn(Desc())) return TheTeam().Notify(fault);
    if (Currency::Get().MainLevel() < Level()) return TheTeam().Notify("&key.UI_common_notice4");
    Save().Detach();
  }
  Task<> Save() {
    DisableBriefly(save_);
    if (co_await TheTeam().ModifyTeam(Desc(), Level())) go(TeamPageKind::Info);
  }
  Bound<Label> name_{this, "NameText"};
  Bound<Button> save_{this, "SaveButton", &ModifyPage::OnSave};
};

const bool joined = RegisterTeamPage(TeamPageKind::Info, {&kViewKind<InfoPage>, "UIGuild/PageInfo"}) &&
                    RegisterTeamPage(TeamPageKind::Create, {&kViewKind<CreatePage>, "UIGuild/PageCreate"}) &&
                    RegisterTeamPage(TeamPageKind::Modify, {&kViewKind<ModifyPage>, "UIGuild/PageModify"});

}  // namespace
