#include "storage/mini_games.h"

#include "storage/new_root.h"

template RootRecord NewRoot<StorageMakeover>();
template RootRecord NewRoot<StorageASMR>();
template RootRecord NewRoot<StorageOneLine>();
template RootRecord NewRoot<StorageFindFriend>();
template RootRecord NewRoot<StorageLittleGame>();
template RootRecord NewRoot<StoragePipe>();
template RootRecord NewRoot<StorageLineDianDian>();
template RootRecord NewRoot<StorageMakeUp>();
template RootRecord NewRoot<StorageMiniCooking>();
template RootRecord NewRoot<StoragePlot>();
