#pragma once
// A developer's check of everything on a device: brings the packaged bundles and those of the server anew and opens
// whatever is in them. It empties the download folder and doesn't lead back into the game, so players' builds lack it.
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

  static engine::Ref<AssetCheck> CheckStart();  // in place of the game

  // A line for progress takes the place of the one before it.
  void Log(std::string line, bool refreshEndLine = false);
  void Fail(std::string_view what);
  void Warning(std::string_view what);
  void Result();
  const std::string& Lines() const { return logValue_; }
  bool Done() const { return done_; }

  void OnStarted() override { Check().Forget(); }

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

// Two controls that nobody taps ten times each, twice over, by chance. Its node holds the buttons "Left" and "Right".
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
