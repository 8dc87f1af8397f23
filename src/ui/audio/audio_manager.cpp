#include "ui/audio/audio_manager.h"

#include <algorithm>

#include "engine/object/log.h"
#include "engine/object/loop.h"

using namespace engine;

GAME_COMPONENT(AudioManager);

namespace {
float FadeOf(Audio::AudioType type, float asked) { return asked >= 0 ? asked : type == Audio::Music ? 1.f : 0.f; }
}  // namespace

Audio::Audio(AudioType type, std::shared_ptr<SoundClip> clip, const Options& options, Ref<Node> host)
    : type_(type),
      clip_(std::move(clip)),
      targetVolume_(options.volume),
      initTargetVolume_(options.volume),
      fadeIn_(FadeOf(type, options.fadeInSeconds)),
      fadeOut_(FadeOf(type, options.fadeOutSeconds)),
      persist_(options.persist) {
  static int32_t audioCounter = 0;
  id_ = audioCounter++;
  source_ = (options.source ? options.source : host)->Add<SoundSource>();
  source_->SetClip(clip_);
  source_->SetLoop(options.loop);
  source_->SetPitch(options.pitch);
  if (options.source) source_->SetBlend(1);
  if (fadeIn_ == 0) volume_ = targetVolume_;  // no fade: starts at full volume
  ApplyVolume();
  Play(initTargetVolume_, options.from);
}
Audio::~Audio() {
  if (!source_) return;
  source_->Stop();
  source_->node()->Remove(source_);
}

void Audio::Play(float volume, float from) {
  if (source_) source_->Play(from);
  playing_ = true;
  faded_ = 0;
  fadeStart_ = volume_;
  targetVolume_ = volume;
}
void Audio::Stop() {
  faded_ = 0;
  fadeStart_ = volume_;
  targetVolume_ = 0;
  stopping_ = true;
}
void Audio::Pause() {
  if (source_) source_->Pause();
  paused_ = true;
}
void Audio::Resume() {
  if (source_ && paused_) source_->Resume();
  paused_ = false;
}
void Audio::SetVolume(float volume, float fadeSeconds) {
  volume = std::clamp(volume, 0.f, 1.f);
  tempFade_ = fadeSeconds >= 0 ? fadeSeconds : volume > targetVolume_ ? fadeOut_ : fadeIn_;
  targetVolume_ = volume;
  faded_ = 0;
  fadeStart_ = volume_;
}
void Audio::SetPitch(float pitch) {
  if (source_) source_->SetPitch(pitch);
}
void Audio::Set3DDistances(float min, float max) {
  if (source_) source_->SetBlend(1, min, max);
}

void Audio::ApplyVolume() {
  auto& manager = AudioManager::Instance();
  source_->SetVolume(volume_ * (type_ == Music ? manager.globalMusicVolume : manager.globalSoundsVolume) *
                     manager.globalVolume);
}
void Audio::Update() {
  if (!source_) return void(playing_ = false);
  activated_ = true;
  if (volume_ == targetVolume_) {
    tempFade_ = -1;
  } else {
    faded_ += Time().realDelta;
    float length = tempFade_ >= 0 ? tempFade_ : volume_ > targetVolume_ ? fadeOut_ : fadeIn_;
    volume_ = Lerp(fadeStart_, targetVolume_, length > 0 ? std::min(faded_ / length, 1.f) : 1.f);
  }
  ApplyVolume();
  if (volume_ == 0 && stopping_) {
    source_->Stop();
    stopping_ = playing_ = paused_ = false;
  }
  if (!paused_) playing_ = source_->Playing();
}

void AudioManager::SetMusicClose(bool close) {
  musicClose_ = close;
  close ? PauseAllMusic() : ResumeAllMusic();
}
void AudioManager::SetSoundClose(bool close) {
  soundClose_ = close;
  if (close) StopAllSounds();
}

int32_t AudioManager::Begin(Channels& channels, Audio::AudioType type, std::shared_ptr<SoundClip> clip,
                            const Audio::Options& options) {
  auto audio = std::make_unique<Audio>(type, std::move(clip), options, node());
  int32_t id = audio->audioID();
  channels[id] = std::move(audio);
  return id;
}
int32_t AudioManager::PlayMusic(std::shared_ptr<SoundClip> clip, Audio::Options options) {
  if (!clip) Log("Sound Manager: Audio clip is null, cannot play music");
  if (ignoreDuplicateMusic)
    for (auto& [id, audio] : music_)
      if (audio->clip() == clip) return id;
  StopAllMusic();
  if (auto place = clip ? places_.find(clip->Address()) : places_.end(); options.loop && place != places_.end())
    options.from = place->second;
  int32_t id = Begin(music_, Audio::Music, std::move(clip), options);
  if (musicClose_) music_[id]->Pause();
  return id;
}
int32_t AudioManager::PlaySound(std::shared_ptr<SoundClip> clip, Audio::Options options) {
  if (!clip) Log("Sound Manager: Audio clip is null, cannot play music");
  if (soundClose_) return -1;
  if (ignoreDuplicateSounds)
    for (auto& [id, audio] : sounds_)
      if (audio->clip() == clip) return id;
  return Begin(sounds_, Audio::Sound, std::move(clip), options);
}
Audio* AudioManager::GetAudio(int32_t id) {
  for (Channels* channels : {&music_, &sounds_})
    if (auto found = channels->find(id); found != channels->end()) return found->second.get();
  return nullptr;
}
Audio* AudioManager::GetAudio(const std::shared_ptr<SoundClip>& clip) {
  for (Channels* channels : {&music_, &sounds_})
    for (auto& [id, audio] : *channels)
      if (audio->clip() == clip) return audio.get();
  return nullptr;
}
bool AudioManager::AnyMusicPlaying() {
  return std::any_of(music_.begin(), music_.end(), [](auto& m) { return m.second->playing() && !m.second->paused(); });
}
void AudioManager::StopAllMusic(float fadeOutSeconds) {
  for (auto& [id, audio] : music_) {
    if (fadeOutSeconds > 0) audio->fadeOut_ = fadeOutSeconds;
    if (audio->source_ && audio->clip()) places_[audio->clip()->Address()] = audio->source_->Position();
    audio->Stop();
  }
}
void AudioManager::StopAllSounds() {
  for (auto& [id, audio] : sounds_) audio->Stop();
}
void AudioManager::StopSoundById(int32_t soundId) {
  if (auto found = sounds_.find(soundId); found != sounds_.end()) found->second->Stop();
}
void AudioManager::PauseAllMusic() {
  for (auto& [id, audio] : music_) audio->Pause();
}
void AudioManager::ResumeAllMusic() {
  if (musicClose_) return;
  for (auto& [id, audio] : music_) audio->Resume();
}
void AudioManager::PauseAllSounds() {
  for (auto& [id, audio] : sounds_) audio->Pause();
}
void AudioManager::ResumeAllSounds() {
  for (auto& [id, audio] : sounds_) audio->Resume();
}
void AudioManager::OnSceneLoaded() {
  std::erase_if(music_, [](auto& m) { return m.second->activated_ && !m.second->persist_; });
  sounds_.clear();
}
void AudioManager::OnFrame(float) {
  for (Channels* channels : {&music_, &sounds_}) {
    for (auto& [id, audio] : *channels) audio->Update();
    std::erase_if(*channels, [](auto& c) { return !c.second->playing() && !c.second->paused(); });
  }
}
