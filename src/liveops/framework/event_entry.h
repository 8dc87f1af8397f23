#pragma once
#include "engine/ui/graphic.h"
#include "liveops/framework/live_event.h"
#include "lobby/lobby_entry.h"

// The lobby's button of an event: it counts down while the event runs or its rewards wait, and is locked in its
// preview. The lobby invites to few events at a time, so the button is there before the invitation, and opens it then.
class EventEntry : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    if (picture_) picture_->SetSprite("UIIconAllAtlas/" + Icon());
    LobbyEntry::OnViewOpen(std::move(param));
  }

 protected:
  virtual LiveEvent& Event() = 0;
  virtual std::string Icon() const = 0;
  bool Shown() override { return Event().IsPreview() || Event().IsOpen() || Event().InReward(); }
  LobbyFace Face() override { return WithTime({}); }
  // The event's own time and level, where the face names no others.
  LobbyFace WithTime(LobbyFace face) {
    if (!face.leftMs) face.leftMs = Event().InReward() ? Event().RewardLeftMs() : Event().LeftMs();
    face.level = Event().PlayerLevel();
    face.opensAt = Event().OpensAt();
    return face;
  }

 private:
  Bound<engine::Image> picture_{this, "Icon", kMayMiss};
};
