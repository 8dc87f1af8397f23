#pragma once
#include "config/hub/segmentation_service.h"

class APIManager;
namespace wire {
class CGetSegmentationConfig;
}

// Asks the game server for the player's groups and their settings, for the config hub. The groups are kept in the save.
class UserGroupConfigManager : public SegmentationService {
 public:
  explicit UserGroupConfigManager(APIManager& api) : api_(api) {}
  void Request(const std::vector<std::string>& ids, OnAnswer onAnswer, bool onlyGroupConfig = false) override;
  void Request(const std::vector<std::pair<std::string, int32_t>>& groups, OnAnswer onAnswer,
               bool onlyGroupConfig = false) override;

 private:
  void Send(wire::CGetSegmentationConfig& request, OnAnswer onAnswer, bool onlyGroupConfig);
  APIManager& api_;
  Segmentation service_{this};
};
