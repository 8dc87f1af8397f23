#include "storage/screw.h"

#include "storage/new_root.h"

template RootRecord NewRoot<StorageScrewShop>();
template RootRecord NewRoot<StorageScrew>();
