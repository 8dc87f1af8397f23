#pragma once
#include <memory>
#include <string>
#include "core/enums/screw.h"
#include "engine/object/object.h"

namespace brimwell_bi {
class BiEventBrimwell_ScrewLevelInfo;
}
class ScrewLevel;

// What the makers of the game learn of one try: a record that is sent as the try begins and as it ends.
class ScrewStatistics : public engine::Object {
 public:
  explicit ScrewStatistics(const ScrewLevel& level);
  ~ScrewStatistics() override;
  void Begin(int32_t tries);
  void Count(BoosterType booster);
  uint32_t Revives(LevelFailReason reason) const;  // for such a reason, in this try
  void CountRevive(LevelFailReason reason);
  void Finish(const char* result);  // once

 private:
  void OnFilled(int32_t box);
  void SetTimes();
  const ScrewLevel& level_;
  std::unique_ptr<brimwell_bi::BiEventBrimwell_ScrewLevelInfo> info_;
  std::string waiting_;  // screws that lay in the area when each box was full
  bool revived_ = false, finished_ = false;
};
// Of today, among those of the last seven days: how often the game was started, and its screw levels.
void CountScrewLogin();
void CountScrewEntry();
