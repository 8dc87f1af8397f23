#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>
#include "core/sub_system.h"
#include "engine/object/guard.h"
#include "engine/sound/sound.h"

enum class AudioType : int32_t { MUSIC, SOUND };

// Plays music and sounds by name, as the player's settings allow.
class AudioSysManager : public GlobalSystem<AudioSysManager> {
 public:
  bool MusicClose() const;
  void SetMusicClose(bool close);
  bool SoundClose() const;
  void SetSoundClose(bool close);

  // Crossfades to this music as soon as it is unpacked, which happens in the background. Does nothing if there is no
  // such clip.
  void PlayMusic(std::string_view musicName, bool loop = true, float volume = 1);
  void PlayHomeMusic(std::string_view path, bool loop);
  // Plays an event's own music while the guard is held. Then the other music comes back:
  //   Guard tune_ = AudioSysManager::Instance()->OverrideMusic("YX_partner_bgm");
  engine::Guard OverrideMusic(std::string_view musicName);
  int32_t PlaySound(std::string_view soundName, float volume = 1);  // -1: nothing plays
  int32_t PlaySound(std::string_view soundName, bool loop);         // loop: until StopSoundById
  void StopSoundById(int32_t soundId);
  void SetMusicEnable(bool enable);  // only mutes it; the music goes on silently
  void SetSoundEnable(bool enable);
  void StopAllMusic();
  void StopAllSound();
  void PauseAllMusic();
  void ResumeAllMusic();
  std::shared_ptr<engine::SoundClip> LoadAudio(AudioType type, std::string_view audioName);

  // Starts the home world's music. Called when music is resumed but none is playing, so that the home world is never
  // silent.
  static inline void (*playHomeMusic)() = nullptr;

 private:
  struct Music {
    std::shared_ptr<engine::SoundClip> clip;  // null: silence
    bool loop = true;
    float volume = 1;
    int32_t id = 0;  // higher for later requests
  };
  using Clip = std::shared_ptr<engine::SoundClip>;
  void WithMusic(const std::string& path, std::function<void(Clip)> then);  // immediately if it is already unpacked
  void Play(const std::string& path, Music music);
  const Music& Wanted() const;
  void EndOverride(int32_t id);
  void GoOnFrom(const std::shared_ptr<engine::SoundClip>& before);
  std::unordered_map<std::string, Clip> sounds_;  // null for names without a clip
  // A piece of music takes 14 MB when unpacked, so only the last two are kept: home and its levels alternate between
  // them. An event's music is released with its window.
  Clip recent_[2];
  Music music_;
  std::vector<Music> overrides_;  // the last one that is loaded plays
  int32_t asked_ = 0;
};
