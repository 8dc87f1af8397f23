#pragma once
#include <optional>
#include <string>
#include "engine/object/completion.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/popup.h"
#include "ui/widgets/early_tap_filter.h"

// Shows the player a message with one wide button, or a question with yes and no:
//   OpenNotice({.text = "&key.UI_common_notice5"});
//   if (co_await Confirm({.text = "&key.UI_quit_game_tips_text"})) Leave();
// A second notice waits until the first one is closed.
struct NoticeWords {
  std::string title;  // empty: the default one
  std::string text;
  std::string ok, no;                   // on the buttons; empty: the default texts
  engine::Callback<void()> onOk, onNo;  // the cross calls neither
  bool cross = true;
  bool top = false;  // shown above everything else
};
void OpenNotice(NoticeWords notice);
engine::Completion<bool> Confirm(NoticeWords notice);  // the cross counts as no

// All settings of a notice, for notices that have their own class or change how they close. CloseCallback is called
// exactly once, however the notice ends.
struct NoticeUIData : UIViewParam {
  std::string TitleString;  // empty: the default one
  std::string DescString;
  engine::Callback<void()> OKCallback;
  std::optional<std::string> OKButtonText;  // nullopt: the default one
  bool HasCancelButton = false;             // yes and no instead of one wide button
  engine::Callback<void()> CancelCallback;
  std::optional<std::string> CancelButtonText;
  bool HasCloseButton = true;
  engine::Callback<void()> CloseCallback;  // called after the callback of the button
  bool closeForDefault = true;             // false: only the close button closes it
  bool IsLockSystemBack = false;           // while it is open, the back key does nothing

  void OnNotOpened(const ViewKind& kind, const ViewParam& self) override;
};

class NoticeController : public UIPopup {
 public:
  static constexpr Address<NoticeController> kAddress{"UINotice/Notice"};
  static ViewParam Sample();
  UIViewLayer ViewLayer() const override { return UIViewLayer::Notice; }
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;
  static inline bool IsLockSystemBack = false;

 protected:
  std::shared_ptr<NoticeUIData> data_;

 private:
  friend class LanguageNoticeController;
  void OnOK();
  void OnCancel();
  void OnClose() { DoViewClose(); }
  EarlyTapFilter earlyTaps_;
  Bound<engine::Button> closeButton_{this, "CloseButton", &NoticeController::OnClose};
  Bound<engine::Button> cancelButton_{this, "NoButton", &NoticeController::OnCancel};
  Bound<engine::Button> oKButton_{this, "YesButton", &NoticeController::OnOK};
  Bound<engine::Button> wholeOKButton_{this, "OKButton", &NoticeController::OnOK};
  Bound<engine::Label> titleText_{this, "TitleText"};
  Bound<engine::Label> descText_{this, "TipsText"};
  Bound<engine::Label> cancelButtonText_{this, "Root/ButtonGroup/NoButton/Text"};
  Bound<engine::Label> oKButtonText_{this, "Root/ButtonGroup/YesButton/Text"};
  Bound<engine::Label> wholeOKButtonText_{this, "Root/ButtonGroup/OKButton/Text"};
};

// A notice that is shown above everything else.
class TopNoticeController : public NoticeController {
 public:
  static constexpr Address<TopNoticeController> kAddress{"UINotice/Notice"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::TopNotice; }
};
// Says that an earlier purchase has arrived.
class UnfulfilledPaymentsNoticeController : public NoticeController {
 public:
  static constexpr Address<UnfulfilledPaymentsNoticeController> kAddress{"UINotice/Notice"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::UnPaymentsNotice; }
};
// For texts that contain a player's name.
class NoticeContainNameController : public NoticeController {
 public:
  static constexpr Address<NoticeContainNameController> kAddress{"UINotice/NoticeContainName"};
};

namespace CommonUtils {
void OpenCommonConfirmWindow(std::shared_ptr<NoticeUIData> data, bool topLayer = false);
}

struct LanguageNoticeUIData : NoticeUIData {
  std::string OkButtonFont, CancelButtonFont, DescFont, TitleFont;  // languages of the texts; empty: the game's
};
// Asks whether the player would rather have the game in the language of the device.
class LanguageNoticeController : public NoticeController {
 public:
  static constexpr Address<LanguageNoticeController> kAddress{"UINotice/Notice"};
  void OnViewOpen(ViewParam param) override;
};
