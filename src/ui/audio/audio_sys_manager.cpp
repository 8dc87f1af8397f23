#include "ui/audio/audio_sys_manager.h"

#include "core/composition.h"
#include "ui/audio/audio_manager.h"
#include "ui/sound_player.h"

using namespace engine;

GAME_SYSTEM(AudioSysManager);

namespace {
AudioManager& M() { return AudioManager::Instance(); }
}  // namespace

bool AudioSysManager::MusicClose() const { return M().MusicClose(); }
void AudioSysManager::SetMusicClose(bool close) { M().SetMusicClose(close); }
bool AudioSysManager::SoundClose() const { return M().SoundClose(); }
void AudioSysManager::SetSoundClose(bool close) { M().SetSoundClose(close); }

std::shared_ptr<SoundClip> AudioSysManager::LoadAudio(AudioType type, std::string_view name) {
  std::string path = std::string("Audio/").append(type == AudioType::SOUND ? "Sound/" : "BGM/").append(name);
  auto known = audioCache_.find(path);
  if (known == audioCache_.end()) known = audioCache_.emplace(path, LoadAsset<SoundClip>(path)).first;
  return known->second;
}

namespace {
void StartMusic(std::shared_ptr<SoundClip> clip, bool loop, float volume) {
  if (!clip) return;
  M().PlayMusic(std::move(clip), {.volume = volume, .loop = loop, .persist = true});
}
}  // namespace
void AudioSysManager::PlayMusic(std::string_view name, bool loop, float volume) {
  StartMusic(LoadAudio(AudioType::MUSIC, name), loop, volume);
}
void AudioSysManager::PlayHomeMusic(std::string_view path, bool loop) {
  StartMusic(LoadAsset<SoundClip>(path), loop, 1);
}
int32_t AudioSysManager::PlaySound(std::string_view name, float volume) {
  auto clip = LoadAudio(AudioType::SOUND, name);
  return clip ? M().PlaySound(std::move(clip), {.volume = volume}) : -1;
}
int32_t AudioSysManager::PlaySound(std::string_view name, bool loop) {
  auto clip = LoadAudio(AudioType::SOUND, name);
  return clip ? M().PlaySound(std::move(clip), {.loop = loop}) : -1;
}
void AudioSysManager::StopSoundById(int32_t id) { M().StopSoundById(id); }
void AudioSysManager::SetMusicEnable(bool enable) { M().globalMusicVolume = enable ? 1 : 0; }
void AudioSysManager::SetSoundEnable(bool enable) { M().globalSoundsVolume = enable ? 1 : 0; }
void AudioSysManager::StopAllMusic() { M().StopAllMusic(); }
void AudioSysManager::StopAllSound() { M().StopAllSounds(); }
void AudioSysManager::PauseAllMusic() { M().PauseAllMusic(); }
void AudioSysManager::ResumeAllMusic() {
  if (MusicClose()) return;
  M().ResumeAllMusic();
  if (!M().AnyMusicPlaying() && playHomeMusic) playHomeMusic();
}

void PlayUISound(std::string_view name, float volume) {
  if (auto audio = AudioSysManager::Instance()) audio->PlaySound(name, volume);
}
