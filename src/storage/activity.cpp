#include "storage/activity.h"

#include "storage/new_root.h"

template RootRecord NewRoot<StorageActivity>();
