#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/bound.h"

// Overlays for developers, in the template UI/UICommon/DebugConsole.

// Shows the frames per second. A tap hides the number or shows it again.
class FpsButton : public engine::Component, public Binds {
 public:
  void OnStarted() override;
  void OnFrame(float) override;

 private:
  void OnTap();
  int32_t frames_ = 0;
  double since_ = 0;
  Bound<engine::Label> text_{this, "Text"};
  Bound<engine::Button> button_{this, "", &FpsButton::OnTap};
};

// Two buttons: one shows or hides the state of the game, the other opens the debug window.
class DebugProfilePanel : public engine::Component, public Binds {
 public:
  void OnCreated() override { BindTo(node()); }

 private:
  void OnToggle();
  void OnGm();
  bool enableShow_ = true;
  Bound<engine::Button> toggle_{this, "Toggle", &DebugProfilePanel::OnToggle};
  Bound<engine::Button> gm_{this, "Gm", &DebugProfilePanel::OnGm};
  Bound<engine::Node> network_{this, "Network"};
};

// Shows the player's ID, the versions of the save and the state of the network on the label of the same node.
class ShowNetwork : public engine::Component {
 public:
  void OnEnabled() override { timer_ = 1; }  // so that the first frame updates it
  void OnFrame(float delta) override;
  // Texts from higher folders, which are shown behind their titles. Null: nothing is shown there.
  static inline std::string (*OwnedProducts)() = nullptr;
  static inline std::string (*RewardedAds)() = nullptr;
  static inline std::string (*InterstitialAds)() = nullptr;

 private:
  float timer_ = 0;
};

// Logs the nodes that cause a new layout. Changes of pictures and texts are not logged, because every frame redraws
// them anyway.
class CanvasRebuiltMonitor : public engine::Component {
 public:
  static inline bool ENABLE = false;
  void OnAfterFrame(float) override;
};
