#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "core/manager.h"
#include "core/services/remote_values_service.h"
#include "engine/object/task.h"

// Values that can be changed for all players without an update of the game. One of them is the player's group.
class ChangeableConfig : public Manager<ChangeableConfig>, public RemoteValuesService {
 public:
  // Returns true if the values have been fetched. Unless `immediately`, players' builds keep values that are less than
  // 12 hours old.
  engine::Task<bool> FetchDataAsync(bool immediately);
  std::string Value(std::string_view name, std::string builtIn) const override;

  std::string GetGroups() const;  // sent with the login and the statistics
  bool IsTargetPlayer() const;    // true: the server has assigned the player to a group
  void SetGroupId(std::string_view id);
  // Thresholds for what a player's ads earn in a day, in dollars: those that the best 10%, 20% and so on up to 50% of
  // the country's players reach.
  std::vector<float> GetTaichiAC25Config() const;

 private:
  void AskGroup(const std::string& group);
  std::string group_;
  Service<RemoteValuesService> service_{this};
};
