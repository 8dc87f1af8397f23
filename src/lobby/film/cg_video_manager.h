#pragma once
#include "core/manager.h"
#include "engine/motion/tween.h"
#include "engine/object/completion.h"
#include "engine/ui/video_player.h"

// Plays the film that opens the story, once per player, with subtitles and a button that skips it.
class CGVideoManager : public Manager<CGVideoManager> {
 public:
  // Plays the film and ends when it is over; ends immediately if the player has seen it before. Stops the music, and
  // calls `started` when the playback begins.
  engine::Task<> TryStartCG(engine::Callback<void()> started = nullptr);
  void StopVideo();
  bool IsVideoPlaying() const { return player_ && player_->IsPlaying(); }

 private:
  bool PreloadVideo(engine::Ref<engine::Node> parent);  // false if there is no film
  void VideoPrepareCompleted();
  void VideoStarted();
  void VideoErrorReceived(std::string_view message);
  engine::Task<> ShowFirstPicture();

  engine::Ref<engine::Node> video_, screen_;
  engine::Ref<engine::VideoPlayer> player_;
  engine::Callback<void()> started_;
  engine::Completion<bool> over_;
};
