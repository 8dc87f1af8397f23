#pragma once
#include "social/team/team_manager.h"
#include "ui/bubbles/bubbles.h"
#include "ui/view.h"

enum class TeamPageKind : uint8_t { Lock, NoNet, Create, Search, Recommend, Info, Modify, Chat };

// One page of the team's screen. It is created when it is first shown, and lives as long as the screen.
class TeamPage : public UIView {
 public:
  virtual void OnShown() {}  // called each time the page is shown
  virtual void OnHidden() {}
  engine::Callback<void(TeamPageKind)> go;  // opens another page

 protected:
  void Say(const char* key);  // shows a text in the page's bubble

 private:
  engine::Ref<DescBubbleView> bubble_;
};
struct TeamPageInfo {
  const ViewKind* view;
  const char* address;
};
// Each page registers itself from its own file.
bool RegisterTeamPage(TeamPageKind kind, TeamPageInfo page);
