#pragma once
#include "decoration/map/downloads.h"
#include "decoration/rules/town.h"
#include "ui/popup.h"

// Small windows of the home world.

// Says that the town is complete and that more is coming.
class UiWorldComingSoonNoticeController : public UIPopup {
 public:
  static constexpr Address<UiWorldComingSoonNoticeController> kAddress{"UIWorld/UIWorldComingSoonNotice"};

 private:
  void OnContinue() { DoViewClose(); }
  Bound<engine::Button> continue_{this, "Root/Button", &UiWorldComingSoonNoticeController::OnContinue};
};

struct NewAreaParam : UIViewParam {
  int32_t CurrentAreaId = 0, WillUnlcokAreaId = 0;  // the camera flies to the second; 0: it stays
};
// Says that an area has been unlocked.
class UiWorldNewAreaUnlockController : public UIPopup {
 public:
  static constexpr Address<UiWorldNewAreaUnlockController> kAddress{"UIWorld/UIWorldNewAreaUnlock"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;
  const char* OpenAudio() const override { return "sfx_ui_area_complete"; }

 private:
  void OnContinue();
  std::shared_ptr<NewAreaParam> param_;
  Bound<engine::Label> name_{this, "Root/AreaName"};
  Bound<engine::Button> continue_{this, "Root/Button", &UiWorldNewAreaUnlockController::OnContinue};
};

// Shows the download of an area's pictures.
class NoticeDownloadAreaController : public UIPopup {
 public:
  static constexpr Address<NoticeDownloadAreaController> kAddress{"UIWorld/NoticeDownloadArea"};
  void OnViewOpen(ViewParam param) override;
  // `closed` is called when the player closes the window, followed by `complete` if the pictures have been downloaded.
  void SetData(int32_t area, engine::Callback<void()> closed, engine::Callback<void()> complete, bool closeButton);

 private:
  void Refresh();
  void OnClose();
  int32_t area_ = 0;
  engine::Callback<void()> closed_, complete_;
  Bound<engine::Node> loading_{this, "Root/Loading"};
  Bound<engine::Button> confirm_{this, "Root/ConfirmButton", &NoticeDownloadAreaController::OnClose};
  Bound<engine::Button> close_{this, "Root/CloseButton", &NoticeDownloadAreaController::OnClose};
};

// Says that there are no stars left, and offers to play a level for more.
class NoticeLackOfKeyController : public UIPopup {
 public:
  static constexpr Address<NoticeLackOfKeyController> kAddress{"UIWorld/NoticeLackOfKey"};

 private:
  void OnPlay();
  Bound<engine::Button> play_{this, "Root/Button", &NoticeLackOfKeyController::OnPlay};
};

// Shows information above a building: its price, what it waits for, or only its name.
class UIWorldMainDialogInformationController : public engine::Component, public Binds {
 public:
  void Init(engine::Ref<DecoItem> building);
  void OnCreated() override;

 private:
  enum class State : uint8_t { Price = 1, Waits, Name, Downloading };
  void ShowState(State state);
  void OnChosen(const struct SelectItemEvent& event);
  void Recycle() { Destroy(engine::Ref<engine::Node>(node())); }
  engine::Ref<DecoItem> building_;
  Bound<engine::Label> name_{this, "BuildNameText"};
  Bound<engine::Node> price_{this, "DialogInformationState1"};
  Bound<engine::Label> amount_{this, "DialogInformationState1/Amount"};
  Bound<engine::Image> currency_{this, "DialogInformationState1/CurrencyImage"};
  Bound<engine::Label> desc_{this, "DialogInformationState2"};
  Bound<engine::Node> download_{this, "DialogInformationState4"};
};
