#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>
#include "engine/scene/asset.h"
#include "engine/scene/node.h"

namespace engine {

// A recording, any format that libsndfile reads. A long one, as music is, stays packed and is unpacked while it plays.
class SoundClip : public Asset {
 public:
  static constexpr const char* kKind = "sound";
  static constexpr bool kDecodesAnywhere = true;
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  static std::shared_ptr<SoundClip> Make(int channels, int rate, std::vector<int16_t> samples);
  ~SoundClip() override;
  float Length() const { return length_; }  // seconds
  const std::vector<int16_t>& Samples();    // none once a short one was played: the device has them

 private:
  friend class SoundSource;
  std::string packed_;
  std::vector<int16_t> samples_;
  int channels_ = 1, rate_ = 44100;
  float length_ = 0;
  uint32_t buffer_ = 0;  // the device's
};

// Plays one clip at a time. Without a device nothing is heard, and all else is the same.
class SoundSource : public Component {
 public:
  ~SoundSource() override;
  void SetClip(std::shared_ptr<SoundClip> clip);  // ends the one before
  const std::shared_ptr<SoundClip>& Clip() const { return clip_; }
  void SetVolume(float volume);
  float Volume() const { return volume_; }
  void SetPitch(float pitch);
  void SetLoop(bool loop);
  // 0: the same everywhere; 1: from the node's place, full up to the near distance, silent from the far one on.
  void SetBlend(float blend, float near_distance = 1, float far_distance = 500);

  void Play(float from = 0);  // seconds into the clip; true for Playing() from this call on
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
  double started_ = 0;  // when it would have begun, had it never paused; real time
  float kept_ = 0;      // where it stopped or paused
  uint32_t source_ = 0;
  std::shared_ptr<Stream> stream_;  // of a long clip
};

// From where sounds with a place are heard.
void SetListener(Vec3 position);
// Out of focus the device is silent.
void MuteSound(bool mute);

}  // namespace engine
