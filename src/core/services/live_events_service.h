#pragma once
#include "core/played_level.h"
#include "core/services/service.h"
#include "engine/object/completion.h"

// Which events run, as far as others have to know it. What is paid or given while nobody knows that yet would go to no
// event at all, so it waits: co_await LiveEvents::Get().Listed();
class LiveEventsService {
 public:
  virtual ~LiveEventsService() = default;
  // The server's first list of this run has come. An error is none. Without events nobody waits.
  virtual engine::Completion<bool> Listed() const {
    engine::Completion<bool> none;
    none.Set(false);
    return none;
  }
  // What LevelMoments tells them of a level on the main road.
  virtual void LevelBegins(const PlayedLevel&) {}
  virtual void LevelWon(const PlayedLevel&) {}
  virtual void LevelLeft(const PlayedLevel&) {}
};
using LiveEvents = Service<LiveEventsService>;
