#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>
#include "engine/scene/asset.h"
#include "engine/scene/node.h"

namespace engine {

// A mono or stereo recording of up to ten minutes, in any format that libsndfile reads. Long ones, such as music, stay
// compressed in memory and are decoded while they play.
class SoundClip : public Asset {
 public:
  static constexpr const char* kKind = "sound";
  static constexpr bool kDecodesAnywhere = true;
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  static std::shared_ptr<SoundClip> Make(int channels, int rate, std::vector<int16_t> samples);
  ~SoundClip() override;
  float Length() const { return length_; }  // seconds
  const std::vector<int16_t>& Samples();    // empty once a short clip has played: the sound device has its own copy

 private:
  friend class SoundSource;
  std::string packed_;
  std::vector<int16_t> samples_;
  int channels_ = 1, rate_ = 44100;
  float length_ = 0;
  uint32_t buffer_ = 0;  // OpenAL's copy of a short clip; 0: none yet
};

// Plays one clip at a time. Without a sound device it is silent, but behaves the same in all other ways.
class SoundSource : public Component {
 public:
  ~SoundSource() override;
  void SetClip(std::shared_ptr<SoundClip> clip);  // stops the current one
  const std::shared_ptr<SoundClip>& Clip() const { return clip_; }
  void SetVolume(float volume);
  float Volume() const { return volume_; }
  void SetPitch(float pitch);
  void SetLoop(bool loop);
  // 0: equally loud everywhere. 1: the volume depends on how far the node is from the main camera: full up to
  // nearDistance, silent from farDistance on.
  void SetBlend(float blend, float nearDistance = 1, float farDistance = 500);

  void Play(float from = 0);  // seconds into the clip; Playing() is true immediately
  void Pause();
  void Resume();
  void Stop();
  bool Playing() const;
  float Position() const;  // seconds into the clip

  void OnFrame(float) override;
  void OnDisabled() override { Stop(); }

 private:
  class Stream;
  void Apply();
  void Free();
  std::shared_ptr<SoundClip> clip_;
  float volume_ = 1, pitch_ = 1, blend_ = 0, near_ = 1, far_ = 500;
  bool loop_ = false, playing_ = false;
  double started_ = 0;  // real time when it would have started if it had never paused
  float kept_ = 0;      // the position while it is paused
  uint32_t source_ = 0;
  std::shared_ptr<Stream> stream_;  // only for long clips
};

// Silences all sounds or restores them, for example when the window loses or regains the focus.
void MuteSound(bool mute);

}  // namespace engine
