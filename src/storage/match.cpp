#include "storage/match.h"

#include "storage/new_root.h"

template RootRecord NewRoot<StorageTMatch>();
