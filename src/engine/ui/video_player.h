#pragma once
#include <string>
#include "engine/motion/animator.h"
#include "engine/object/event.h"
#include "engine/object/task.h"

namespace engine {

// Plays a film: a template whose Animator has a clip "Film". The device draws it instead of decoding a video, so it
// takes hardly any space, is always sharp and fits the screen. Events come in a later frame than the call.
//   <Node add="VideoPlayer" film="CG/Opening"/>
class VideoPlayer : public Component {
 public:
  Setting<std::string> film;  // the address of its template
  Event<> PrepareCompleted, Started, LoopPointReached;
  Event<std::string_view> ErrorReceived;

  void SetTarget(Ref<Node> screen) { screen_ = screen; }  // where the film is shown; by default, on its own node
  void Prepare();
  void Play();  // from the start; prepares the film if necessary
  void Pause(bool on);
  void Stop();                                                // also removes the film from the screen
  bool IsPlaying() const { return bool(running_); }           // also true while it is paused
  float Seconds() const { return time_; }                     // since the film began, without pauses
  int64_t Frame() const { return int64_t(time_ * kFrames); }  // 30 per second

 private:
  static constexpr float kFrames = 30;
  Task<> ReportPrepared();
  Task<> Run();
  Ref<Node> screen_;
  Ref<Animator> picture_;  // null: not prepared, or there is no such film
  RunningTask running_;
  float time_ = 0;
  bool paused_ = false;
};

}  // namespace engine
