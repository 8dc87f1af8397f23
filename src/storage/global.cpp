#include "storage/global.h"

#include "storage/new_root.h"

template RootRecord NewRoot<StorageGlobal>();
