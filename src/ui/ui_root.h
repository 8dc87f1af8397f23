#pragma once
#include <array>
#include "core/manager.h"
#include "engine/ui/canvas.h"

class FpsButton;

// The top of all screens: their camera, the canvas, and the places on it.
class UIRoot : public Manager<UIRoot> {
 public:
  void InitImmediately() override;
  void OnFrame(float) override;

  engine::Ref<engine::Canvas> mRootCanvas;
  engine::Ref<engine::Camera> mUICamera;
  engine::Ref<engine::Node> mRoot;         // all views
  engine::Ref<engine::Node> mWorldUIRoot;  // labels and bubbles that follow things of the world
  engine::Ref<engine::Node> mGuideRoot;
  engine::Ref<engine::Node> mCurtainRoot;  // loading transitions
  engine::Ref<engine::Node> mUILoadingRoot;
  engine::Ref<engine::Node> worldRoot;  // before the world and what follows it: films darken both with "BlackMask"
  engine::Ref<engine::Node> CookingEffectRoot;  // over the screens

  engine::Ref<engine::Node> ViewRoot() const { return mRoot; }
  float RootWidth() const;
  float RootHeight() const;
  int32_t CanvasOrder() const { return 10; }
  // What the camera sees lies on the positive side of all six: the normal, and the distance from the world's middle.
  struct Plane {
    engine::Vec3 normal;
    float distance;
  };
  std::array<Plane, 6> CameraPlanes() const;
  void EnableTouch(bool enable);  // of everything; prefer a TouchLock, which undoes itself
  void AddTouchBlock();
  void RemoveTouchBlock();

  void CreateMaskLoading() { Mask(maskLoading_, "UI/UILoading/Loading_Mask"); }  // ahead of its first use
  void ShowMaskLoading(float duration = 0);  // seconds of real time; 0: until it is hidden
  void HideMaskLoading();
  bool IgnoreMaskLoading = false;
  engine::Color GetMaskColor();
  void SetMaskColor(engine::Color color);

  // Keeps a floating thing inside the root, less the margins. True when it had to move.
  bool FitUIPos(engine::Ref<engine::Node> ui, float marginTop, float marginBottom, float marginLeft, float marginRight);
  bool FitUIPos(engine::Ref<engine::Node> ui, engine::Ref<engine::Node> safeArea);

  // The developers' console, never in a release: frames a second, the game's state, the debug window.
  engine::Setting<bool> CloseDebug{true}, CloseFPS{false};
  engine::Ref<engine::Node> mDebugConsole;
  engine::Ref<FpsButton> FpsButtonController;

 private:
  engine::Ref<engine::Node> Mask(engine::Ref<engine::Node>& kept, const char* address);
  engine::Ref<engine::Node> touchBlock_, maskLoading_, mask_, maskParent_;
};
