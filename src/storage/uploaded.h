#pragma once
#include <cstdint>
#include "engine/object/completion.h"

// Once the server's copy of the save holds all that is here now, which is sent at once. False: it never will, another
// save has taken this one's place.
//   if (!co_await Uploaded()) co_return;
engine::Completion<bool> Uploaded();

// For the store, which counts versions: how far the server holds them, that both count further from now on, that the
// whole save goes up anew, and that it never will.
struct UploadsAwaited {
  static void Reach(uint64_t version);
  static void Shift(uint64_t by);
  static void Restart(uint64_t version);
  static void GiveUp();
};
