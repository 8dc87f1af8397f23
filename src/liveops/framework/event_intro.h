#pragma once
#include "liveops/framework/event_popup.h"

// The window that invites to an event, over the part Common/EventIntro. Its button leads on with the lobby's turn, so
// that nothing else opens meanwhile; any other way out gives the turn back.
class EventIntro : public EventPopup {
 protected:
  // Opens what follows; without one the window just closes. What it opens keeps the turn:
  //   void OnPlay(LobbyTurn turn) override { NextLevel::Get().Open(std::move(turn)); }
  virtual void OnPlay(LobbyTurn /*turn*/) {}

  bool Claims() override { return false; }

 private:
  void OnPlayButton() {
    if (std::exchange(left_, true)) return;
    LobbyTurn turn = std::move(turn_);
    DoViewClose();
    OnPlay(std::move(turn));
  }
  bool left_ = false;
  Bound<engine::Button> play_{this, "Root/PlayButton", &EventIntro::OnPlayButton};
};
