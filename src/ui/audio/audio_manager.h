#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>
#include "core/manager.h"
#include "engine/sound/sound.h"

// One sound or piece of music that plays, with its fades. Fades run in real time.
class Audio {
 public:
  enum AudioType { Music, Sound };
  struct Options {
    float volume = 1;
    bool loop = false;
    bool persist = false;                           // music that goes on in the next scene
    float fadeInSeconds = -1, fadeOutSeconds = -1;  // less than 0: the usual, a second for music and none for sounds
    float pitch = 1;
    float from = 0;                    // seconds into the clip
    engine::Ref<engine::Node> source;  // heard from there; none: the same everywhere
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

// All that plays: music that fades over into the next, and any number of sounds.
class AudioManager : public Manager<AudioManager> {
 public:
  float globalVolume = 1, globalMusicVolume = 1, globalSoundsVolume = 1;
  bool ignoreDuplicateMusic = false, ignoreDuplicateSounds = false;

  bool MusicClose() const { return musicClose_; }
  void SetMusicClose(bool close);  // pauses and resumes
  bool SoundClose() const { return soundClose_; }
  void SetSoundClose(bool close);  // ends what plays; later sounds play again

  // A tune that repeats goes on where it was left.
  int32_t PlayMusic(std::shared_ptr<engine::SoundClip> clip, Audio::Options options = {});
  int32_t PlaySound(std::shared_ptr<engine::SoundClip> clip, Audio::Options options = {});  // -1: sounds are off
  Audio* GetAudio(int32_t audioID);
  Audio* GetAudio(const std::shared_ptr<engine::SoundClip>& clip);  // the first that plays it, music before sounds
  int32_t GetNativeAudioId() { return nativeAudioInitID_--; }       // for sounds of the system's own player
  bool AnyMusicPlaying();
  void StopAllMusic(float fadeOutSeconds = -1);
  void StopAllSounds();
  void StopAll(float fadeOutSeconds = -1) { StopAllMusic(fadeOutSeconds), StopAllSounds(); }
  void StopSoundById(int32_t soundId);
  void PauseAllMusic();
  void PauseAllSounds();
  void PauseAll() { PauseAllMusic(), PauseAllSounds(); }
  void ResumeAllMusic();  // not while music is off
  void ResumeAllSounds();
  void ResumeAll() { ResumeAllMusic(), ResumeAllSounds(); }
  void OnSceneLoaded();  // ends all that does not persist

  void OnFrame(float) override;

 private:
  using Channels = std::map<int32_t, std::unique_ptr<Audio>>;
  int32_t Begin(Channels& channels, Audio::AudioType type, std::shared_ptr<engine::SoundClip> clip,
                const Audio::Options& options);
  Channels music_, sounds_;
  std::map<std::string, float> places_;  // where music was left, by its address
  bool musicClose_ = false, soundClose_ = false;
  int32_t nativeAudioInitID_ = -100;
};
