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

// Music and sounds by name, as the player's switches allow.
class AudioSysManager : public GlobalSystem<AudioSysManager> {
 public:
  bool MusicClose() const;
  void SetMusicClose(bool close);
  bool SoundClose() const;
  void SetSoundClose(bool close);

  // Fades over from what plays now, as soon as it is unpacked, which goes on beside the game. A name without a clip
  // changes nothing.
  void PlayMusic(std::string_view musicName, bool loop = true, float volume = 1);
  void PlayHomeMusic(std::string_view path, bool loop);
  // An event's own music, in place of all other while it is held; then that goes on:
  //   Guard tune_ = AudioSysManager::Instance()->Tune("YX_partner_bgm");
  engine::Guard Tune(std::string_view musicName);
  int32_t PlaySound(std::string_view soundName, float volume = 1);  // -1: not heard
  int32_t PlaySound(std::string_view soundName, bool loop);         // until StopSoundById
  void StopSoundById(int32_t soundId);
  void SetMusicEnable(bool enable);  // by the volume alone
  void SetSoundEnable(bool enable);
  void StopAllMusic();
  void StopAllSound();
  void PauseAllMusic();
  void ResumeAllMusic();
  std::shared_ptr<engine::SoundClip> LoadAudio(AudioType type, std::string_view audioName);

  // The home world never stays silent: asked for its music when nothing plays there.
  static inline void (*playHomeMusic)() = nullptr;

 private:
  struct Music {
    std::shared_ptr<engine::SoundClip> clip;  // none: silence
    bool loop = true;
    float volume = 1;
    int32_t id = 0;  // higher: asked for later
  };
  using Clip = std::shared_ptr<engine::SoundClip>;
  void WithMusic(const std::string& path, std::function<void(Clip)> then);  // at once when it is unpacked already
  void Play(const std::string& path, Music music);
  const Music& Wanted() const;
  void EndTune(int32_t id);
  void GoOnFrom(const std::shared_ptr<engine::SoundClip>& before);
  std::unordered_map<std::string, Clip> sounds_;  // also names without a clip
  // A tune takes 14 MB, so only those stay unpacked that home and its levels take turns with. An event's goes with its
  // window.
  Clip recent_[2];
  Music music_;
  std::vector<Music> tunes_;  // the last one that is here plays
  int32_t asked_ = 0;
};
