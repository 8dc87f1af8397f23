#include "ui/audio/common_set_model.h"

#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"

namespace {
StorageGlobal& Record() { return GetStorage<StorageGlobal>(); }
}  // namespace

void CommonSetModel::Init() {
  auto audio = AudioSysManager::Instance();
  if (!audio) return;
  audio->SetMusicClose(MusicClose());
  audio->SetSoundClose(SoundClose());
}
bool CommonSetModel::MusicClose() const { return Record().musicClose; }
bool CommonSetModel::SoundClose() const { return Record().soundEffectClose; }
bool CommonSetModel::ShakeClose() const { return Record().shakeClose; }
void CommonSetModel::SetMusicClose(bool close) {
  Record().musicClose = close;
  AudioSysManager::Instance()->SetMusicClose(close);
}
void CommonSetModel::SetSoundClose(bool close) {
  Record().soundEffectClose = close;
  AudioSysManager::Instance()->SetSoundClose(close);
}
void CommonSetModel::SetShakeClose(bool close) { Record().shakeClose = close; }
