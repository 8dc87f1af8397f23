#include "storage/unseen.h"

#include "storage/new_root.h"

template RootRecord NewRoot<StorageUnseen>();
