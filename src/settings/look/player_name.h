#pragma once
#include <string>
#include "core/manager.h"
#include "core/services/team_service.h"
#include "engine/object/task.h"

// The name under which others know the player, and what else they see of him. Who never chose one is called by his
// number.
class PlayerNameModel : public Manager<PlayerNameModel>, public TeamService {
 public:
  std::string PlayerName() const override;
  void UpdatePlayerInfo() override;
  void Rename(std::string name) { Ask(std::move(name)).Forget(); }

 private:
  engine::Task<> Ask(std::string name);
  Service<TeamService> service_{this};
};
