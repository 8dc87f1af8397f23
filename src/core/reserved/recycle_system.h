#pragma once
#include "core/sub_system.h"

// Placeholder for a service that would manage IRecyclable objects. Nothing uses it yet.
class RecycleSystem : public GlobalSystem<RecycleSystem> {};
