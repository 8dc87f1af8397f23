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
void Start(const auto& music) {
  if (!music.clip) return M().StopAllMusic();
  M().PlayMusic(music.clip, {.volume = music.volume, .loop = music.loop, .persist = true});
}
}  // namespace
void AudioSysManager::Play(Music music) {
  if (!music.clip) return;
  music_ = std::move(music);
  if (tunes_.empty()) Start(music_);
}
void AudioSysManager::PlayMusic(std::string_view name, bool loop, float volume) {
  Play({LoadAudio(AudioType::MUSIC, name), loop, volume});
}
void AudioSysManager::PlayHomeMusic(std::string_view path, bool loop) { Play({LoadAsset<SoundClip>(path), loop}); }

Guard AudioSysManager::Tune(std::string_view name) {
  auto clip = LoadAudio(AudioType::MUSIC, name);
  if (!clip) return {};
  auto before = Wanted().clip;
  tunes_.push_back({.clip = clip, .id = ++lastTune_});
  GoOnFrom(before);
  return Guard([audio = Ref<AudioSysManager>(this), id = lastTune_] {
    if (audio) audio->EndTune(id);
  });
}
void AudioSysManager::EndTune(int32_t id) {
  auto before = Wanted().clip;
  std::erase_if(tunes_, [id](auto& tune) { return tune.id == id; });
  GoOnFrom(before);
}
void AudioSysManager::GoOnFrom(const std::shared_ptr<SoundClip>& before) {
  if (Wanted().clip != before) Start(Wanted());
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
void AudioSysManager::StopAllMusic() {
  music_ = {};
  M().StopAllMusic();
}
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
