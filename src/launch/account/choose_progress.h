#pragma once
#include <string>
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/text_input.h"
#include "storage/profile_service.h"
#include "ui/popup.h"

// What the player is shown of a save before choosing it. Missing values count as 0.
struct ChooseProgressData {
  explicit ChooseProgressData(const std::string& json);
  double Time = 0;  // of the last change, in ms since 1970
  int32_t Level = 0, ScrewLevel = 0, CoinNum = 0;
  bool IsMixGame = false;  // the player has won a level of the screw puzzle, too
};

struct UIChooseProgressViewParam : UIViewParam {
  StorageProfile profile;  // from the server
};

// Lets the player choose which progress to keep, after it has changed both on this device and on the server. The player
// can't close the window in any other way.
class ChooseProgressController : public UIPopup {
 public:
  static constexpr Address<ChooseProgressController> kAddress{"UIChooseProgress/ChooseProgress"};
  static ViewParam Sample();
  static void Open(const StorageProfile& serverProfile);
  static inline bool IsOpenWindow = false;  // also true while such a choice must not be offered
  // Returns which progress is ahead: 1 local level, 2 local screw level, 3 and 4 the same on the server; 0: none.
  static int WhichDataBest(const ChooseProgressData& local, const ChooseProgressData& server);

  UIViewLayer ViewLayer() const override { return UIViewLayer::ChooseProgress; }
  const char* OpenAudio() const override { return ""; }
  const char* CloseAudio() const override { return ""; }
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

 private:
  void ShowSide(const char* side, const ChooseProgressData& data, bool mix, bool level, bool screws);
  void OnClickServerButton() { Confirm(true); }
  void OnClickLocalButton() { Confirm(false); }
  void Confirm(bool useServer);
  StorageProfile serverProfile_;
  Bound<engine::Button> server_{this, "Root/Progress1/Button", &ChooseProgressController::OnClickServerButton};
  Bound<engine::Button> serverGreen_{this, "Root/Progress1/ButtonGreen",
                                     &ChooseProgressController::OnClickServerButton};
  Bound<engine::Button> local_{this, "Root/Progress2/Button", &ChooseProgressController::OnClickLocalButton};
  Bound<engine::Button> localGreen_{this, "Root/Progress2/ButtonGreen", &ChooseProgressController::OnClickLocalButton};
};

// Asks the player to confirm by typing a short code, because the other progress will be lost for good.
class UiChooseTipController : public UIPopup {
 public:
  static constexpr Address<UiChooseTipController> kAddress{"UIChooseProgress/UIChooseTip"};
  static constexpr const char* ConfirmString = "111";
  struct Data : UIViewParam {
    StorageProfile serverProfile;
    bool useServer = false;
  };
  UIViewLayer ViewLayer() const override { return UIViewLayer::ChooseProgress; }
  void OnViewOpen(ViewParam param) override;

 private:
  void OnTextFieldTextChanged(const std::string& text);
  void OnCancelButtonClick() { DoViewClose(); }
  void OnConfirmButtonClick();
  std::shared_ptr<Data> data_;
  Bound<engine::TextInput> input_{this, "Root/ContentGroup/InputField"};
  Bound<engine::Node> grey_{this, "Root/ContentGroup/ButtonGroup/ConfirmGreyButton"};
  Bound<engine::Button> confirm_{this, "Root/ContentGroup/ButtonGroup/ConfirmButton",
                                 &UiChooseTipController::OnConfirmButtonClick};
  Bound<engine::Button> cancel_{this, "Root/ContentGroup/ButtonGroup/CancelButton",
                                &UiChooseTipController::OnCancelButtonClick};
};
