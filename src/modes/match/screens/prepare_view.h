#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "modes/match/screens/boost_slots.h"
#include "ui/popup.h"

struct UITMatchLevelPrepareViewParam : UIViewParam {
  explicit UITMatchLevelPrepareViewParam(bool isAutoShow = false, LobbyTurn turn = {})
      : UIViewParam(std::move(turn)), IsAutoShow(isAutoShow) {}
  bool IsAutoShow;  // opened by itself after a win
};

// The window before a main level: its boosters, what live events add to it, and the button that starts it.
class UITMatchLevelPrepareView : public UIPopup {
 public:
  static constexpr Address<UITMatchLevelPrepareView> kAddress{"UILobbyMain/UILevelPreparation"};
  static bool TryToOpen(bool isAuto, LobbyTurn turn = {});
  void OnViewOpen(ViewParam param) override;
  void OnPlay();

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &UITMatchLevelPrepareView::OnClose}; }

 private:
  void ShowHat();
  void ShowPanels();
  void OnClose();
  void OnHelp();
  engine::Task<> Start();
  engine::Own<BoostSlots> boosts_;
  bool isAutoShow_ = false, starts_ = false;
  Bound<engine::Label> title_{this, "Root/TitleText"};
  Bound<engine::Node> toys_{this, "Root/Toys"};
  Bound<engine::Node> hat_{this, "Root/GoldenHatGroup"};
  Bound<engine::Button> help_{this, "Root/GoldenHatGroup", &UITMatchLevelPrepareView::OnHelp};
  Bound<engine::Node> boostText_{this, "Root/BoostText"};
  Bound<engine::Node> slots_{this, "Root/Boosts"};
  Bound<engine::Node> clockHint_{this, "Root/ClockHint"};
  Bound<engine::Node> strips_{this, "Root/Strips"};
  Bound<engine::Node> plan_{this, "Root/Plan"};
  Bound<engine::Node> tag_{this, "Root/PlayButton/TagIcon"};
  Bound<engine::Label> tagText_{this, "Root/PlayButton/TagIcon/Text"};
  Bound<engine::Button> play_{this, "Root/PlayButton", &UITMatchLevelPrepareView::OnPlay};
  Bound<engine::Button> close_{this, "Root/CloseButton", &UITMatchLevelPrepareView::OnClose};
};

class UITMatchGoldenHatterHelp : public UIPopup {
 public:
  static constexpr Address<UITMatchGoldenHatterHelp> kAddress{"UILobbyMain/UILevelPuffHelp"};
  struct ViewParam : UIViewParam {
    engine::Callback<void()> OnPlayClick;
  };
  void OnViewOpen(::ViewParam param) override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &UITMatchGoldenHatterHelp::OnClose}; }

 private:
  void OnClose() { DoViewClose(); }
  void OnPlay();
  engine::Callback<void()> playNow_;
  Bound<engine::Node> stages_{this, "Root/Stages"};
  Bound<engine::Button> play_{this, "Root/PlayButton", &UITMatchGoldenHatterHelp::OnPlay};
  Bound<engine::Button> close_{this, "Root/CloseButton", &UITMatchGoldenHatterHelp::OnClose};
};
