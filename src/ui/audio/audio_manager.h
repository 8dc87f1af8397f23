#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>
#include "core/manager.h"
#include "engine/sound/sound.h"

// A sound or a piece of music that is playing, with its fades. Fades run in real time.
class Audio {
 public:
  enum AudioType { Music, Sound };
  struct Options {
    float volume = 1;
    bool loop = false;
    bool persist = false;                           // music that goes on in the next scene
    float fadeInSeconds = -1, fadeOutSeconds = -1;  // negative: the default, 1 s for music and 0 s for sounds
    float pitch = 1;
    float from = 0;                    // seconds into the clip
    engine::Ref<engine::Node> source;  // plays at this node's position; null: equally loud everywhere
  };
  Audio(AudioType type, std::shared_ptr<engine::SoundClip> clip, const Options& options,
        engine::Ref<engine::Node> host);
  ~Audio();

  int32_t audioID() const { return id_; }
  const std::shared_ptr<engine::SoundClip>& clip() const { return clip_; }
  bool playing() const { return playing_; }
  bool paused() const { return paused_; }
  void Play() { Play(initTargetVolume_); }
  void Play(float volume, float from = 0);
  void Stop();  // fades out first
  void Pause();
  void Resume();
  void UnPause() { Resume(); }
  void SetVolume(float volume, float fadeSeconds = -1);
  void SetPitch(float pitch);
  void Set3DDistances(float min, float max);

 private:
  friend class AudioManager;
  void Update();
  void ApplyVolume();
  AudioType type_;
  int32_t id_;
  std::shared_ptr<engine::SoundClip> clip_;
  engine::Ref<engine::SoundSource> source_;
  float volume_ = 0, targetVolume_, initTargetVolume_, fadeStart_ = 0, faded_ = 0, tempFade_ = -1;
  float fadeIn_, fadeOut_;
  bool persist_, playing_ = false, paused_ = false, stopping_ = false, activated_ = false;
};

// Plays any number of sounds, and one piece of music at a time, with crossfades.
class AudioManager : public Manager<AudioManager> {
 public:
  float globalVolume = 1, globalMusicVolume = 1, globalSoundsVolume = 1;
  bool ignoreDuplicateMusic = false, ignoreDuplicateSounds = false;

  bool MusicClose() const { return musicClose_; }
  void SetMusicClose(bool close);  // true pauses the music, false resumes it
  bool SoundClose() const { return soundClose_; }
  void SetSoundClose(bool close);  // true stops all sounds; false allows new ones

  // Looping music continues where it was last stopped.
  int32_t PlayMusic(std::shared_ptr<engine::SoundClip> clip, Audio::Options options = {});
  int32_t PlaySound(std::shared_ptr<engine::SoundClip> clip, Audio::Options options = {});  // -1: sounds are off
  Audio* GetAudio(int32_t audioID);
  Audio* GetAudio(const std::shared_ptr<engine::SoundClip>& clip);  // the first one with this clip, music before sounds
  int32_t GetNativeAudioId() { return nativeAudioInitID_--; }       // for sounds that the system's own player plays
  bool AnyMusicPlaying();
  void StopAllMusic(float fadeOutSeconds = -1);
  void StopAllSounds();
  void StopAll(float fadeOutSeconds = -1) { StopAllMusic(fadeOutSeconds), StopAllSounds(); }
  void StopSoundById(int32_t soundId);
  void PauseAllMusic();
  void PauseAllSounds();
  void PauseAll() { PauseAllMusic(), PauseAllSounds(); }
  void ResumeAllMusic();  // does nothing while music is off
  void ResumeAllSounds();
  void ResumeAll() { ResumeAllMusic(), ResumeAllSounds(); }
  void OnSceneLoaded();  // stops all sounds, and music that doesn't persist

  void OnFrame(float) override;

 private:
  using Channels = std::map<int32_t, std::unique_ptr<Audio>>;
  int32_t Begin(Channels& channels, Audio::AudioType type, std::shared_ptr<engine::SoundClip> clip,
                const Audio::Options& options);
  Channels music_, sounds_;
  std::map<std::string, float> places_;  // seconds at which each piece of music was stopped, by its address
  bool musicClose_ = false, soundClose_ = false;
  int32_t nativeAudioInitID_ = -100;
};
