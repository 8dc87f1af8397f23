#pragma once
#include <optional>
#include <string>
#include "engine/object/completion.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/popup.h"
#include "ui/widgets/first_moment.h"

// A word to the player, with one wide button, or a question, with yes and no:
//   Tell({.text = "&key.UI_common_notice5"});
//   if (co_await Asks({.text = "&key.UI_quit_game_tips_text"})) Leave();
// A second notice waits for the first.
struct NoticeWords {
  std::string title;  // none: the usual one
  std::string text;
  std::string ok, no;                   // on the buttons; none: the usual ones
  engine::Callback<void()> onOk, onNo;  // the cross is neither
  bool cross = true;
  bool top = false;  // above everything
};
void Tell(NoticeWords notice);
engine::Completion<bool> Asks(NoticeWords notice);  // the cross is a no

// All that a notice can be, for those that have a class of their own or change how they close. CloseCallback comes
// exactly once, however the notice goes.
struct NoticeUIData : UIViewParam {
  std::string TitleString;  // none: the usual one
  std::string DescString;
  engine::Callback<void()> OKCallback;
  std::optional<std::string> OKButtonText;  // none: the usual one
  bool HasCancelButton = false;             // yes and no, in place of one wide button
  engine::Callback<void()> CancelCallback;
  std::optional<std::string> CancelButtonText;
  bool HasCloseButton = true;
  engine::Callback<void()> CloseCallback;  // after that of the button
  bool closeForDefault = true;             // false: only the close button closes it
  bool IsLockSystemBack = false;           // the back key doesn't ask whether to leave the game meanwhile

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
  FirstMoment first_moment_;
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

// Above everything.
class TopNoticeController : public NoticeController {
 public:
  static constexpr Address<TopNoticeController> kAddress{"UINotice/Notice"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::TopNotice; }
};
// An earlier purchase is delivered.
class UnfulfilledPaymentsNoticeController : public NoticeController {
 public:
  static constexpr Address<UnfulfilledPaymentsNoticeController> kAddress{"UINotice/Notice"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::UnPaymentsNotice; }
};
// For texts with a player's name in them, which are shown as they are.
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
