#pragma once
// Lets developers check all assets on a device: copies the packaged bundles, downloads those of the server again, and
// opens everything in them. It empties the download folder and there is no way back into the game, so release builds
// don't contain it.
#ifdef GAME_DEVTOOLS
#include <cstdint>
#include <string>
#include <vector>

#include "engine/object/task.h"
#include "engine/scene/component.h"
#include "engine/scene/setting.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"

class AssetCheck : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::ScrollView>> scrollControl;
  engine::Setting<engine::Ref<engine::Label>> text;

  static engine::Ref<AssetCheck> CheckStart();  // replaces the game's scene

  // With refreshEndLine, for progress, the new line replaces the last one if that was also logged in this way.
  void Log(std::string line, bool refreshEndLine = false);
  void Fail(std::string_view what);
  void Warning(std::string_view what);
  void Result();
  const std::string& Lines() const { return logValue_; }
  bool Done() const { return done_; }

  void OnStarted() override { Check().Detach(); }

 private:
  engine::Task<> Check();
  engine::Task<bool> InitVersion();
  engine::Task<> CheckInitPackage();
  engine::Task<> CheckAsset(std::vector<std::string> bundles);
  engine::Task<> DownLoadAllAsset();
  engine::Task<> CheckAllAsset();
  engine::Task<> Bottom();
  void Progress(const char* what, size_t done, size_t all);

  std::string logValue_;
  size_t lastIndex_ = 0;  // where the last line starts
  bool lastRefreshEndLine_ = false;
  bool fail_ = false, done_ = false;
};

// Opens the check when its buttons "Left" and "Right" have been tapped ten times each, twice in a row. Nobody does that
// by accident.
class EnterAssetCheck : public engine::Component {
 public:
  void LeftOnClick() { ++leftCnt_, Enter(); }
  void RightOnClick() { ++rightCnt_, Enter(); }
  void OnCreated() override;

 private:
  void Enter();
  int32_t leftCnt_ = 0, rightCnt_ = 0, loopTime_ = 1;
  bool enter_ = false;
};
#endif
