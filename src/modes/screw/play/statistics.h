#pragma once
#include <memory>
#include <string>
#include "core/enums/screw.h"
#include "engine/object/object.h"

namespace brimwell_bi {
class BiEventBrimwell_ScrewLevelInfo;
}
class ScrewLevel;

// The statistics of one try: a record that is sent when the try begins and when it ends.
class ScrewStatistics : public engine::Object {
 public:
  explicit ScrewStatistics(const ScrewLevel& level);
  ~ScrewStatistics() override;
  void Begin(int32_t tries);
  void Count(BoosterType booster);
  uint32_t Revives(LevelFailReason reason) const;  // continues after a loss for this reason, in this try
  void CountRevive(LevelFailReason reason);
  void Finish(const char* result);  // sends the record, only once

 private:
  void OnFilled(int32_t box);
  void SetTimes();
  const ScrewLevel& level_;
  std::unique_ptr<brimwell_bi::BiEventBrimwell_ScrewLevelInfo> info_;
  std::string waiting_;  // how many screws lay in the area when each box was full
  bool revived_ = false, finished_ = false;
};
// Count how often the game and its screw levels were started today. Only the last seven days with a start are kept.
void CountScrewLogin();
void CountScrewEntry();
