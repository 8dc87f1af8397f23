#pragma once
#include <string>
#include "core/services/service.h"

// The player's team, and the name under which others know him.
class TeamService {
 public:
  virtual ~TeamService() = default;
  virtual bool HasTeam() const { return false; }
  virtual std::string PlayerName() const { return {}; }
  virtual void OnLobbyReady() {}
  virtual void UpdatePlayerInfo() {}          // his name or look has changed: the team is told
  virtual void SendBuyGoldenPassSuccess() {}  // his team gets a gift each
};
using Team = Service<TeamService>;
