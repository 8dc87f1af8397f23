#pragma once
#include <string_view>
#include <vector>
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text_input.h"
#include "ui/popup.h"
#include "ui/widgets/early_tap_filter.h"

// The player's chat with the support. If there is no new answer, a robot greets the player and answers common
// questions.
class ContactUsController : public UIPopup {
 public:
  static constexpr Address<ContactUsController> kAddress{"UIContactUs/ContactUs"};
  static constexpr int32_t MaxInputLength = 2000;
  void OnViewOpen(ViewParam param) override;

 protected:
  // A tap that was only meant to close the keyboard doesn't discard what the player has typed.
  engine::Callback<void()> EmptyCloseAction() override {
    return {this, [this] {
              if (inputField_->Text().empty()) DoViewClose();
            }};
  }

 private:
  engine::Task<> ReloadUI();
  engine::Task<> Send();
  engine::Task<> ReportQuestion(int32_t question);
  engine::Ref<engine::Node> AddCell(const char* address, std::string_view text, uint64_t at);
  void AddMine(std::string_view text, uint64_t at);
  engine::Ref<engine::Node> AddReply(std::string_view text, uint64_t at);
  void AnswerWith(int32_t entry);
  void Ask(int32_t question);
  void RefreshMail();
  void OnChangeInputField(const std::string& text);
  void OnClickSendButton() { Send().Detach(); }
  void OnClickBindMail();
  void GotoScrollviewEnd();

  std::vector<engine::Ref<engine::Node>> questions_;  // groups of questions; only the last one can be tapped
  EarlyTapFilter sent_;                               // the second tap of a double tap has nothing to send
  Bound<engine::Button> closeButton_{this, "CloseButton", &ContactUsController::DoViewClose};
  Bound<engine::Button> sendButton_{this, "UpgradeButton", &ContactUsController::OnClickSendButton};
  Bound<engine::Button> bindMailButton_{this, "BindMailButton", &ContactUsController::OnClickBindMail};
  Bound<engine::Node> mailTxtRoot_{this, "MailText"};
  Bound<engine::Label> mailTxt_{this, "Root/Mail/MailText/Text"};
  Bound<engine::ScrollView> scrollView_{this, "Scroll View"};
  Bound<engine::Node> content_{this, "Content", "Viewport"};
  Bound<engine::TextInput> inputField_{this, "InputField"};
  Bound<engine::Label> inputTextLengthText_{this, "LengthText"};
};
