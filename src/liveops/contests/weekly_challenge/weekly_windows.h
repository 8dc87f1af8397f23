#pragma once
#include "core/enums/guide.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "engine/ui/graphic.h"
#include "liveops/contests/weekly_challenge/weekly_challenge.h"
#include "lobby/lobby_entry.h"
#include "ui/popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/widgets/countdown.h"

// The windows of a week's ladder and its gauge in the lobby. Each ladder derives its own and says what it looks like.
struct WeeklyLook {
  WeeklyLadder& (*week)();
  const ViewKind &ladder, &help, &prize;  // windows
  GuideTargetType gauge;
  void (*tellTap)(int32_t step);  // to the statistics
  const char *locked, *next;      // texts: opens at level %s, all done
};

std::string WeeklyPicture(int32_t item);  // of what is gathered or given

class WeeklyWindow : public UIPopup {
 protected:
  virtual const WeeklyLook& Look() const = 0;
  WeeklyLadder& Week() const { return Look().week(); }
  int64_t EndOfWeek() const;
  engine::Callback<void()> EmptyCloseAction() override { return {this, &WeeklyWindow::OnClose}; }
  void OnClose() { DoViewClose(); }
};

// All steps, how full the present one is, and above them what they lead to.
class WeeklyLadderWindow : public WeeklyWindow {
 public:
  void OnViewOpen(ViewParam param) override;

 private:
  void OnHelp();
  CellContainerWrapper<RewardSlot> steps_;
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<engine::Slider> bar_{this, "Root/Bar"};
  Bound<engine::Label> count_{this, "Root/Bar/Text"};
  Bound<engine::Node> steps_node_{this, "Root/Steps"};
  Bound<engine::Node> prize_{this, "Root/Prize"};
  Bound<engine::Button> help_{this, "Root/HelpButton", &WeeklyLadderWindow::OnHelp};
};

struct WeeklyChallengeViewParam : UIViewParam {
  int64_t at = 0;                  // a time in the week whose prize is shown
  bool disableUnlockText = false;  // he has unlocked it long since
};
// What a week leads to, for those who can't climb it yet.
class WeeklyPrizeWindow : public WeeklyWindow {
 public:
  static ViewParam Sample() { return std::make_shared<WeeklyChallengeViewParam>(); }
  void OnViewOpen(ViewParam param) override;

 private:
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<engine::Node> prize_{this, "Root/Prize"};
  Bound<engine::Label> tips_{this, "Root/TipsText"};
  Bound<engine::Button> continue_{this, "Root/ContinueButton", &WeeklyPrizeWindow::OnClose};
};

// Beside the level button: how full the present step is, and its gift. On the week's last day how long it lasts.
class WeeklyGauge : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual const WeeklyLook& Look() const = 0;
  WeeklyLadder& Week() const { return Look().week(); }
  bool Shown() override { return true; }
  LobbyFace Face() override;
  int32_t TakeGained() override;
  std::string Text() const;
  void OnTap() override;
  void OnLockedTap() override;
  Bound<engine::Image> icon_{this, "Icon"};  // of what is gathered

 private:
  void FlyIn(int32_t count);
  void ShowPrize(int64_t later, bool unlocked);
};
