#pragma once
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "liveops/framework/live_event.h"

// When an event is over, the player can still use what is left, such as dice, until its rewards expire. The event's
// window opens once to say so, before any invitation:
//   return Board().HasSomethingLeft() && OpenWhenDue(LastChance(Board()), std::move(turn), &OpenBoard);
class LastChance {
 public:
  explicit LastChance(const LiveEvent& event)
      : event_(event), key_(engine::Format("Event.LastChance.{0}", int32_t(event.Run().kind))) {}
  bool PopsUp() const { return event_.InReward() && engine::Preferences::Get().GetText(key_) != event_.Run().id; }
  void OnPopped() const { engine::Preferences::Get().SetText(key_, event_.Run().id); }

 private:
  const LiveEvent& event_;
  std::string key_;
};
