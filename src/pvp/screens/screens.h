#pragma once
#include <array>
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "modes/match/screens/low_space_tag.h"
#include "pvp/duel/duel.h"
#include "pvp/event/duel_event.h"
#include "ui/popup.h"
#include "ui/widgets/early_tap_filter.h"

// Shows a player in the "Head" and "Name" below a node.
void ShowDuelist(engine::Ref<engine::Node> place, const MatchInfo& info);

// The screen above both boards: the players, the toys that each still has to find, the clock, and the player's
// boosters.
class UIPVPMainController : public UIView {
 public:
  static constexpr Address<UIPVPMainController> kAddress{"Activities/PvP/UIPvPMain"};
  void OnViewOpen(ViewParam param) override;
  void OnViewUpdate(float delta) override;
  void ShowFailed(SystemMgrType side);  // marks the side whose bar is full
  void SetWatching();                   // the player can't do anything in the duel any more
  engine::Ref<engine::Node> HeadOf(SystemMgrType side) const;
  engine::Ref<engine::Node> ButtonOf(ItemType booster) const;

 private:
  struct Goal {
    int32_t toy = 0, left = 0;
    engine::Ref<engine::Node> card;
  };
  struct Side {
    DuelSide* side = nullptr;
    engine::Ref<engine::Node> place;
    std::vector<Goal> goals;
  };
  void Follow(SystemMgrType which, DuelSide& side, engine::Ref<engine::Node> place);
  void ShowGoals(SystemMgrType which);
  void ArrangeGoals(Side& side, float seconds);
  void ShowWork(SystemMgrType which, ItemType booster, bool works);
  void ShowStock();
  void ShowTime();
  void OnBooster(size_t place);
  void OnQuitClicked();

  engine::Ref<Duel> duel_;
  engine::Own<LowSpaceTag> lowSpace_;
  std::array<Side, 2> sides_;
  int32_t shownSeconds_ = -1;
  std::array<EarlyTapFilter, 3> used_;  // one for each booster
  bool watches_ = false;
  Bound<engine::Node> field_{this, "Field"};
  Bound<engine::Node> goal_{this, "Field/TaskItem"};
  Bound<engine::Node> offline_{this, "Field/OtherHead/OffLine"};
  Bound<engine::Node> boosters_{this, "Field/Prop"};
  Bound<engine::Node> tag_{this, "Field/TagGroup"};
  Bound<engine::Node> clock_{this, "Field/TimeGroup"};
  Bound<engine::Label> time_{this, "Field/TimeGroup/TimeText"};
  Bound<engine::Node> failed_[2]{{this, "Field/OneFailed"}, {this, "Field/OtherFailed"}};
  Bound<engine::Button> back_{this, "Field/Back", &UIPVPMainController::OnQuitClicked};
};

// Shows both players until their boards are ready. Then their heads fly to their places.
class PVPLoadingView : public UIPopup {
 public:
  static constexpr Address<PVPLoadingView> kAddress{"Activities/PvP/UIPvPMatchSuccess"};
  void OnViewOpen(ViewParam param) override;
  void OnViewUpdate(float delta) override;
  const char* OpenAudio() const override { return ""; }
  const char* CloseAnimStateName() const override { return ""; }
  engine::Task<> DoHeadFlyAndClose();

 private:
  float time_ = 0;
  Bound<engine::Node> own_{this, "Root/My"};
  Bound<engine::Node> other_{this, "Root/Other"};
  Bound<engine::Label> text_{this, "Root/TipConneting"};
};

// Counts down from three. It closes when the duel begins; the "Go!" that remains for a moment lets touches pass.
class UIPVPCountdownView : public UIPopup {
 public:
  static constexpr Address<UIPVPCountdownView> kAddress{"Activities/PvP/UIPvPCountDown"};
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;
  const char* OpenAudio() const override { return ""; }
  const char* CloseAnimStateName() const override { return ""; }

 private:
  engine::Task<> Count();
  void Beat();
  engine::RunningTask counts_;
  Bound<engine::Label> number_{this, "Root/Number"};
};

struct UIPVPResultViewParam : UIViewParam {
  UIPVPResultViewParam(bool p1Win, bool p2Win, bool otherLeft = false)
      : p1Win(p1Win), p2Win(p2Win), otherLeft(otherLeft) {}
  bool p1Win, p2Win;  // neither: a draw
  bool otherLeft;     // the opponent has given up
};
// Shows the result. Prizes have already been booked.
class UIPVPResultPopup : public UIPopup {
 public:
  static constexpr Address<UIPVPResultPopup> kAddress{"Activities/PvP/UIPvPResult"};
  static ViewParam Sample() { return std::make_shared<UIPVPResultViewParam>(true, false, true); }
  void OnViewOpen(ViewParam param) override;

 private:
  engine::Task<> ShowCoins(bool won);
  void OnContinue();
  Bound<engine::Node> own_{this, "Root/My"};
  Bound<engine::Node> other_{this, "Root/Other"};
  Bound<engine::Label> title_{this, "Root/TitleText"};
  Bound<engine::Image> ribbon_{this, "Root/Ribbon"};
  Bound<engine::Node> glow_{this, "Root/Glow"};
  Bound<engine::Node> left_{this, "Root/LeftText"};
  Bound<engine::Button> continue_{this, "Root/ContinueButton", &UIPVPResultPopup::OnContinue};
};

// Opens when the player's bar is full but the opponent still plays: the player may watch.
class UIPVPLoseNotify : public UIPopup {
 public:
  static constexpr Address<UIPVPLoseNotify> kAddress{"Activities/PvP/UIPvPNoticeFailed"};

 private:
  void OnWatch();
  void OnLeave();
  EarlyTapFilter earlyTaps_;  // the window opens while the player is tapping toys
  Bound<engine::Button> watch_{this, "Root/YesButton", &UIPVPLoseNotify::OnWatch};
  Bound<engine::Button> leave_{this, "Root/NoButton", &UIPVPLoseNotify::OnLeave};
};
class UIPVPLeavePopup : public UIPopup {
 public:
  static constexpr Address<UIPVPLeavePopup> kAddress{"Activities/PvP/UIPvPNoticeLeave"};
  void OnViewOpen(ViewParam param) override;

 private:
  void OnLeave();
  void OnClose() { DoViewClose(); }
  EarlyTapFilter earlyTaps_;  // the button that opens it is near the toys
  Bound<engine::Label> coins_{this, "Root/Price/Text"};
  Bound<engine::Button> leave_{this, "Root/LeaveButton", &UIPVPLeavePopup::OnLeave};
  Bound<engine::Button> stay_{this, "Root/StayButton", &UIPVPLeavePopup::OnClose};
};
