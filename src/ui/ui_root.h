#pragma once
#include <array>
#include "core/manager.h"
#include "engine/ui/canvas.h"

class FpsButton;

// The root of all screens: their camera, their canvas and the layers on it.
class UIRoot : public Manager<UIRoot> {
 public:
  void InitImmediately() override;
  void OnFrame(float) override;

  engine::Ref<engine::Canvas> mRootCanvas;
  engine::Ref<engine::Camera> mUICamera;
  engine::Ref<engine::Node> mRoot;         // all views
  engine::Ref<engine::Node> mWorldUIRoot;  // labels and bubbles that follow objects of the world
  engine::Ref<engine::Node> mGuideRoot;
  engine::Ref<engine::Node> mCurtainRoot;  // loading transitions
  engine::Ref<engine::Node> mUILoadingRoot;
  engine::Ref<engine::Node> worldRoot;  // in front of the world and mWorldUIRoot; videos darken both with "BlackMask"
  engine::Ref<engine::Node> CookingEffectRoot;  // nothing uses it yet

  engine::Ref<engine::Node> ViewRoot() const { return mRoot; }
  float RootWidth() const;
  float RootHeight() const;
  int32_t CanvasOrder() const { return 10; }
  // The planes around what the camera sees, which lies on the positive side of all six. `distance` is that from the
  // world's origin.
  struct Plane {
    engine::Vec3 normal;
    float distance;
  };
  std::array<Plane, 6> CameraPlanes() const;
  void EnableTouch(bool enable);  // for all screens; prefer a TouchLock, which is undone automatically
  void AddTouchBlock();
  void RemoveTouchBlock();

  void CreateMaskLoading() { Mask(maskLoading_, "UI/UILoading/Loading_Mask"); }  // loads it in advance
  void ShowMaskLoading(float duration = 0);  // seconds of real time; 0: until HideMaskLoading()
  void HideMaskLoading();
  bool IgnoreMaskLoading = false;
  engine::Color GetMaskColor();
  void SetMaskColor(engine::Color color);

  // Moves a node so that it lies inside the root, with these margins. Returns true if it had to move.
  bool FitUIPos(engine::Ref<engine::Node> ui, float marginTop, float marginBottom, float marginLeft, float marginRight);
  bool FitUIPos(engine::Ref<engine::Node> ui, engine::Ref<engine::Node> safeArea);

  // The developers' console, which released games don't have: frame rate, state of the game, debug window.
  engine::Setting<bool> CloseDebug{true}, CloseFPS{false};
  engine::Ref<engine::Node> mDebugConsole;
  engine::Ref<FpsButton> FpsButtonController;

 private:
  engine::Ref<engine::Node> Mask(engine::Ref<engine::Node>& kept, const char* address);
  engine::Ref<engine::Node> touchBlock_, maskLoading_, mask_, maskParent_;
};
