#include "social/team/team_rows.h"

#include "assets/helpers/text_checks.h"
#include "config/filled_text.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "social/player_look.h"
#include "ui/notices/notice.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr float kRow = 150;

class UITeamCell : public TableViewCell {
 public:
  void Fill(const TeamRecord& team) {
    team_ = team;
    badge_->SetSprite(TeamBadge(team.badge));
    name_->SetText(CommonUtils::ReplaceNewLineSpace(team.name));
    count_->SetText(Format("{0}/{1}", team.memberCount, TheTeam().Rules().memberMax));
  }

 private:
  void OnJoin() {
    TheTeam().ShowTeam(team_.id);
    BiUtil::SendGameEvent(BiUtil::GameEventJoinTeamClick, team_.name, "1");
  }
  TeamRecord team_;
  Bound<Image> badge_{this, "Emblem"};
  Bound<Label> name_{this, "Name"};
  Bound<Label> count_{this, "Count"};
  Bound<Button> join_{this, "JoinButton", &UITeamCell::OnJoin};
};

class UITeamMemberCell : public TableViewCell {
 public:
  Bound<Image> place{this, "Place"};
  Bound<Label> rank{this, "Place/Text"};
  Bound<Node> leader{this, "Leader"};
  Bound<Node> muted{this, "Muted"};
  Bound<Node> counts{this, "Counts"};
  Bound<Label> level{this, "Level"};
  Bound<Label> helps{this, "Helps"};
  Bound<Button> row{this, ""};
  Bound<Button> act{this, "ActButton"};
};

}  // namespace

TeamRows::TeamRows(Ref<TableView> table) : table_(table) {
  table->Init({.numberOfCells = {this, [this] { return int32_t(teams_.size()); }},
               .sizeOfIndex = {this, [](int32_t) { return kRow; }},
               .transformOfIndex = {this,
                                    [this](int32_t index) {
                                      return table_->CellFrom<UITeamCell>("Prefabs/UI/UIGuild/TeamRow", index);
                                    }},
               .onInitCell = {this, [this](Ref<TableViewCell> cell, int32_t index) {
                                static_cast<UITeamCell&>(*cell).Fill(teams_[size_t(index)]);
                              }}});
}
void TeamRows::Show(TeamManager::Teams teams, bool fromStart) {
  teams_ = std::move(teams);
  table_->ReloadData(fromStart ? TableView::ReloadType::ScrollTo : TableView::ReloadType::Keep, 0);
}

MemberRows::MemberRows(Ref<TableView> table) : table_(table) {
  table->Init({.numberOfCells = {this, [this] { return int32_t(team_.members.size()); }},
               .sizeOfIndex = {this, [](int32_t) { return kRow; }},
               .transformOfIndex = {this,
                                    [this](int32_t index) {
                                      return table_->CellFrom<UITeamMemberCell>("Prefabs/UI/UIGuild/MemberRow", index);
                                    }},
               .onInitCell = {this, &MemberRows::Fill}});
}
void MemberRows::Show(const TeamRecord& team) {
  team_ = team;
  table_->ReloadData();
}
void MemberRows::Fill(Ref<TableViewCell> made, int32_t index) {
  auto& cell = static_cast<UITeamMemberCell&>(*made);
  const TeamMember member = team_.members[size_t(index)];
  constexpr const char* kPlaces[] = {"gold", "steel", "orange"};
  cell.place->SetSprite(std::string("Common01Atlas/square_") + (index < 3 ? kPlaces[index] : "blue"));
  cell.rank->SetText(std::to_string(index + 1));
  ShowPlayer(cell.node(), member.id, member.name, member.look);
  cell.level->SetText(std::to_string(member.level));
  cell.helps->SetText(std::to_string(member.weeklyHelps));
  cell.leader->SetActive(member.id == team_.leader);
  const bool muted = TheTeam().IsPlayerBlock(member.id);
  cell.muted->SetActive(muted);

  const bool open = open_ && open_ == member.id;
  const bool leads = IsMe(team_.leader);
  cell.counts->SetActive(!open);
  cell.act->node()->SetActive(open);
  cell.act->node()->Find<Label>("Text")->SetKey(leads   ? "&key.UI_team_kick"
                                                : muted ? "&key.UI_team_unmute"
                                                        : "&key.UI_team_mute");
  cell.act->Clicked.Clear();
  cell.act->Clicked.Add({this, [this, member] { Act(member); }});
  // Only rows of other members of the player's own team have a button.
  cell.row->SetEnabled(!IsMe(member.id) && team_.id == TheTeam().TeamId());
  cell.row->Clicked.Clear();
  cell.row->Clicked.Add({this, [this, id = member.id] {
                           open_ = open_ == id ? 0 : id;
                           table_->ReloadData();
                         }});
}
void MemberRows::Act(const TeamMember& member) {
  open_ = 0;
  if (IsMe(team_.leader)) {
    auto question = std::make_shared<NoticeUIData>();
    question->DescString = FilledText("&key.UI_team_35", member.name);
    question->HasCancelButton = true;
    question->OKButtonText = "&key.UI_button_yes";
    question->OKCallback = {&TheTeam(), [id = member.id] { TheTeam().KickMember(id).Detach(); }};
    UIViewSystem::Instance()->Open<NoticeContainNameController>(question);
  } else {
    TheTeam().Block(member.id, !TheTeam().IsPlayerBlock(member.id));
  }
  table_->ReloadData();
}
