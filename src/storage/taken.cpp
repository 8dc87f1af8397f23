#include "storage/taken.h"

#include "storage/new_root.h"

template RootRecord NewRoot<StorageTaken>();
