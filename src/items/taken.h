#pragma once
#include <cstdint>

// The server tells again what mates have given, since its answer may have been lost. True: the player hasn't had this
// one yet, and gets it now, in the same step. A new server begins to count anew, hence the time.
bool TakeFromMate(int64_t id, int64_t time);
