#pragma once
#include "liveops/framework/live_event.h"
#include "lobby/lobby_entry.h"

// The lobby's button of an event: it counts down while the event runs or its rewards wait, and is locked in its
// preview.
class EventEntry : public LobbyEntry {
 protected:
  virtual LiveEvent& Event() = 0;
  bool Shown() override { return Event().IsPreview() || Event().IsOpen() || Event().InReward(); }
  int64_t LeftMs() override { return Event().InReward() ? Event().RewardLeftMs() : Event().LeftMs(); }
  int32_t OpensAt() override { return Event().OpensAt(); }
};
