#include "engine/ui/video_player.h"

#include "engine/object/loop.h"
#include "engine/scene/template.h"

namespace engine {

GAME_COMPONENT(VideoPlayer);

namespace {
constexpr char kClip[] = "Film";
}

void VideoPlayer::Prepare() {
  Stop();
  auto made = Instantiate(*film, screen_ ? screen_ : Ref<Node>(node()));
  if (made) picture_ = made->Get<Animator>();
  if (made && !(picture_ && picture_->ClipOf(kClip))) Destroy(made), picture_ = nullptr;
  ReportPrepared().Detach();
}
Task<> VideoPlayer::ReportPrepared() {
  co_await NextFrame();
  picture_ ? PrepareCompleted() : ErrorReceived("there is no film " + *film);
}

void VideoPlayer::Play() {
  if (!picture_) Prepare();
  running_.Stop();
  Pause(false);
  running_ = Run().Detach();
}
void VideoPlayer::Pause(bool on) {
  paused_ = on;
  if (picture_) picture_->SetSpeed(on ? 0 : 1);
}
Task<> VideoPlayer::Run() {
  for (int i = 0; i < 2; ++i) co_await NextFrame();  // so that PrepareCompleted comes first
  if (!picture_) co_return;
  Started();
  const float length = picture_->ClipOf(kClip)->length;
  bool seen = false;
  for (time_ = 0; time_ < length && picture_; time_ += paused_ ? 0 : Time().delta) {
    // If its screen opens later than the film begins, the clip starts at the place that the film has reached.
    if (picture_->Running() && !seen) seen = picture_->Play(kClip, time_ / length);
    co_await NextFrame();
  }
  LoopPointReached();
}
void VideoPlayer::Stop() {
  running_.Stop();
  running_ = {};
  time_ = 0;
  if (picture_) Destroy(picture_->node());
  picture_ = nullptr;
}

}  // namespace engine
