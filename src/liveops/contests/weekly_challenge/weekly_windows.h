#pragma once
#include "core/enums/guide.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "engine/ui/graphic.h"
#include "engine/ui/scroll_view.h"
#include "liveops/contests/weekly_challenge/weekly_challenge.h"
#include "lobby/lobby_entry.h"
#include "ui/popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/widgets/countdown.h"

// Describes the windows of a weekly challenge and its gauge in the lobby. Each challenge derives its own classes, which
// return its WeeklyLook.
struct WeeklyLook {
  WeeklyLadder& (*week)();
  const ViewKind &ladder, &help, &prize;  // windows
  GuideTargetType gauge;
  void (*tellTap)(int32_t step);  // reports a tap to the statistics
  const char *locked, *next;      // texts: "opens at level %s" and "all done"
};

bool DoublesItems(int32_t gift);          // for some time, levels then contain more of the items to gather
std::string WeeklyPicture(int32_t item);  // for a gift that doubles the items to gather, the picture of those

class WeeklyWindow : public UIPopup {
 protected:
  virtual const WeeklyLook& Look() const = 0;
  WeeklyLadder& Week() const { return Look().week(); }
  int64_t EndOfWeek() const;
  engine::Callback<void()> EmptyCloseAction() override { return {this, &WeeklyWindow::OnClose}; }
  void OnClose() { DoViewClose(); }
};

// Shows all steps, how full the present one is, and above them the main prize.
class WeeklyLadderWindow : public WeeklyWindow {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual void Show();  // shows the present week

 private:
  void OnWeekOver();
  void OnHelp();
  CellContainerWrapper<RewardSlot> steps_;
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<engine::Slider> bar_{this, "Root/Bar"};
  Bound<engine::Label> count_{this, "Root/Bar/Text"};
  Bound<engine::ScrollView> list_{this, "Root/Steps"};
  Bound<engine::Node> prize_{this, "Root/Prize"};
  Bound<engine::Button> help_{this, "Root/HelpButton", &WeeklyLadderWindow::OnHelp};
};

struct WeeklyChallengeViewParam : UIViewParam {
  int64_t at = 0;                  // server time in the week whose prize is shown
  bool disableUnlockText = false;  // the player has already unlocked the challenge
};
// Shows the main prize: of this week to players who haven't unlocked the challenge yet, and of the next one to those
// who have filled all steps.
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

// Stands beside the level button, and shows how full the present step is, its gift, and the time left.
class WeeklyGauge : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual const WeeklyLook& Look() const = 0;
  WeeklyLadder& Week() const { return Look().week(); }
  bool Shown() override { return true; }
  LobbyFace Face() override;
  int32_t TakeGained() override;
  static constexpr float kFills = 1.6f;  // seconds in which the player sees the gauge full, before its gift is shown
  void OnGiftShown();                    // lets the gauge go on to the next gift
  engine::Task<bool> InSight(float seconds);
  std::string Text() const;
  void OnTap() override;
  void OnLockedTap() override;
  void ShowTime(std::string_view left);  // empty: hides it
  void ShowGift(LobbyFace& face, const ItemData& gift);
  Bound<engine::Image> icon_{this, "Icon"};  // the item to gather

 private:
  engine::Task<> FlyIn(int32_t count);
  void ShowPrize(int64_t later, bool unlocked);
  ItemData gift_;  // the gift of a full step, until OnGiftShown(); id 0: none
  Bound<engine::Label> amount_{this, "Next/Text"};
  Bound<engine::Label> left_{this, "Left/Text"};
};
