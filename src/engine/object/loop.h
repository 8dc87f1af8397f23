#pragma once
#include <cstdint>
#include <functional>
#include "engine/object/guard.h"
#include "engine/object/object.h"

namespace engine {

// The clocks of the running frame, in seconds.
struct Clock {
  double now = 0;       // game time: follows the time scale
  double realNow = 0;   // real time without pauses, whatever the time scale
  float delta = 0;      // of this frame, scaled
  float realDelta = 0;  // of this frame, unscaled; limited after a pause
  float scale = 1;      // 0 stops game time and physics
  float fixedDelta = 0.02f;
  float sinceFixed = 0;  // game time since the last fixed step
  uint64_t frame = 0;
};
const Clock& Time();
void SetTimeScale(float scale);

// The stages of a frame, in the order in which they run.
enum class Stage : uint8_t {
  Input,    // touches and keys
  Start,    // OnStarted of new components
  Physics,  // once for each fixed step, at most four times; not at all while the time scale is 0
  Inbox,    // work handed over with Post(), from any thread
  Root,     // the game, with its subsystems and its current state
  Events,   // the event bus delivers its events
  Frame,    // OnFrame of components
  Waits,    // tasks whose wait is over
  Clips,    // animators; before Motion, so that a tween of the same value wins
  Motion,   // tweens
  AfterFrame,
  Layout,
  Draw,
  EndOfFrame,  // tasks that wait for the end of the frame, then destruction
  Count
};

// Calls the function in this stage of every frame, after those added before it. For the engine and for systems that
// aren't components: other game code uses tasks or the hooks of components. Always returns true, for static
// initialisers.
bool AtStage(Stage stage, const char* name, void (*hook)());

// Runs one frame, this many seconds of real time after the previous one.
void Step(double seconds);

// Runs work on the main thread, in the next Inbox stage and in the order of the calls. Thread-safe.
void Post(std::function<void()> work);

// Held while a window of another program covers the game, such as an advertisement or a store on a phone. Until it is
// released, both clocks stand still, and only touches, layout, drawing and destruction go on.
Holds& CoveredByOtherApp();

// Ends the tasks that still wait for a time, a frame or a condition, and frees all retired objects.
void Shutdown();

}  // namespace engine
