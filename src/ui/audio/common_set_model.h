#pragma once
#include "core/manager.h"

// The player's settings for music, sounds and vibration. They are part of the save.
class CommonSetModel : public Singleton<CommonSetModel> {
 public:
  void Init();  // applies the current save's settings to the audio
  bool MusicClose() const;
  void SetMusicClose(bool close);
  bool SoundClose() const;
  void SetSoundClose(bool close);
  bool ShakeClose() const;  // true: vibrations are off, which ShakeManager respects
  void SetShakeClose(bool close);
};
using SetModel = CommonSetModel;
