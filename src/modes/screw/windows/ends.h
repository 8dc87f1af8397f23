#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "modes/match/screens/level_popups.h"
#include "modes/screw/play/screw_level.h"
#include "ui/lists/pageable.h"
#include "ui/widgets/early_tap_filter.h"

// The windows of a screw level: its pause, and its end.

class UILevelPausePopUp_ScrewGame : public UITMatchLevelPauseController {
 public:
  static constexpr Address<UILevelPausePopUp_ScrewGame> kAddress{"UIScrewMain/UISuspend"};

 protected:
  void OnQuit() override;

 private:
  void OnSettings();
  Bound<engine::Button> settings_{this, "Root/Settings", &UILevelPausePopUp_ScrewGame::OnSettings};
};

// Base class of windows in which the player can give up a level. Before that, they show what would be lost, page after
// page: first a page of their own, then one for each event.
class ScrewLosingPopup : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  bool ShowNextPage();  // false: all were seen; a double tap counts as one tap
  bool HasNextPage() const { return shown_ + 1 < pages_; }
  engine::Ref<ScrewLevel> level_;

 private:
  int32_t pages_ = 1, shown_ = 0;
  EarlyTapFilter pageTaps_;
  engine::Guard noBanner_;  // hides the banner if a race needs its room
  Bound<engine::Node> strip_{this, "Root/Pages/Strip"};
  Bound<engine::Node> standing_{this, "Root/Standing"};
};

// Asks whether the player wants to leave. Meanwhile the level goes on, and so does its clock.
class UIConfirmLeaveLevelPopup_ScrewGame : public ScrewLosingPopup {
 public:
  static constexpr Address<UIConfirmLeaveLevelPopup_ScrewGame> kAddress{"UIScrewMain/UIScrewGame_ConfirmLeaveLevel"};
  void OnViewOpen(ViewParam param) override;

 private:
  void OnLeave();
  engine::Guard clock_;
  Bound<engine::Node> life_{this, "Root/Pages/Strip/Own/LoseLifeGroup"};
  Bound<engine::Node> free_{this, "Root/Pages/Strip/Own/InfiniteLifeGroup"};
  Bound<engine::Label> text_{this, "Root/Pages/Strip/Own/Text"};
  Bound<engine::Button> stay_{this, "Root/Buttons/StayButton", &UIConfirmLeaveLevelPopup_ScrewGame::DoViewClose};
  Bound<engine::Button> leave_{this, "Root/Buttons/ExitButton", &UIConfirmLeaveLevelPopup_ScrewGame::OnLeave};
};

// Opens when the level is lost. It can be continued for coins, or for free by buying one of the offers below.
class UIKeepPlayingPopup_ScrewGame : public ScrewLosingPopup {
 public:
  static constexpr Address<UIKeepPlayingPopup_ScrewGame> kAddress{"UIScrewMain/UIScrewGame_KeepPlayingPopup"};
  void OnViewOpen(ViewParam param) override;
  void OnViewUpdate(float delta) override;
  const char* OpenAudio() const override { return "screw_level_fail"; }

 private:
  void AddOffers(LevelFailReason reason);
  void ShowDots(int32_t page);
  void OnPlayOn();
  void OnClose();
  void GiveUp();
  void OnPaid();
  EarlyTapFilter earlyTaps_;
  bool free_ = false, hopeless_ = false, over_ = false;
  int32_t offers_ = 0, way_ = 1;
  float since_ = 0;
  Bound<engine::Label> title_{this, "Root/TitleText"};
  Bound<engine::Image> icon_{this, "Root/Pages/Strip/Own/Icon"};
  Bound<engine::Label> brings_{this, "Root/Pages/Strip/Own/Icon/BringsText"};
  Bound<engine::Label> text_{this, "Root/Pages/Strip/Own/Text"};
  Bound<engine::Node> carousel_{this, "Root/Offers"};
  Bound<engine::Node> cells_{this, "Root/Offers/List/Viewport/Content"};
  Bound<engine::Node> dots_{this, "Root/Offers/Dots"};
  Bound<engine::Button> close_{this, "Root/CloseButton", &UIKeepPlayingPopup_ScrewGame::OnClose};
  Bound<engine::Button> play_{this, "Root/KeepingButton", &UIKeepPlayingPopup_ScrewGame::OnPlayOn};
  Bound<engine::Label> playText_{this, "Root/KeepingButton/Row/Text"};
  Bound<engine::Node> coin_{this, "Root/KeepingButton/Row/Coin"};
  Bound<engine::Label> price_{this, "Root/KeepingButton/Row/CoinNumberText"};
  engine::Ref<UIPageable> pager_;
};

class UITryAgainPopup_ScrewGame : public UIPopup {
 public:
  static constexpr Address<UITryAgainPopup_ScrewGame> kAddress{"UIScrewMain/UIScrewGame_TryAgain"};
  void OnViewOpen(ViewParam param) override;

 private:
  void OnTryAgain();
  void OnClose();
  EarlyTapFilter earlyTaps_;
  bool over_ = false;
  Bound<engine::Label> title_{this, "Root/TitleText"};
  Bound<engine::Node> life_{this, "Root/Life/LoseLifeGroup"};
  Bound<engine::Node> free_{this, "Root/Life/InfiniteLifeGroup"};
  Bound<engine::Button> again_{this, "Root/ExitButton", &UITryAgainPopup_ScrewGame::OnTryAgain};
  Bound<engine::Button> close_{this, "Root/CloseButton", &UITryAgainPopup_ScrewGame::OnClose};
};

// All that a win brings has been granted before this opens.
class UIScrewWinPopup_ScrewGame : public UIPopup {
 public:
  static constexpr Address<UIScrewWinPopup_ScrewGame> kAddress{"UIScrewMain/UIScrewGame_Win"};
  void OnViewOpen(ViewParam param) override;
  const char* OpenAudio() const override { return "screw_level_win"; }

 private:
  engine::Task<> ShowProgress(int32_t won);
  void OnContinue();
  bool over_ = false;
  engine::Guard noBanner_;
  Bound<engine::Label> level_{this, "Root/LevelText"};
  Bound<engine::Node> cells_{this, "Root/Cells"};
  Bound<engine::Node> standing_{this, "Root/Standing"};
  Bound<engine::Slider> progress_{this, "Root/Progress"};
  Bound<engine::Image> feature_{this, "Root/Progress/FeatureIcon"};
  Bound<engine::Label> progressText_{this, "Root/Progress/UnlockFeatureProgressText"};
  Bound<engine::Button> continue_{this, "Root/GetButton", &UIScrewWinPopup_ScrewGame::OnContinue};
};
