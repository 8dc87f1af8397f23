#pragma once
#include "config/hub/segmentation_service.h"

class APIManager;
namespace wire {
class CGetSegmentationConfig;
}

// The player's groups and their settings on the game server, as the hub asks for them. The save keeps the groups.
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
