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
  void OnViewUpdate(float delta) override;
  void Pause();
  void Refresh();
  void OnBooster(size_t kind);
  void PutHammerAway();
  void OnAddSlot();
  Bound<engine::Node> row_{this, "Root/Boosters"};
  Bound<engine::Node> hammer_{this, "Root/Hammer"};
  Bound<engine::Button> away_{this, "Root/Hammer/ButtonClose", &ScrewFront::PutHammerAway};
  Bound<engine::Button> add_slot_{this, "Root/AddSlot", &ScrewFront::OnAddSlot};
  engine::Task<> Announce();
  Bound<engine::Label> level_{this, "Root/Header/LevelText"};
  int32_t shown_seconds_ = -1;
  Bound<engine::Node> clock_{this, "Root/Timer"};
  Bound<engine::Label> time_{this, "Root/Timer/TimerText"};
  Bound<engine::Node> hard_{this, "Root/Hard"};
  Bound<engine::Node> guide_{this, "Root/Guide"};
  Bound<engine::Label> guide_text_{this, "Root/Guide/Tip"};
  Bound<engine::Button> pause_{this, "Root/Halt", &ScrewFront::Pause};
};

// How a level ends: won, lost, or left by the player if he means it.
enum class ScrewEnd : uint8_t { Won, Lost, Leaving, News };
void OpenScrewEnd(ScrewEnd end);
void OpenScrewNews(int32_t level);  // what this level is the first to have, if there is something

class ScrewEndPopup : public UIPopup {
 public:
  static constexpr Address<ScrewEndPopup> kAddress{"UIScrewMain/ScrewEnd"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;

 private:
  void OnClose();
  void OnButton();
  void OnContinue();
  ScrewEnd end_ = ScrewEnd::Won;
  bool Over() const { return end_ == ScrewEnd::Won || end_ == ScrewEnd::Lost; }
  Bound<engine::Button> close_{this, "Root/CloseButton", &ScrewEndPopup::OnClose};
  Bound<engine::Button> button_{this, "Root/PlayButton", &ScrewEndPopup::OnButton};
  Bound<engine::Button> continue_{this, "Root/ContinueButton", &ScrewEndPopup::OnContinue};
  Bound<engine::Label> price_{this, "Root/ContinueButton/Row/Price"};
  Bound<engine::Label> button_text_{this, "Root/PlayButton/Text"};
  Bound<engine::Label> title_{this, "Root/TitleText"};
  Bound<engine::Label> text_{this, "Root/Text"};
  Bound<engine::Image> icon_{this, "Root/Icon"};
};
