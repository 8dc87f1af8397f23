/*
 * Passes RecycleSystem to GAME_SYSTEM; the class adds no behaviour of its own.
 */
#include "core/reserved/recycle_system.h"

#include "core/composition.h"

GAME_SYSTEM(RecycleSystem);
