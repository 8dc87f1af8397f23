#include "items/taken.h"

#include <string>

#include "storage/storage_manager.h"
#include "storage/taken.h"

bool RecordTeamGift(int64_t id, int64_t time) {
  constexpr size_t kMost = 300;  // more gifts than the server repeats
  auto& taken = GetStorage<StorageTaken>().fromMates;
  const std::string key = std::to_string(id) + "/" + std::to_string(time);
  if (taken.Contains(key)) return false;
  if (taken.Count() >= kMost) taken.RemoveAt(0);
  taken.Add(key);
  return true;
}
