#pragma once
#include "liveops/framework/event_popup.h"
#include "lobby/lobby_task_system.h"
#include "ui/view_system.h"

// Base class of the windows that invite the player to an event. Most of their templates use the part Common/EventIntro.
// The play button passes the lobby's turn on, so that nothing else opens in between. Any other way to close the window
// gives the turn back.
class EventIntro : public EventPopup {
 protected:
  // By default, the window just closes. Override this to open what follows, and pass the turn on to it:
  //   void OnPlay(LobbyTurn turn) override { NextLevel::Get().Open(std::move(turn)); }
  virtual void OnPlay(LobbyTurn /*turn*/) {}

  bool StaysForClaims() override { return false; }

 private:
  void OnPlayButton() {
    if (std::exchange(left_, true)) return;
    LobbyTurn turn = std::move(turn_);
    DoViewClose();
    OnPlay(std::move(turn));
    // If something has opened, the player prefers it to the next level.
    if (UIViewSystem::Instance()->IsTaken()) LobbyTaskSystem::Instance()->ForgetTap();
  }
  bool left_ = false;
  Bound<engine::Button> play_{this, "Root/PlayButton", &EventIntro::OnPlayButton};
};
