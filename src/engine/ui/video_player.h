#pragma once
#include <string>
#include "engine/motion/animator.h"
#include "engine/object/event.h"
#include "engine/object/task.h"

namespace engine {

// Plays a film: a template whose Animator has a clip "Film". Each device draws its pictures anew, so a film takes
// hardly any room, is as sharp as the screen and fits its form. What it tells comes in a later frame than the call.
//   <Node add="VideoPlayer" film="CG/Opening"/>
class VideoPlayer : public Component {
 public:
  Setting<std::string> film;  // its address
  Event<> PrepareCompleted, Started, LoopPointReached;
  Event<std::string_view> ErrorReceived;

  void SetTarget(Ref<Node> screen) { screen_ = screen; }  // where its pictures show; else on its own node
  void Prepare();
  void Play();  // from the start, prepared or not
  void Stop();  // takes its pictures away
  bool IsPlaying() const { return bool(running_); }
  int64_t Frame() const { return int64_t(time_ * kFrames); }  // thirty a second

 private:
  static constexpr float kFrames = 30;
  Task<> Tell();
  Task<> Run();
  Ref<Node> screen_;
  Ref<Animator> picture_;  // none: there is no such film
  RunningTask running_;
  float time_ = 0;  // into the film
};

}  // namespace engine
