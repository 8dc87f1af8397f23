#pragma once
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "modes/screw/play/screw_level.h"
#include "ui/popup.h"

// Lies in front of a screw board.
class ScrewFront : public UIView {
 public:
  static constexpr Address<ScrewFront> kAddress{"UIScrewMain/ScrewFront"};
  void OnViewOpen(ViewParam param) override;

 private:
  void Pause();
  Bound<engine::Label> level_{this, "Root/Header/LevelText"};
  Bound<engine::Button> pause_{this, "Root/Halt", &ScrewFront::Pause};
};

// How a level ends: won, lost, or left by the player if he means it.
enum class ScrewEnd : uint8_t { Won, Lost, Leaving };
void OpenScrewEnd(ScrewEnd end);

class ScrewEndPopup : public UIPopup {
 public:
  static constexpr Address<ScrewEndPopup> kAddress{"UIScrewMain/ScrewEnd"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;

 private:
  void OnClose();
  void OnButton();
  ScrewEnd end_ = ScrewEnd::Won;
  Bound<engine::Button> close_{this, "Root/CloseButton", &ScrewEndPopup::OnClose};
  Bound<engine::Button> button_{this, "Root/PlayButton", &ScrewEndPopup::OnButton};
  Bound<engine::Label> button_text_{this, "Root/PlayButton/Text"};
  Bound<engine::Label> title_{this, "Root/TitleText"};
  Bound<engine::Label> text_{this, "Root/Text"};
  Bound<engine::Image> icon_{this, "Root/Icon"};
};
