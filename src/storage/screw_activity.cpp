#include "storage/screw_activity.h"

#include "storage/new_root.h"

template RootRecord NewRoot<StorageScrewActivity>();
