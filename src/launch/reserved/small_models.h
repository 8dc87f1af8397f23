#pragma once
#include <cstdint>
#include <map>
#include <string>
#include "core/manager.h"
#include "core/sub_system.h"

// Small services that no feature uses yet.

namespace DataUtils {
constexpr bool IsIdValid(int32_t id) { return id > 0; }
constexpr int32_t GetInvalId() { return -1; }
}  // namespace DataUtils

// Measures how long downloads take, in whole seconds.
class DownloadRecorder : public GlobalSystem<DownloadRecorder> {
 public:
  void Start(const std::string& key);
  int32_t GetDownloadTime(const std::string& key) const;  // 0: it never started
  int32_t End(const std::string& key);                    // the same, and forgets it

 private:
  std::map<std::string, int32_t> startDownloadTime_;
};

// Counts items that are in use for the moment. They are not saved.
class TempUseItemData : public Singleton<TempUseItemData> {
 public:
  int32_t AddCount(int32_t itemId, int32_t useCount) { return tempUse_[itemId] += useCount; }
  int32_t RemoveCount(int32_t itemId, int32_t useCount);  // what is left, never less than 0
  void ClearCount(int32_t itemId) { tempUse_.erase(itemId); }
  int32_t GetCount(int32_t itemId) const;
  void Reset() { tempUse_.clear(); }

 private:
  std::map<int32_t, int32_t> tempUse_;
};
