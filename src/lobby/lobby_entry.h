#pragma once
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// The base of the lobby's buttons: it answers questions, and the button shows them on whatever its template has for it.
// They are asked again every second, and when events or the lobby change.
class LobbyEntry : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void Refresh();

 protected:
  virtual bool Shown() = 0;
  virtual void OnTap() = 0;
  virtual void OnAppear() {}                  // it was hidden until now
  virtual int64_t LeftMs() { return 0; }      // counts down; below 1: no countdown
  virtual int32_t PlayerLevel();              // of the game that opens it: the triple match
  virtual int32_t OpensAt() { return 0; }     // such a level: locked until then, a tap says so
  virtual bool HasClaim() { return false; }   // something waits to be claimed
  virtual float Part() { return -1; }         // of its ring or bar, from 0 to 1; below 0: none
  virtual int32_t Stock() { return 0; }       // things that wait to be used
  virtual int32_t Rank() { return 0; }        // among others; it takes the stock's place
  virtual int32_t TakeGained() { return 0; }  // since the player last saw it
  virtual std::string Text() { return {}; }   // a place, a count; empty: the countdown
  virtual std::string Tag() { return {}; }    // what a win counts: "x3"; empty: none
  virtual void OnLockedTap();                 // says when it opens
  virtual std::string Next() { return {}; }   // picture of the box that fills; empty: none
  // What its feature raises when it looks different; empty: nothing.
  virtual std::string_view ChangesOn() { return {}; }
  void RefreshOn(std::string_view event);

 private:
  void Tapped();
  void ShowPart(float part);
  void ShowGained(int32_t gained);
  bool shown_ = false;
  float part_ = -1;
  engine::Tween fills_;
  Bound<engine::Button> button_{this, "", &LobbyEntry::Tapped};
  Bound<engine::Label> text_{this, "Time", kMayMiss};
  Bound<engine::Node> plate_{this, "Plate", kMayMiss};
  Bound<engine::Node> badge_{this, "Badge", kMayMiss};
  Bound<engine::Node> lock_{this, "Lock", kMayMiss};
  Bound<engine::Node> stock_{this, "Stock", kMayMiss};
  Bound<engine::Node> claim_{this, "ClaimButton", kMayMiss};
  Bound<engine::Node> ring_{this, "Ring", kMayMiss};
  Bound<engine::Image> fill_{this, "Fill", kMayMiss};
  Bound<engine::Node> spark_{this, "Spark", kMayMiss};  // at the end of what fills, while it moves
  Bound<engine::Label> tag_{this, "Tag/Text", kMayMiss};
  Bound<engine::Image> next_{this, "Next", kMayMiss};
  Bound<engine::Label> gained_{this, "Gained", kMayMiss};
};
