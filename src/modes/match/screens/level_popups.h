#pragma once
#include "core/enums/ads.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "modes/match/screens/boost_slots.h"
#include "modes/match/screens/losing_popup.h"
#include "ui/widgets/early_tap_filter.h"

// The windows of a level. While one is open the level stands still.

class UITMatchLevelPauseController : public UIPopup {
 public:
  static constexpr Address<UITMatchLevelPauseController> kAddress{"UITMatchMain/UISuspend"};
  void OnViewOpen(ViewParam param) override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &UITMatchLevelPauseController::OnClose}; }
  virtual void OnQuit();  // other kinds of levels ask in another way

 private:
  void Refresh();
  void OnMusic();
  void OnSound();
  void OnShock();
  void OnNotice();
  void OnClose() { DoViewClose(); }
  Bound<engine::Button> music_{this, "Root/Switches/Music", &UITMatchLevelPauseController::OnMusic};
  Bound<engine::Button> sound_{this, "Root/Switches/Sound", &UITMatchLevelPauseController::OnSound};
  Bound<engine::Button> shock_{this, "Root/Switches/Shock", &UITMatchLevelPauseController::OnShock};
  Bound<engine::Button> notice_{this, "Root/Switches/Notice", &UITMatchLevelPauseController::OnNotice};
  Bound<engine::Node> musicOff_{this, "Root/Switches/Music/Off"};
  Bound<engine::Node> soundOff_{this, "Root/Switches/Sound/Off"};
  Bound<engine::Node> shockOff_{this, "Root/Switches/Shock/Off"};
  Bound<engine::Node> noticeOff_{this, "Root/Switches/Notice/Off"};
  Bound<engine::Button> close_{this, "Root/CloseButton", &UITMatchLevelPauseController::OnClose};
  Bound<engine::Button> play_{this, "Root/PlayButton", &UITMatchLevelPauseController::OnClose};
  Bound<engine::Button> quit_{this, "Root/QuitButton", &UITMatchLevelPauseController::OnQuit};
  Bound<engine::Label> userText_{this, "Root/UserText"};
  Bound<engine::Label> versionText_{this, "Root/VersionText"};
};

class UITMatchLevelInterruptController : public LosingPopup {
 public:
  static constexpr Address<UITMatchLevelInterruptController> kAddress{"UITMatchMain/UISettlementInterrupt"};
  void OnViewOpen(ViewParam param) override;

 protected:
  LevelStop Reason() const override { return LevelStop::Left; }
  engine::Callback<void()> EmptyCloseAction() override { return {this, &UITMatchLevelInterruptController::OnStay}; }

 private:
  void OnStay() { DoViewClose(); }
  void OnQuit();
  Bound<engine::Button> close_{this, "Root/CloseButton", &UITMatchLevelInterruptController::OnStay};
  Bound<engine::Button> stay_{this, "Root/Buttons/StayButton", &UITMatchLevelInterruptController::OnStay};
  Bound<engine::Button> quit_{this, "Root/Buttons/QuitButton", &UITMatchLevelInterruptController::OnQuit};
};

// Opens when the time is up or the bar is full, and offers to continue the level.
class UITMatchContinueController : public LosingPopup {
 public:
  static constexpr Address<UITMatchContinueController> kAddress{"UITMatchMain/UIContinue"};
  struct Param : UIViewParam {
    explicit Param(LevelStop reason = LevelStop::Time) : reason(reason) {}
    LevelStop reason;
  };
  static ViewParam Sample() { return std::make_shared<Param>(); }
  void OnViewOpen(ViewParam param) override;

 protected:
  LevelStop Reason() const override { return reason_; }
  engine::Callback<void()> EmptyCloseAction() override { return {this, &UITMatchContinueController::OnGiveUp}; }

 private:
  void OnContinue();
  bool Pay();  // false: too few coins, so the shop opens
  void OnVideo();
  void OnGiveUp();
  void OnPaid();
  void GrowBy(float room);
  engine::Task<> LeaveRoom();
  void GoOn(const std::vector<int32_t>& items, const std::vector<int32_t>& counts);
  engine::Task<> ShowVideo();
  eAdReward Place() const;
  EarlyTapFilter earlyTaps_;
  LevelStop reason_ = LevelStop::Time;
  RowRef<TMatch::Revive> row_;
  bool free_ = false, lossesSeen_ = false, watching_ = false, over_ = false;
  Bound<engine::Label> title_{this, "Root/TitleText"};
  Bound<engine::Label> text_{this, "Root/Offer/Text"};
  Bound<engine::Node> cells_{this, "Root/Offer/Cells"};
  Bound<engine::Node> gift_{this, "Root/Offer/ReviveGift"};
  Bound<engine::Button> close_{this, "Root/CloseButton", &UITMatchContinueController::OnGiveUp};
  Bound<engine::Button> play_{this, "Root/PlayButton", &UITMatchContinueController::OnContinue};
  Bound<engine::Node> coin_{this, "Root/PlayButton/Row/Coin"};
  Bound<engine::Label> price_{this, "Root/PlayButton/Row/Price"};
  Bound<engine::Button> video_{this, "Root/ADButton", &UITMatchContinueController::OnVideo};
  Bound<engine::Node> brings_{this, "Root/ADButton/Brings"};
};

// All that a win brings has been granted before this opens.
class UITMatchWinController : public UIPopup {
 public:
  static constexpr Address<UITMatchWinController> kAddress{"UITMatchMain/UISettlementSuccess"};
  void OnViewOpen(ViewParam param) override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &UITMatchWinController::OnClose}; }
  const char* CloseAnimStateName() const override { return ""; }

 private:
  void OnClose();
  engine::Task<> ShowStars(int32_t stars);
  bool left_ = false;
  Bound<engine::Node> stars_{this, "Root/StarsGroup"};
  Bound<engine::Label> time_{this, "Root/InsideGroup/Time/TimeText"};
  Bound<engine::Node> cells_{this, "Root/InsideGroup/Cells"};
  Bound<engine::Node> won_{this, "Root/InsideGroup/Won"};
  Bound<engine::Button> play_{this, "Root/PlayButton", &UITMatchWinController::OnClose};
};

class UITMatchFailController : public UIPopup {
 public:
  static constexpr Address<UITMatchFailController> kAddress{"UITMatchMain/UISettlementFail"};
  void OnViewOpen(ViewParam param) override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &UITMatchFailController::OnHome}; }

 private:
  void OnRetry();
  void OnHome();
  EarlyTapFilter earlyTaps_;
  bool left_ = false;
  engine::Own<BoostSlots> boosts_;
  Bound<engine::Node> slots_{this, "Root/Boosts"};
  Bound<engine::Node> clockHint_{this, "Root/ClockHint"};
  Bound<engine::Node> lost_{this, "Root/Lost"};
  Bound<engine::Node> endless_{this, "Root/Heart/Endless"};
  Bound<engine::Label> text_{this, "Root/Text"};
  Bound<engine::Button> close_{this, "Root/CloseButton", &UITMatchFailController::OnHome};
  Bound<engine::Button> play_{this, "Root/PlayButton", &UITMatchFailController::OnRetry};
};
