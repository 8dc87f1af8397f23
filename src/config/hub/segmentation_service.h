#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include <vector>
#include "core/services/service.h"
#include "engine/object/callback.h"

// What the server says of one module: the player's group and the settings of that group.
struct SegmentationGroup {
  std::string id;
  int32_t group = 0;
  bool hasVersion = false;
  int32_t versionIOS = 0, versionAndroid = 0;
  std::string json;
};

// Asks the server for groups and settings. The answer comes once, on the main thread; false: there was none.
class SegmentationService {
 public:
  using OnAnswer = engine::Callback<void(bool, const std::vector<SegmentationGroup>&)>;
  virtual ~SegmentationService() = default;
  // Of these modules, whatever groups the server has the player in.
  virtual void Request(const std::vector<std::string>& /*ids*/, OnAnswer onAnswer, bool /*onlyGroupConfig*/ = false) {
    onAnswer(false, {});
  }
  // Of these groups. For none at all there is no request and no answer.
  virtual void Request(const std::vector<std::pair<std::string, int32_t>>& /*groups*/, OnAnswer onAnswer,
                       bool /*onlyGroupConfig*/ = false) {
    onAnswer(false, {});
  }
};
using Segmentation = Service<SegmentationService>;
