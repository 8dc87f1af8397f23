/*
 * Names the four states of a load, numbered 0 to 3.
 */
#pragma once
#include <cstdint>

enum class LoadState : int32_t { State_None, State_Loading, State_Error, State_Complete };
