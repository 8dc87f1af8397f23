#pragma once
#include <string>
#include "core/services/service.h"
#include "engine/object/callback.h"

// The player's team, and the name under which others know him.
class TeamService {
 public:
  virtual ~TeamService() = default;
  virtual bool HasTeam() const { return false; }
  virtual std::string PlayerName() const { return {}; }
  virtual void OnLobbyReady() {}
  virtual void UpdatePlayerInfo() {}          // his name or look has changed: the team is told
  // His team gets so many gifts of a season pass. False: there is no team, or the server didn't answer.
  virtual void SendBuyGoldenPassSuccess(const std::string& /*event*/, int32_t /*gifts*/,
                                        engine::Callback<void(bool)> sent) {
    sent(false);
  }
};
using Team = Service<TeamService>;
