#pragma once
#include <cstdint>
#include <functional>
#include "engine/object/guard.h"
#include "engine/object/object.h"

namespace engine {

// The clocks of the running frame, in seconds.
struct Clock {
  double now = 0;       // game time: follows the scale
  double realNow = 0;   // follows nothing but real time
  float delta = 0;      // of this frame, scaled
  float realDelta = 0;  // of this frame, unscaled; bounded after a pause
  float scale = 1;      // 0 stops game time and physics
  float fixedDelta = 0.02f;
  float sinceFixed = 0;  // game time that the last fixed step lies behind
  uint64_t frame = 0;
};
const Clock& Time();
void SetTimeScale(float scale);

// The parts of a frame, in their order.
enum class Stage : uint8_t {
  Input,    // app events and touches
  Start,    // start hooks of new components
  Physics,  // once for each fixed step, at most four times; not at all while the time scale is 0
  Inbox,    // work that other threads handed over
  Root,     // the root object: subsystems, state, game
  Events,   // the event bus drains
  Frame,    // frame hooks of components
  Waits,    // tasks whose wait is over
  Clips,    // animators: a tween of the same thing has the last word
  Motion,   // tweens, skeletons, particles
  AfterFrame,
  Layout,
  Draw,
  EndOfFrame,  // tasks that waited for it, then destruction
  Count
};

// Calls the function in that part of every frame, after those added before it. For parts of the engine and for the
// root object: game code waits with tasks or hangs hooks on components. Always true, for statics that do it once.
bool AtStage(Stage stage, const char* name, void (*hook)());

// Runs one frame in which so much real time has passed.
void Step(double seconds);

// Hands work to the main thread, from any thread. Runs in order in the next frame's Inbox; none is ever dropped.
void Post(std::function<void()> work);

// A window of another program lies over the game, as an advertisement or a store does on a phone: while anybody holds
// this, both clocks stand, and only touches, layout and drawing go on.
Holds& Covered();

// Ends all tasks and frees what is left.
void Shutdown();

}  // namespace engine
