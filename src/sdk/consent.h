#pragma once
#include "engine/object/task.h"

// Finds out whether the law of the player's country requires their consent, and shows the form for it.
class Consent : public engine::Object {
 public:
  enum class Status : uint8_t { Unknown, NotRequired, Required, Obtained };
  virtual engine::Task<Status> Ask() = 0;  // Unknown: can't be determined now
  virtual engine::Task<Status> ShowForm() = 0;
};

// The store's own dialog for rating the game. The store may decide not to show it.
class Review : public engine::Object {
 public:
  virtual engine::Task<bool> Prepare() = 0;  // needed before each Open
  virtual engine::Task<> Open() = 0;
};
