#pragma once
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// What a button of the lobby shows now. Its template needs a node for everything that is set here.
struct LobbyFace {
  std::string text;    // such as a count or a price; empty: shows the countdown
  int64_t leftMs = 0;  // ms left, shown as a countdown; below 1: no countdown
  bool claim = false;  // something waits to be claimed
  float part = -1;     // how far its ring or bar is filled, 0 to 1; below 0: not shown
  int32_t stock = 0;   // number beside its icon, such as that of unused items; 0: none
  int32_t rank = 0;    // place in a ranking, shown instead of stock; 0: none
  std::string tag;     // short label, such as "x3" if the next win counts three times
  std::string next;    // small extra picture, such as the box that is being filled
  // The button is locked while `level` is below `opensAt`; a tap then says when it opens. If `level` is -1, the main
  // level of the triple match counts.
  int32_t opensAt = 0, level = -1;
};

// Base class of the lobby's buttons. They refresh every second, and whenever live events or the lobby change.
class LobbyEntry : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void Refresh();
  bool HasClaim() const { return claims_; }  // as of the last Refresh()
  // Returns true while a button shows what it has gained. The lobby's next window waits, because it would cover that.
  static bool ShowsGain();
  // Called when this button has taken the place of another one. Taps of the next moment are still meant for that one.
  void Replaces(engine::Ref<LobbyEntry> before);

 protected:
  virtual bool Shown() = 0;
  virtual LobbyFace Face() { return {}; }  // called only while the button is shown
  virtual void OnTap() = 0;
  virtual void OnLockedTap();  // tells the player when it opens
  virtual void OnAppear() {}
  virtual int32_t TakeGained() { return 0; }  // gain since the last call, for the animation
  // Name of the event that the feature raises when the button must refresh; empty: none.
  virtual std::string_view RefreshEvent() { return {}; }
  void RefreshOn(std::string_view event);
  void ShowNext();  // enlarges the picture LobbyFace::next for a moment

 private:
  void Tapped();
  void Respond();
  void Expect(bool shows, bool hasPlace, const char* place);
  void ShowPart(float part);
  void ShowGained(int32_t gained);
  int32_t opensAt_ = 0;  // the level that unlocks it; 0: not locked
  bool shown_ = false, claims_ = false, told_ = false;
  float part_ = -1;
  engine::Ref<LobbyEntry> before_;  // the button that was in this place until replacedAt_
  double replacedAt_ = 0;           // in real time
  engine::Tween fills_;
  Bound<engine::Button> button_{this, "", &LobbyEntry::Tapped};
  Bound<engine::Label> text_{this, "Time", kOptional};
  Bound<engine::Node> plate_{this, "Plate", kOptional};
  Bound<engine::Node> badge_{this, "Badge", kOptional};
  Bound<engine::Node> lock_{this, "Lock", kOptional};
  Bound<engine::Node> stock_{this, "Stock", kOptional};
  Bound<engine::Node> claim_{this, "ClaimButton", kOptional};
  Bound<engine::Node> ring_{this, "Ring", kOptional};
  Bound<engine::Image> fill_{this, "Fill", kOptional};
  Bound<engine::Node> spark_{this, "Spark", kOptional};  // at the end of the ring while it fills
  Bound<engine::Label> tag_{this, "Tag/Text", kOptional};
  Bound<engine::Image> next_{this, "Next", kOptional};
  Bound<engine::Label> gained_{this, "Gained", kOptional};
};
