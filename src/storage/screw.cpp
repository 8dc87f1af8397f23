#include "storage/screw.h"

#include <algorithm>

#include "storage/new_root.h"
#include "storage/storage_manager.h"

template RootRecord NewRoot<StorageScrewShop>();
template RootRecord NewRoot<StorageScrew>();

int32_t ScrewMainLevel() { return std::max(1, *GetStorage<StorageScrew>().mainLevel); }
MixGamePlayType ScrewLobbyPage() {
  return GetStorage<StorageScrew>().curLobbyUIType == int32_t(MixGamePlayType::ScrewGame) ? MixGamePlayType::ScrewGame
                                                                                          : MixGamePlayType::TMatch;
}
