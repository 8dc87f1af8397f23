#pragma once
#include <cstdint>

// Records a gift from a teammate. Returns true if it is new; the caller must then grant it immediately, so that both
// end up in the same save. The server repeats its gifts, since an answer may have been lost. `time` is needed because a
// new server starts counting ids from the beginning.
bool RecordTeamGift(int64_t id, int64_t time);
