#pragma once
#include <map>
#include "core/manager.h"

// Shows the game's reminders beside it, as a phone would while the game is away: "notices=5" shows each after 5
// seconds, whenever it was planned for.
class TestNotices : public Manager<TestNotices> {
 public:
  void OnFrame(float) override;

 private:
  std::map<int32_t, int64_t> due_;  // by id, device time in ms
};
