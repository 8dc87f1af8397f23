#pragma once
#include "engine/ui/graphic.h"
#include "liveops/framework/live_event.h"
#include "lobby/lobby_entry.h"

// Base class of a live event's button in the lobby. It counts down while the event runs or its rewards can be claimed,
// and is locked during the preview. The lobby invites the player to only a few events at a time, so the button may be
// there before the invitation. In some events, the first tap then opens the invitation.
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
  // Adds the event's time, unless the face has its own, and the level that unlocks the event.
  LobbyFace WithTime(LobbyFace face) {
    if (!face.leftMs) face.leftMs = Event().InReward() ? Event().RewardLeftMs() : Event().LeftMs();
    face.level = Event().PlayerLevel();
    face.opensAt = Event().UnlockLevel();
    return face;
  }

 private:
  Bound<engine::Image> picture_{this, "Icon", kOptional};
};
