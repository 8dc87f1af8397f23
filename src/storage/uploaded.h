#pragma once
#include <cstdint>
#include "engine/object/completion.h"

// Uploads the save immediately. Completes with true when the server has everything that the save contains now, or with
// false if it never will, because another save has replaced this one.
//   if (!co_await Uploaded()) co_return;
engine::Completion<bool> Uploaded();

// Through this, StorageManager reports what happens to the save for which callers of Uploaded wait.
//   Reach: the server has everything up to this version.
//   Shift: all versions have been raised by this number.
//   Restart: the whole save will be uploaded again, with this version.
//   GiveUp: the save will never be uploaded.
struct UploadsAwaited {
  static void Reach(uint64_t version);
  static void Shift(uint64_t by);
  static void Restart(uint64_t version);
  static void GiveUp();
};
