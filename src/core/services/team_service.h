#pragma once
#include <cstdint>
#include <string>
#include "core/services/service.h"
#include "engine/object/callback.h"

// The player's team, and how others see the player.
class TeamService {
 public:
  virtual ~TeamService() = default;
  bool HasTeam() const { return TeamId() > 0; }
  virtual int64_t TeamId() const { return 0; }
  virtual bool IsUnlocked() const { return false; }  // the player's level is high enough for teams
  virtual std::string PlayerName() const { return {}; }
  virtual std::string PlayerLook() const { return {}; }  // in the format of DeserializePlayerExtraInfo
  virtual void OnLobbyReady() {}
  virtual void UpdatePlayerInfo() {}  // call this when name, look or level have changed
  // Gives the team this number of gifts from a season pass. `sent` gets false if there is no team or the server didn't
  // answer.
  virtual void SendBuyGoldenPassSuccess(const std::string& /*event*/, int32_t /*gifts*/,
                                        engine::Callback<void(bool)> sent) {
    sent(false);
  }
};
using Team = Service<TeamService>;
