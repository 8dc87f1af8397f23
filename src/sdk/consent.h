#pragma once
#include "engine/object/task.h"

// Whether the law of the player's country wants his consent, and the form for it.
class Consent : public engine::Object {
 public:
  enum class Status : uint8_t { Unknown, NotRequired, Required, Obtained };
  virtual engine::Task<Status> Ask() = 0;  // Unknown: it can't be told now
  virtual engine::Task<Status> ShowForm() = 0;
};

// The store's own question what the player thinks of the game. It may decide not to ask.
class Review : public engine::Object {
 public:
  virtual engine::Task<bool> Prepare() = 0;  // for one question
  virtual engine::Task<> Open() = 0;
};
