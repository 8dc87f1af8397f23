#include "launch/reserved/small_models.h"

#include <algorithm>

#include "core/composition.h"
#include "engine/data/numbers.h"
#include "engine/object/loop.h"

GAME_SYSTEM(DownloadRecorder);

static int32_t Now() { return engine::ToInteger<int32_t>(engine::Time().realNow); }

void DownloadRecorder::Start(const std::string& key) { startDownloadTime_[key] = Now(); }
int32_t DownloadRecorder::GetDownloadTime(const std::string& key) const {
  auto known = startDownloadTime_.find(key);
  return known == startDownloadTime_.end() ? 0 : Now() - known->second;
}
int32_t DownloadRecorder::End(const std::string& key) {
  int32_t time = GetDownloadTime(key);
  startDownloadTime_.erase(key);
  return time;
}

int32_t TempUseItemData::RemoveCount(int32_t itemId, int32_t useCount) {
  auto known = tempUse_.find(itemId);
  return known == tempUse_.end() ? 0 : known->second = std::max(known->second - useCount, 0);
}
int32_t TempUseItemData::GetCount(int32_t itemId) const {
  auto known = tempUse_.find(itemId);
  return known == tempUse_.end() ? 0 : known->second;
}
