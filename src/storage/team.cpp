#include "storage/team.h"

#include "storage/new_root.h"

template RootRecord NewRoot<StorageTeam>();
