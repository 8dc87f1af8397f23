#pragma once
#include "config/rows/t_match.h"
#include "engine/data/random.h"

// Changes to the toys of a level that aren't targets. All counts are multiples of three. The functions do as much as
// the layout and the pool allow.

// Adds `count` toys, divided among at most `kinds` new kinds from the pool.
void AddFillers(TMatch::Layout& layout, int32_t count, int32_t kinds, engine::Random& chance);
// Removes the smallest groups first and, among equal ones, the last first.
void RemoveFillers(TMatch::Layout& layout, int32_t count);
// Reduces the kinds but not the toys: divides the smallest `groups` among the others. Four kinds always stay.
void MergeFillers(TMatch::Layout& layout, int32_t groups);
