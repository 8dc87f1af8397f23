#pragma once
#include <cstdint>

// Asset bundles.

enum class LoadState : int32_t { State_None, State_Loading, State_Error, State_Complete };
