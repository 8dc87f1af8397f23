#pragma once
#include "config/rows/t_match.h"
#include "engine/data/random.h"

// Changes to what lies in a level besides its targets. All count in threes; none ever waits for a count that can't be
// reached: it does as much as the layout and the pool allow.

// New kinds from the pool, at most so many, sharing the count.
void AddFillers(TMatch::Layout& layout, int32_t count, int32_t kinds, engine::Random& chance);
// The smallest groups go first, the last of them before the earlier ones.
void RemoveFillers(TMatch::Layout& layout, int32_t count);
// The same number in fewer kinds: the smallest groups are shared out among the others. Four stay.
void MergeFillers(TMatch::Layout& layout, int32_t groups);
