#include "storage/decoration.h"

#include "storage/new_root.h"

template RootRecord NewRoot<StorageDecoration>();
