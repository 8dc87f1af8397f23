#pragma once
#include <map>
#include "core/manager.h"

// With "notices=5", shows the game's reminders beside it, as a phone would while the game is closed. Each appears after
// 5 seconds, whatever time it was scheduled for.
class TestNotices : public Manager<TestNotices> {
 public:
  void OnFrame(float) override;

 private:
  std::map<int32_t, int64_t> due_;  // by id, device time in ms
};
