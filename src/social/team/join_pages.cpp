// The pages with teams that the player can join: those that the server recommends, and those found by a search.
#include <algorithm>

#include "assets/helpers/text_checks.h"
#include "engine/ui/button.h"
#include "engine/ui/text_input.h"
#include "social/team/team_page.h"
#include "social/team/team_rows.h"
#include "ui/widgets/disable_briefly.h"

using namespace engine;

namespace {

class RecommendPage : public TeamPage {
 public:
  void OnViewOpen(ViewParam param) override {
    TeamPage::OnViewOpen(std::move(param));
    rows_ = New<TeamRows>(list_);
    list_->OnPullDelegate = {this, [this](bool) { OnPull(); }};
  }
  void OnShown() override { Ask().Detach(); }

 private:
  // Requests the next page of teams, or the last one again if it wasn't full.
  Task<> Ask() {
    const auto page = int32_t(rows_->Shown().size()) / TeamManager::kPage;
    if (page >= TeamManager::kPages) co_return;
    const auto came = co_await TheTeam().AskRecommended(page);
    if (!came || came->empty()) co_return;
    auto teams = rows_->Shown();
    const bool first = teams.empty();
    for (auto& team : *came) {
      auto known = std::ranges::find(teams, team.id, &TeamRecord::id);
      if (known == teams.end())
        teams.push_back(team);
      else
        *known = team;
    }
    rows_->Show(std::move(teams), first);
  }
  Task<> Pull() {
    if (std::exchange(pulling_, true)) co_return;
    Ask().Detach();
    co_await Seconds(1);
    pulling_ = false;
  }
  void OnPull() { Pull().Detach(); }

  Own<TeamRows> rows_;
  bool pulling_ = false;
  Bound<TableView> list_{this, "TeamList"};
};

class SearchPage : public TeamPage {
 public:
  void OnViewOpen(ViewParam param) override {
    TeamPage::OnViewOpen(std::move(param));
    rows_ = New<TeamRows>(list_);
    rows_->Show({}, true);
    words_->Entered.Add({this, [this](const std::string&) { OnSearch(); }});
    words_->Changed.Add({this, [this](const std::string&) { ShowClear(); }});
    ShowClear();
  }

 private:
  void OnSearch() {
    const std::string words = words_->Text();
    auto& rules = TheTeam().Rules();
    if (CommonUtils::GetStringLength(words) < rules.teamNameMin) return Say("&key.UI_team_tips1");
    DisableBriefly(search_, 1);
    Search(CommonUtils::GetSubString(words, 0, rules.teamNameMax)).Detach();
  }
  Task<> Search(std::string words) {
    auto found = co_await TheTeam().SearchTeams(std::move(words));
    if (!found) co_return;
    if (found->empty()) Say("&key.UI_team_tips2");
    rows_->Show(std::move(*found), true);
  }
  void OnClear() { words_->SetText(""); }
  void ShowClear() { clear_->node()->SetActive(!words_->Text().empty()); }

  Own<TeamRows> rows_;
  Bound<TextInput> words_{this, "InputFieldBG"};
  Bound<TableView> list_{this, "TeamList"};
  Bound<Button> search_{this, "SearchButton", &SearchPage::OnSearch};
  Bound<Button> clear_{this, "DispelButton", &SearchPage::OnClear};
};

const bool joined = RegisterTeamPage(TeamPageKind::Recommend, {&kViewKind<RecommendPage>, "UIGuild/PageRecommend"}) &&
                    RegisterTeamPage(TeamPageKind::Search, {&kViewKind<SearchPage>, "UIGuild/PageSearch"});

}  // namespace
