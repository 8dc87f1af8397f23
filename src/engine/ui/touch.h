#pragma once
#include <vector>
#include "engine/object/event.h"
#include "engine/scene/node.h"

namespace engine {

enum class TouchPhase : uint8_t { Began, Moved, Ended, Cancelled };
// What the device reports. A mouse is a finger, too. Points are pixels from the lower left corner.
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
  Vec2 at, from, moved;  // in pixels: now, at the press, since the last event
  double since = 0;      // the real time of the press
  Ref<Node> pressed;     // who took the press
  Ref<Node> over;        // the topmost under the finger now
  bool dragging = false;
  float Away() const;  // from the press, in ScreenUnits
};

// What takes touches. A press, a click or a drag goes to the topmost node that was hit, or to the nearest above it that
// wants it. A node is hit where its picture is, or else its rectangle, when a component on it wants any touch or the
// picture is touchable.
class TouchHandler {
 public:
  enum : uint32_t { kPress = 1, kClick = 2, kDrag = 4, kScroll = 8, kHover = 16, kSelect = 32 };
  virtual ~TouchHandler() = default;
  virtual uint32_t Wants() const = 0;
  virtual void OnPress(const Touch&) {}
  virtual void OnRelease(const Touch&) {}  // also when the finger left or a drag took over
  virtual void OnClick(const Touch&) {}
  // Of what wants drags: a finger came down that may begin one. True: it means nothing else here, neither press nor
  // click.
  virtual bool OnTouched(const Touch&) { return false; }
  virtual void OnDragBegin(const Touch&) {}
  virtual void OnDrag(const Touch&) {}
  virtual void OnDragEnd(const Touch&) {}
  virtual void OnEnter(const Touch&) {}
  virtual void OnLeave(const Touch&) {}
  virtual void OnScroll(Vec2) {}  // of a wheel, in steps
  virtual void OnSelected(bool) {}
};

// Hands touches on as events: for code that watches a place without being a component.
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
  // Reported by the device or by a test; both take the same road, in the next frame's input part.
  static void Feed(const TouchInput& input);
  static void FeedWheel(Vec2 at, Vec2 steps);
  static void FeedText(std::string text);
  static void FeedComposed(std::string text);  // what an input method puts together; empty: nothing any more
  static void FeedKey(Key key);

  // For code that looks once a frame: every finger that was on the screen since the last frame, how far it went since
  // then, and for one frame more each that has left. Even the shortest tap is seen as it begins and as it ends.
  static const std::vector<Touch>& Down();
  static bool OverScreen(Vec2 at);               // something of the UI stops touches there
  static Ref<Node> Topmost(Vec2 at);             // that stops touches; of the UI, then of the scene
  static std::vector<Ref<Node>> AllAt(Vec2 at);  // the topmost first
  static void SetSeveralFingers(bool several);   // off: only the first counts

  static Ref<Node> Selected();
  static void Select(Ref<Node> node);

  // Things of the scene under a point, asked in this order when no screen stops the touch.
  using SceneCaster = Node* (*)(Vec2 at);
  static void AddSceneCaster(SceneCaster caster);
  static void RemoveSceneCaster(SceneCaster caster);

  static Event<> BeganAnywhere;  // a finger came down, wherever
};

// Nobody gets touches while one of these lives.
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
