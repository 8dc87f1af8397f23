#include "storage/common.h"

#include "storage/new_root.h"

template RootRecord NewRoot<StorageCommon>();
