#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include <vector>
#include "core/services/service.h"
#include "engine/object/callback.h"

// The server's answer for one module: the player's group and the settings of that group.
struct SegmentationGroup {
  std::string id;
  int32_t group = 0;
  bool hasVersion = false;
  int32_t versionIOS = 0, versionAndroid = 0;
  std::string json;
};

// Asks the server for groups and settings. The callback is called once, on the main thread, with false if there was no
// answer.
class SegmentationService {
 public:
  using OnAnswer = engine::Callback<void(bool, const std::vector<SegmentationGroup>&)>;
  virtual ~SegmentationService() = default;
  // Asks for the settings of these modules, for whatever groups the server has assigned to the player.
  virtual void Request(const std::vector<std::string>& /*ids*/, OnAnswer onAnswer, bool /*onlyGroupConfig*/ = false) {
    onAnswer(false, {});
  }
  // Asks for the settings of these groups, each given by module and number. If the list is empty, it sends no request
  // and never calls the callback.
  virtual void Request(const std::vector<std::pair<std::string, int32_t>>& /*groups*/, OnAnswer onAnswer,
                       bool /*onlyGroupConfig*/ = false) {
    onAnswer(false, {});
  }
};
using Segmentation = Service<SegmentationService>;
