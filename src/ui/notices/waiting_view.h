#pragma once
#include "engine/object/guard.h"
#include "engine/ui/graphic.h"
#include "ui/view.h"

struct WaittingViewParam : UIViewParam {
  float seconds = 30;                            // then it closes by itself
  float delayTimes = 0;                          // invisible so long, so that quick answers show nothing
  engine::Callback<void(bool replaced)> finish;  // once, when this request ends

  void OnNotOpened(const ViewKind&, const ViewParam&) override { finish(false); }
};

// Keeps the player from tapping while something is under way, in real time.
//   Guard waits = WaittingView::Hold(30);
// A request by Open takes the place of the one before; Close ends it, and leaves those who hold the window alone.
class WaittingView : public UIView {
 public:
  static constexpr Address<WaittingView> kAddress{"UIWaiting/UIWaiting"};
  static ViewParam Sample() { return std::make_shared<WaittingViewParam>(); }
  static void Open(float seconds, engine::Callback<void(bool)> finish = nullptr, float delayTimes = 0);
  static void Close();
  // It stays until all who hold it have let go or had their seconds. What is over before `after` shows nothing.
  static engine::Guard Hold(float seconds, float after = 0);

  UIViewLayer ViewLayer() const override { return UIViewLayer::Waiting; }
  void OnViewOpen(ViewParam param) override;
  void OnViewUpdate(float deltaTime) override;
  engine::Task<> OnViewClose() override;
  void Reset(std::shared_ptr<WaittingViewParam> param);

 protected:
  static void Request(const ViewKind& kind, float seconds, engine::Callback<void(bool)> finish, float delayTimes);

 private:
  void Begin(std::shared_ptr<WaittingViewParam> param);
  void Show(bool visible);
  engine::Task<> DelayClose();
  void End();  // of the present request
  static engine::Holds& Held();
  std::shared_ptr<WaittingViewParam> drivedParam_;
  float delayTimes_ = 0, countTime_ = 0;
  bool delayClose_ = false;
  Bound<engine::Image> bg_{this, ""};
  Bound<engine::Node> circle_{this, "image"};
};

// The same while the save travels.
class WaittingStorageView : public WaittingView {
 public:
  static constexpr Address<WaittingStorageView> kAddress{"UIWaiting/UIWaiting2"};
  static void Open(float seconds, engine::Callback<void(bool)> finish = nullptr, float delayTimes = 0);
  static void Close();
};
