#pragma once
#include "social/team/team_manager.h"
#include "ui/bubbles/bubbles.h"
#include "ui/view.h"

enum class TeamPageKind : uint8_t { Lock, NoNet, Create, Search, Recommend, Info, Modify, Chat };

// One page of the team's screen. It is made when it is first shown, and stays as long as the screen.
class TeamPage : public UIView {
 public:
  virtual void OnShown() {}  // each time
  virtual void OnHidden() {}
  engine::Callback<void(TeamPageKind)> go;  // to another one

 protected:
  void Say(const char* key);  // in the page's bubble

 private:
  engine::Ref<DescBubbleView> bubble_;
};
struct TeamPageInfo {
  const ViewKind* view;
  const char* address;
};
// Each page hangs itself here from its own file.
bool RegisterTeamPage(TeamPageKind kind, TeamPageInfo page);
