#pragma once
#include "social/team/team_manager.h"
#include "ui/lists/table_view.h"

// Teams to look at, in a list.
class TeamRows : public engine::Object {
 public:
  explicit TeamRows(engine::Ref<TableView> table);
  void Show(TeamManager::Teams teams, bool fromStart);
  const TeamManager::Teams& Shown() const { return teams_; }

 private:
  TeamManager::Teams teams_;
  engine::Ref<TableView> table_;
};

// The members of a team. In his own the player may mute the others, and its leader may send them away.
class MemberRows : public engine::Object {
 public:
  explicit MemberRows(engine::Ref<TableView> table);
  void Show(const TeamRecord& team);

 private:
  void Fill(engine::Ref<TableViewCell> cell, int32_t index);
  void Act(const TeamMember& member);
  TeamRecord team_;
  int64_t open_ = 0;  // whose button shows
  engine::Ref<TableView> table_;
};
