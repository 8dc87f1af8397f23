#pragma once
#include "core/manager.h"

// The player's switches for music, sounds and vibration. They travel with his save.
class CommonSetModel : public Singleton<CommonSetModel> {
 public:
  void Init();  // tells the audio of the save that is in force now
  bool MusicClose() const;
  void SetMusicClose(bool close);
  bool SoundClose() const;
  void SetSoundClose(bool close);
  bool ShakeClose() const;  // whoever vibrates asks for it
  void SetShakeClose(bool close);
};
using SetModel = CommonSetModel;
