#pragma once
#include <vector>
#include "engine/object/event.h"
#include "engine/scene/node.h"

namespace engine {

enum class TouchPhase : uint8_t { Began, Moved, Ended, Cancelled };
// What the device reports. A mouse counts as a finger. Points are pixels from the lower left corner.
struct TouchInput {
  int finger = 0;
  TouchPhase phase = TouchPhase::Began;
  Vec2 at;
};
enum class Key : uint8_t { Backspace, Enter, Escape, Left, Right };

// A finger on the screen, as handlers see it.
struct Touch {
  int finger = 0;
  TouchPhase phase = TouchPhase::Began;
  Vec2 at, from, moved;  // in pixels: now, at the press, and the movement since the last event
  double since = 0;      // when the press was, in real time
  Ref<Node> pressed;     // the node that handles the press or the click
  Ref<Node> over;        // the topmost node under the finger now
  bool dragging = false;
  float DistanceFromPress() const;  // in ScreenUnits
};

// Interface of components that take touches. A press, a click or a drag goes to the topmost node that is hit, or to the
// nearest one above it that wants it. A node can be hit if one of its components wants any touches or its graphic is
// touchable. The graphic decides where it is hit; without one, the whole rectangle counts.
class TouchHandler {
 public:
  enum : uint32_t { kPress = 1, kClick = 2, kDrag = 4, kScroll = 8, kHover = 16, kSelect = 32 };
  virtual ~TouchHandler() = default;
  virtual uint32_t Wants() const = 0;
  virtual void OnPress(const Touch&) {}
  virtual void OnRelease(const Touch&) {}  // also when the finger has moved too far for a click
  virtual void OnClick(const Touch&) {}
  // For components that want drags: a finger has come down that may begin one. If this returns true, the touch neither
  // presses nor clicks anything else.
  virtual bool OnTouched(const Touch&) { return false; }
  virtual void OnDragBegin(const Touch&) {}
  virtual void OnDrag(const Touch&) {}
  virtual void OnDragEnd(const Touch&) {}
  virtual void OnEnter(const Touch&) {}
  virtual void OnLeave(const Touch&) {}
  virtual void OnScroll(Vec2) {}  // steps of a mouse wheel
  virtual void OnSelected(bool) {}
};

// Passes touches on as events, for code that isn't a component itself.
class TouchArea : public Component, public TouchHandler {
 public:
  Event<const Touch&> Pressed, Released, Clicked, DragBegun, Dragged, DragEnded, Entered, Left;
  uint32_t Wants() const override;
  void OnPress(const Touch& t) override { Pressed(t); }
  void OnRelease(const Touch& t) override { Released(t); }
  void OnClick(const Touch& t) override { Clicked(t); }
  void OnDragBegin(const Touch& t) override { DragBegun(t); }
  void OnDrag(const Touch& t) override { Dragged(t); }
  void OnDragEnd(const Touch& t) override { DragEnded(t); }
  void OnEnter(const Touch& t) override { Entered(t); }
  void OnLeave(const Touch& t) override { Left(t); }
};

class Touches {
 public:
  // Called by the device or by a test. Either way, the input is handled in the next Input stage.
  static void Feed(const TouchInput& input);
  static void FeedWheel(Vec2 at, Vec2 steps);
  static void FeedText(std::string text);
  static void FeedComposed(std::string text);  // what an input method is composing; empty: it has finished
  static void FeedKey(Key key);

  // For code that looks once a frame: all fingers that were on the screen since the last frame, with their movement
  // since then. A finger that has left is listed for one more frame, so that even a short tap is seen to begin and end.
  static const std::vector<Touch>& Down();
  static bool HitsUI(Vec2 at);                   // whether a node of the UI takes touches there
  static Ref<Node> Topmost(Vec2 at);             // the node that takes touches there: of the UI, else of the scene
  static std::vector<Ref<Node>> AllAt(Vec2 at);  // the topmost first
  static void SetSeveralFingers(bool several);   // false: only the first one counts
  // If a tap closes what it hit, further taps at its place are ignored for a moment. Call this to extend that moment to
  // `seconds`, because impatient players tap more than twice.
  static void IgnoreRepeats(double seconds);

  static Ref<Node> Selected();
  static void Select(Ref<Node> node);

  // Finds a node of the scene at a point. Casters are asked in the order in which they were added, after the UI.
  using SceneCaster = Node* (*)(Vec2 at);
  static void AddSceneCaster(SceneCaster caster);
  static void RemoveSceneCaster(SceneCaster caster);

  static Event<> BeganAnywhere;  // a finger has come down anywhere
};

// While an instance exists, touches and keys reach nothing but a window that covers the game like another program, see
// CoveredByOtherApp().
class TouchLock {
 public:
  TouchLock() { ++count_; }
  TouchLock(const TouchLock&) : TouchLock() {}
  TouchLock& operator=(const TouchLock&) { return *this; }
  ~TouchLock() { --count_; }
  static bool Locked() { return count_ > 0; }

 private:
  static inline int count_ = 0;
};

}  // namespace engine
