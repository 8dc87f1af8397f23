#pragma once
#include "core/sub_system.h"

// Holds the place of a service for IRecyclable; nothing needs one yet.
class RecycleSystem : public GlobalSystem<RecycleSystem> {};
