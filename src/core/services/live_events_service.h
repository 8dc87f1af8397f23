#pragma once
#include "core/played_level.h"
#include "core/services/service.h"
#include "engine/object/completion.h"

// What other folders need to know about live events. Before the list of events is known, a payment or reward couldn't
// be credited to any event, so wait first: co_await LiveEvents::Get().Listed();
class LiveEventsService {
 public:
  virtual ~LiveEventsService() = default;
  // Completes when the server's first list since the game was started has arrived; an error doesn't count. Without
  // live events, it completes immediately.
  virtual engine::Completion<bool> Listed() const {
    engine::Completion<bool> none;
    none.Set(false);
    return none;
  }
  // Called by LevelMoments for levels on the main road.
  virtual void LevelBegins(const PlayedLevel&) {}
  virtual void LevelWon(const PlayedLevel&) {}
  virtual void LevelLeft(const PlayedLevel&) {}
};
using LiveEvents = Service<LiveEventsService>;
