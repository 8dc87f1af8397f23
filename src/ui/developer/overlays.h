#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/bound.h"

// What developers see over the game, in the template UI/UICommon/DebugConsole.

// Frames a second. A tap hides the number, and shows it again.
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

// Two buttons: one shows the state of the game, the other opens the debug window.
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

// Who plays, what was saved, and how the network is, on the label of the same node.
class ShowNetwork : public engine::Component {
 public:
  void OnEnabled() override { timer_ = 1; }  // at once
  void OnFrame(float delta) override;
  // What higher folders know: "text" behind its title. None: it stays empty.
  static inline std::string (*OwnedProducts)() = nullptr;
  static inline std::string (*RewardedAds)() = nullptr;
  static inline std::string (*InterstitialAds)() = nullptr;

 private:
  float timer_ = 0;
};

// Logs what makes screens arrange themselves anew. Pictures and texts need no such thing: they are drawn afresh anyway.
class CanvasRebuiltMonitor : public engine::Component {
 public:
  static inline bool ENABLE = false;
  void OnAfterFrame(float) override;
};
