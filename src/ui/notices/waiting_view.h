#pragma once
#include "engine/object/guard.h"
#include "engine/ui/graphic.h"
#include "ui/view.h"

struct WaittingViewParam : UIViewParam {
  float seconds = 30;                            // after this time it closes by itself
  float delayTimes = 0;                          // stays invisible this long, so that quick answers show nothing
  engine::Callback<void(bool replaced)> finish;  // called once, when this request ends

  void OnNotOpened(const ViewKind&, const ViewParam&) override { finish(false); }
};

// Blocks taps while something is in progress. All times are in real time.
//   Guard waits = WaittingView::Hold(30);
// Open replaces the request of an earlier Open, and Close ends it. Neither affects the guards of Hold.
class WaittingView : public UIView {
 public:
  static constexpr Address<WaittingView> kAddress{"UIWaiting/UIWaiting"};
  static ViewParam Sample() { return std::make_shared<WaittingViewParam>(); }
  static void Open(float seconds, engine::Callback<void(bool)> finish = nullptr, float delayTimes = 0);
  static void Close();
  // Keeps the window open until all guards are released or their seconds are over. If a guard is released within
  // `after` seconds, nothing shows.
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
  void End();  // ends the current request
  static engine::Holds& Held();
  std::shared_ptr<WaittingViewParam> drivedParam_;
  float delayTimes_ = 0, countTime_ = 0;
  bool delayClose_ = false;
  Bound<engine::Image> bg_{this, ""};
  Bound<engine::Node> circle_{this, "image"};
};

// The same with a template of its own, for transfers of the save. Nothing opens it yet.
class WaittingStorageView : public WaittingView {
 public:
  static constexpr Address<WaittingStorageView> kAddress{"UIWaiting/UIWaiting2"};
  static void Open(float seconds, engine::Callback<void(bool)> finish = nullptr, float delayTimes = 0);
  static void Close();
};
