#include "ui/audio/common_set_model.h"

#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"

namespace {
StorageGlobal& Kept() { return GetStorage<StorageGlobal>(); }
}  // namespace

void CommonSetModel::Init() {
  auto audio = AudioSysManager::Instance();
  if (!audio) return;
  audio->SetMusicClose(MusicClose());
  audio->SetSoundClose(SoundClose());
}
bool CommonSetModel::MusicClose() const { return Kept().musicClose; }
bool CommonSetModel::SoundClose() const { return Kept().soundEffectClose; }
bool CommonSetModel::ShakeClose() const { return Kept().shakeClose; }
void CommonSetModel::SetMusicClose(bool close) {
  Kept().musicClose = close;
  AudioSysManager::Instance()->SetMusicClose(close);
}
void CommonSetModel::SetSoundClose(bool close) {
  Kept().soundEffectClose = close;
  AudioSysManager::Instance()->SetSoundClose(close);
}
void CommonSetModel::SetShakeClose(bool close) { Kept().shakeClose = close; }
