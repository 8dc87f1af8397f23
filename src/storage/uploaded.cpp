#include "storage/uploaded.h"

#include <utility>
#include <vector>

#include "storage/record.h"
#include "storage/storage_manager.h"

using engine::Completion;

namespace {
struct Awaited {
  uint64_t version;
  Completion<bool> there;
};
std::vector<Awaited> awaited;
}  // namespace

Completion<bool> Uploaded() {
  auto& store = StorageManager::Instance();
  Completion<bool> there;
  if (store.LocalVersion() <= store.RemoteVersionACK()) return there.Set(true), there;
  storageChanges.syncForceRemote = true;
  awaited.push_back({store.LocalVersion(), there});
  return there;
}
void UploadsAwaited::Reach(uint64_t version) {
  std::vector<Awaited> there;
  std::erase_if(awaited, [&](auto& it) { return it.version <= version && (there.push_back(it), true); });
  for (auto& it : there) it.there.Set(true);
}
void UploadsAwaited::Shift(uint64_t by) {
  for (auto& it : awaited) it.version += by;
}
void UploadsAwaited::Restart(uint64_t version) {
  for (auto& it : awaited) it.version = version;
}
void UploadsAwaited::GiveUp() {
  for (auto& it : std::exchange(awaited, {})) it.there.Set(false);
}
