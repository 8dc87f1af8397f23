#pragma once
#include "core/event_dispatcher.h"
#include "core/events/team.h"
#include "social/team/team_manager.h"
#include "ui/popup.h"

// Parameter of the windows about a team.
struct TeamViewParam : UIViewParam {
  explicit TeamViewParam(TeamRecord team) : team(std::move(team)) {}
  TeamRecord team;
};

void OpenTeamForm();  // opens the form to change the team: now, or as soon as the team's screen opens

// A window that needs the team's server. It closes when the connection is lost.
class TeamWindow : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    EventDispatcher::Instance().AddEventListener(TeamNetworkDisconnectEvent::kName, this, &TeamWindow::DoViewClose);
  }
};
