#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// The base of the lobby's buttons: it answers questions, and the button shows them. They are asked again every second,
// and when events or the lobby change.
class LobbyEntry : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void Refresh();

 protected:
  virtual bool Shown() = 0;
  virtual void OnTap() = 0;
  virtual int64_t LeftMs() { return 0; }      // counts down; below 1: no countdown
  virtual int32_t OpensAt() { return 0; }     // a main level: locked until then, a tap says so
  virtual bool HasClaim() { return false; }   // something waits to be claimed
  virtual float Part() { return -1; }         // of its ring, from 0 to 1; below 0: none
  virtual int32_t TakeGained() { return 0; }  // since it was last shown
  virtual std::string Text() { return {}; }   // a place, a count; empty: the countdown
  void RefreshOn(std::string_view event);

 private:
  void Tapped();
  Bound<engine::Button> button_{this, "", &LobbyEntry::Tapped, kMayMiss};
  Bound<engine::Label> text_{this, "Text", kMayMiss};
  Bound<engine::Node> badge_{this, "Badge", kMayMiss};
};
