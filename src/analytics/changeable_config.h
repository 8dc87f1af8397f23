#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "core/manager.h"
#include "core/services/remote_values_service.h"
#include "engine/object/task.h"

// Values that can be changed for all players without a new version of the game, and the player's group among them.
class ChangeableConfig : public Manager<ChangeableConfig>, public RemoteValuesService {
 public:
  engine::Task<> FetchDataAsync(bool immediately);  // else what is younger than 12 hours counts
  std::string Value(std::string_view name, std::string builtIn) const override;

  std::string GetGroups() const;  // goes along with the login
  bool IsTargetPlayer() const;    // the server has put him in a group
  void SetGroupId(std::string_view id);
  // Dollars a day that advertisements bring from the best of the player's country.
  std::vector<float> GetTaichiAC25Config() const;

 private:
  void AskGroup(const std::string& group);
  std::string group_;
  Service<RemoteValuesService> service_{this};
};
