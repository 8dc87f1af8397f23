#pragma once
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// What a button of the lobby shows now. Its template has to have a place for it.
struct LobbyFace {
  std::string text;    // a place, a count, a price; empty: the countdown
  int64_t leftMs = 0;  // counts down; below 1: no countdown
  bool claim = false;  // something waits to be claimed
  float part = -1;     // of its ring or bar, from 0 to 1; below 0: none
  int32_t stock = 0;   // things that wait to be used
  int32_t rank = 0;    // among others; it takes the stock's place
  std::string tag;     // what a win counts: "x3"
  std::string next;    // picture of the box that fills
  // Locked until the player has such a level: of the triple match, unless it names another one. A tap says so.
  int32_t opensAt = 0, level = -1;
};

// The base of the lobby's buttons. They are asked again every second, and when events or the lobby change.
class LobbyEntry : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void Refresh();
  bool HasClaim() const { return claims_; }  // as it shows now

 protected:
  virtual bool Shown() = 0;
  virtual LobbyFace Face() { return {}; }  // only while it is shown
  virtual void OnTap() = 0;
  virtual void OnLockedTap();                 // says when it opens
  virtual void OnAppear() {}                  // it was hidden until now
  virtual int32_t TakeGained() { return 0; }  // since the player last saw it
  // What its feature raises when it looks different; empty: nothing.
  virtual std::string_view ChangesOn() { return {}; }
  void RefreshOn(std::string_view event);
  void ShowNext();  // what fills now, large for a moment

 private:
  void Tapped();
  void Expect(bool shows, bool has_place, const char* place);
  void ShowPart(float part);
  void ShowGained(int32_t gained);
  int32_t opens_at_ = 0;  // while it is locked
  bool shown_ = false, claims_ = false, told_ = false;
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
