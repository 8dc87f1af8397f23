#pragma once
#include "core/manager.h"
#include "engine/motion/tween.h"
#include "engine/object/completion.h"
#include "engine/ui/video_player.h"

// The film that opens the story: once for each player, with subtitles, and with a button that skips it.
class CGVideoManager : public Manager<CGVideoManager> {
 public:
  // Until it is over; at once for who has seen it. Its first picture calls `started`. The music stops for it.
  engine::Task<> TryStartCG(engine::Callback<void()> started = nullptr);
  void StopVideo();
  bool IsVideoPlaying() const { return player_ && player_->IsPlaying(); }

 private:
  bool PreloadVideo(engine::Ref<engine::Node> parent);  // false: there is none
  void VideoPrepareCompleted();
  void VideoStarted();
  void VideoErrorReceived(std::string_view message);
  engine::Task<> ShowFirstPicture();

  engine::Ref<engine::Node> video_, screen_;
  engine::Ref<engine::VideoPlayer> player_;
  engine::Callback<void()> started_;
  engine::Completion<bool> over_;
};
