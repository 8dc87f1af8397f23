#pragma once
#include "engine/object/event.h"
#include "engine/ui/label.h"
#include "engine/ui/touch.h"
#include "ui/view_system.h"

// Covers the whole screen while the game changes to something else, and blocks all touches until it is gone:
//   co_await Curtain::Cover<LoadingTransitionController>();
//   ...
//   co_await Curtain::Uncover<LoadingTransitionController>();
class Curtain : public UIView {
 public:
  UIViewLayer ViewLayer() const override { return UIViewLayer::Loading; }

  template <class T>
  static engine::Task<> Cover() {
    if (auto curtain = UIViewSystem::Instance()->Open<T>()) co_await curtain->Play(T::kAppear);
  }
  template <class T>
  static engine::Task<> Uncover() {
    // The old content is still drawn in this frame, and the new one is laid out in the next.
    for (int32_t i = 0; i < 3; ++i) co_await engine::NextFrame();
    auto curtain = UIViewSystem::Instance()->Get<T>();
    if (!curtain) co_return;
    co_await curtain->Play(T::kDisappear);
    UIViewSystem::Instance()->Close(curtain);
  }

 private:
  engine::Task<> Play(std::string clip);
  engine::TouchLock still_;
};

// Clouds: between the town, its levels and other worlds.
class LoadingTransitionController : public Curtain {
 public:
  static constexpr Address<LoadingTransitionController> kAddress{"UITransition/LoadingTransition"};
  static constexpr char kAppear[] = "LoadingTransition_Appear", kDisappear[] = "LoadingTransition_Disappear";
};
// A theatre curtain that shows the progress of loading.
class UiLoadingCutainsController : public Curtain {
 public:
  static constexpr Address<UiLoadingCutainsController> kAddress{"UITransition/Loading_cutains"};
  static constexpr char kAppear[] = "Loading_cutains_appear", kDisappear[] = "Loading_cutains_disappear";
  engine::Callback<float()> progress;  // 0 to 1
  void OnViewUpdate(float deltaTime) override;

 private:
  Bound<engine::Label> info_{this, "Info"};
};
// A brush paints the screen over.
class UITransitionToBrushController : public Curtain {
 public:
  static constexpr Address<UITransitionToBrushController> kAddress{"UITransition/UITransitionToBrush"};
  static constexpr char kAppear[] = "Home_appear_loading", kDisappear[] = "Home_disappear_loading";
};
// A car pulls a picture over the screen.
class UITransitionToCarController : public Curtain {
 public:
  static constexpr Address<UITransitionToCarController> kAddress{"UITransition/UITransitionToCar"};
  static constexpr char kAppear[] = "CarLoading_appear", kDisappear[] = "CarLoading_disappear";
};
