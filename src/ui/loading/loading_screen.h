#pragma once
#include <string>
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/bound.h"

// Covers the screen while the game starts, and again while the home world loads. It uses only content that is built
// into the app, because nothing else may be there yet.
class UILoadingController : public engine::Component, public Binds {
 public:
  struct LoadingData {
    float progress = 0;  // 0 to 1
    std::string extraInfo;
  };
  enum class LoadingStep : int32_t { Launching, DownloadRes, InitScene };

  // Opens the screen. `progress` is called in every frame. The bar never goes back within a step.
  static void Show(engine::Callback<LoadingData()> progress);
  static void SetStep(LoadingStep step);  // the bar starts again at 0
  static void Hide();
  static bool Shown() { return bool(shown_); }

  void OnCreated() override;
  void OnFrame(float) override;

 private:
  void ShowProgress(const std::string& extraInfo);
  static inline engine::Ref<UILoadingController> shown_;
  engine::Callback<LoadingData()> progressUpdater_;
  LoadingStep currentStep_ = LoadingStep::Launching;
  Bound<engine::Slider> slider_{this, "Slider"};
  Bound<engine::Label> progressText_{this, "Slider/progressinfo"};
  Bound<engine::Label> userIdText_{this, "UIDGroup/UIDText"};
};
