#pragma once
#include "social/team/team_manager.h"
#include "ui/lists/table_view.h"

// A list of teams, each with a button that opens a window about it.
class TeamRows : public engine::Object {
 public:
  explicit TeamRows(engine::Ref<TableView> table);
  void Show(TeamManager::Teams teams, bool fromStart);
  const TeamManager::Teams& Shown() const { return teams_; }

 private:
  TeamManager::Teams teams_;
  engine::Ref<TableView> table_;
};

// The list of a team's members. In the player's own team, the leader can remove the others, and everyone else can mute
// them.
class MemberRows : public engine::Object {
 public:
  explicit MemberRows(engine::Ref<TableView> table);
  void Show(const TeamRecord& team);

 private:
  void Fill(engine::Ref<TableViewCell> cell, int32_t index);
  void Act(const TeamMember& member);
  TeamRecord team_;
  int64_t open_ = 0;  // the member whose button is shown; 0: none
  engine::Ref<TableView> table_;
};
