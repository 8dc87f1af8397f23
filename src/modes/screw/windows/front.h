#pragma once
#include <array>
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "modes/match/level_lists.h"
#include "modes/screw/play/boosters.h"
#include "ui/view.h"
#include "ui/widgets/early_tap_filter.h"

class ScrewLevel;
struct IAPSuccessEvent;

// The screen in front of a screw board: the level, the clock, the boosters, and the pause button.
class ScrewFront : public UIView {
 public:
  static constexpr Address<ScrewFront> kAddress{"UIScrewMain/ScrewFront"};
  void OnViewOpen(ViewParam param) override;
  void ShowClock();  // shows the clock instead of the level's name
  engine::Ref<engine::Node> ClockPlace() const { return alarm_.get(); }
  engine::Ref<engine::Node> ButtonOf(BoosterType type) const;
  void ShowTip(const LevelPanel& panel);

 private:
  void OnViewUpdate(float delta) override;
  void FollowBoard(const ScrewLevel& level);
  void WriteLevel();
  void Refresh();
  void OnBooster(size_t kind);
  void OnSale(const IAPSuccessEvent& sale);
  engine::Task<> CountUp(size_t kind);
  void PutHammerAway();
  void OnAddSlot();
  void OnPause();
  void OnPutAway(bool away);
  void MakeRoomForBanner();

  int32_t shownSeconds_ = -1;
  float sinceHop_ = 0;
  std::array<int64_t, 3> stock_{};  // as shown
  std::array<bool, 3> counts_{};    // still counting up to the real stock
  std::array<EarlyTapFilter, 3> used_;
  engine::Guard banner_;
  Bound<engine::Node> row_{this, "Root/Boosters"};
  Bound<engine::Node> hammer_{this, "Root/Hammer"};
  Bound<engine::Button> away_{this, "Root/Hammer/ButtonClose", &ScrewFront::PutHammerAway};
  Bound<engine::Button> addSlot_{this, "Root/AddSlot", &ScrewFront::OnAddSlot};
  Bound<engine::Node> header_{this, "Root/Header"};
  Bound<engine::Label> level_{this, "Root/Header/LevelText"};
  Bound<engine::Node> hard_{this, "Root/HardTextGroup"};
  Bound<engine::Label> hardText_{this, "Root/HardTextGroup/HardText"};
  Bound<engine::Node> clock_{this, "Root/Timer"};
  Bound<engine::Slider> progress_{this, "Root/Timer/TimerProgress"};
  Bound<engine::Label> time_{this, "Root/Timer/TimerText"};
  Bound<engine::Node> alarm_{this, "Root/Timer/AlarmClock"};
  Bound<engine::Node> guide_{this, "Root/Guide"};
  Bound<engine::Label> guideText_{this, "Root/Guide/Tip"};
  Bound<engine::Node> tips_{this, "Root/Tips"};
  Bound<engine::Button> pause_{this, "Root/Halt", &ScrewFront::OnPause};
};
