#pragma once
#include <cstdint>
#include <string>
#include "core/services/service.h"
#include "engine/object/callback.h"

// The player's team, and the name under which others know him.
class TeamService {
 public:
  virtual ~TeamService() = default;
  bool HasTeam() const { return TeamId() > 0; }
  virtual int64_t TeamId() const { return 0; }
  virtual bool IsUnlocked() const { return false; }  // he has come far enough for teams
  virtual std::string PlayerName() const { return {}; }
  virtual std::string PlayerLook() const { return {}; }  // as others read it: DeserializePlayerExtraInfo
  virtual void OnLobbyReady() {}
  virtual void UpdatePlayerInfo() {}  // his name or look has changed: the team is told
  // His team gets so many gifts of a season pass. False: there is no team, or the server didn't answer.
  virtual void SendBuyGoldenPassSuccess(const std::string& /*event*/, int32_t /*gifts*/,
                                        engine::Callback<void(bool)> sent) {
    sent(false);
  }
};
using Team = Service<TeamService>;
