#include "ui/audio/audio_sys_manager.h"

#include <algorithm>
#include <utility>

#include "assets/resources_manager.h"
#include "core/composition.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "ui/audio/audio_manager.h"
#include "ui/sound_player.h"

using namespace engine;

GAME_SYSTEM(AudioSysManager);

namespace {
AudioManager& M() { return AudioManager::Instance(); }
std::string PathOf(AudioType type, std::string_view name) {
  if (name.find('/') != name.npos) return std::string(name);  // a whole address
  return std::string("Audio/").append(type == AudioType::SOUND ? "Sound/" : "BGM/").append(name);
}
}  // namespace

bool AudioSysManager::MusicClose() const { return M().MusicClose(); }
void AudioSysManager::SetMusicClose(bool close) { M().SetMusicClose(close); }
bool AudioSysManager::SoundClose() const { return M().SoundClose(); }
void AudioSysManager::SetSoundClose(bool close) { M().SetSoundClose(close); }

std::shared_ptr<SoundClip> AudioSysManager::LoadAudio(AudioType type, std::string_view name) {
  const std::string path = PathOf(type, name);
  if (type == AudioType::MUSIC) return LoadAsset<SoundClip>(path);
  auto known = sounds_.find(path);
  if (known == sounds_.end()) known = sounds_.emplace(path, LoadAsset<SoundClip>(path)).first;
  return known->second;
}

namespace {
void Start(const auto& music) {
  if (!music.clip) return M().StopAllMusic();
  // Music that plays only once starts without a fade, so that its first note is heard.
  M().PlayMusic(
      music.clip,
      {.volume = music.volume, .loop = music.loop, .persist = true, .fadeInSeconds = music.loop ? -1.f : 0.f});
}
}  // namespace
void AudioSysManager::WithMusic(const std::string& path, std::function<void(Clip)> then) {
  ResourcesManager::Instance().LoadResourceAsync<SoundClip>(path, {this, std::move(then)}, false);
}
const AudioSysManager::Music& AudioSysManager::Wanted() const {
  for (auto tune = overrides_.rbegin(); tune != overrides_.rend(); ++tune)
    if (tune->clip) return *tune;
  return music_;
}
void AudioSysManager::Play(const std::string& path, Music music) {
  music.id = ++asked_;
  WithMusic(path, [this, music](Clip clip) {
    if (!clip || music.id < music_.id) return;  // no such clip, or other music was requested later
    if (clip != recent_[0]) recent_[1] = std::exchange(recent_[0], clip);
    music_ = music;
    music_.clip = std::move(clip);
    if (&Wanted() == &music_) Start(music_);
  });
}
void AudioSysManager::PlayMusic(std::string_view name, bool loop, float volume) {
  Play(PathOf(AudioType::MUSIC, name), {.loop = loop, .volume = volume});
}
void AudioSysManager::PlayHomeMusic(std::string_view path, bool loop) { Play(std::string(path), {.loop = loop}); }

Guard AudioSysManager::OverrideMusic(std::string_view name) {
  const int32_t id = ++asked_;
  overrides_.push_back({.id = id});
  WithMusic(PathOf(AudioType::MUSIC, name), [this, id](Clip clip) {
    auto tune = std::ranges::find(overrides_, id, &Music::id);
    if (tune == overrides_.end()) return;
    auto before = Wanted().clip;
    tune->clip = std::move(clip);
    GoOnFrom(before);
  });
  return Guard([audio = Ref<AudioSysManager>(this), id] {
    if (audio) audio->EndOverride(id);
  });
}
void AudioSysManager::EndOverride(int32_t id) {
  auto before = Wanted().clip;
  std::erase_if(overrides_, [id](auto& tune) { return tune.id == id; });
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
  music_ = {.id = ++asked_};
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
  // Play only one sound if two windows close at once, or if one closes to make room for another. Two sounds would be
  // twice as loud.
  constexpr double kApart = 0.05;
  constexpr std::string_view kWindows = "sxf_ui_common_";
  static std::string last;
  static double lastAt = -1;
  const double now = Time().realNow;
  const std::string_view kind = name.starts_with(kWindows) ? kWindows : name;
  if (last == kind && now - lastAt < kApart) return;
  last = kind;
  lastAt = now;
  if (auto audio = AudioSysManager::Instance()) audio->PlaySound(name, volume);
}
