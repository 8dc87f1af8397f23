#include "ui/notices/waiting_view.h"

#include <limits>

#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
constexpr float kForever = std::numeric_limits<float>::infinity();
}

GAME_VIEW(WaittingView);
GAME_VIEW(WaittingStorageView);

void WaittingView::Request(const ViewKind& kind, float seconds, Callback<void(bool)> finish, float delayTimes) {
  auto request = std::make_shared<WaittingViewParam>();
  request->seconds = seconds;
  request->delayTimes = delayTimes;
  request->finish = std::move(finish);
  auto views = UIViewSystem::Instance();
  if (auto open = views->Get(kind))
    static_cast<WaittingView*>(open.get())->Reset(request);
  else
    views->Open(kind, request);
}
void WaittingView::Open(float seconds, Callback<void(bool)> finish, float delayTimes) {
  Request(kViewKind<WaittingView>, seconds, std::move(finish), delayTimes);
}
void WaittingView::Close() {
  if (auto open = UIViewSystem::Instance()->Get<WaittingView>()) open->End();
}
Holds& WaittingView::Held() {
  static Holds held([](bool any) {
    auto views = UIViewSystem::Instance();
    auto open = views ? views->Get<WaittingView>() : nullptr;
    if (any ? !open : open && open->drivedParam_->seconds == kForever) any ? Open(kForever) : open->DoViewClose();
  });
  return held;
}
Guard WaittingView::Hold(float seconds, float after) {
  auto hold = std::make_shared<Guard>();
  auto take = [held = std::weak_ptr(hold)] {
    if (auto still = held.lock()) *still = Held().Take();
  };
  auto letGo = [held = std::weak_ptr(hold)] {
    if (auto still = held.lock()) still->Release();
  };
  auto* views = UIViewSystem::Instance().get();
  if (after > 0)
    CallLater(after, {views, take}, true);
  else
    take();
  CallLater(seconds, {views, letGo}, true);
  return Guard([hold] { hold->Release(); });
}
void WaittingStorageView::Open(float seconds, Callback<void(bool)> finish, float delayTimes) {
  Request(kViewKind<WaittingStorageView>, seconds, std::move(finish), delayTimes);
}
void WaittingStorageView::Close() { UIViewSystem::Instance()->Close<WaittingStorageView>(); }

void WaittingView::OnViewOpen(ViewParam param) {
  auto request = std::dynamic_pointer_cast<WaittingViewParam>(param);
  Begin(request ? request : std::make_shared<WaittingViewParam>());
}
void WaittingView::Reset(std::shared_ptr<WaittingViewParam> param) {
  auto before = drivedParam_;
  Begin(std::move(param));
  if (before) before->finish(true);
}
void WaittingView::Begin(std::shared_ptr<WaittingViewParam> param) {
  drivedParam_ = std::move(param);
  if (drivedParam_->delayTimes > 0) delayTimes_ = drivedParam_->delayTimes;
  countTime_ = 0;
  delayClose_ = false;
  Show(delayTimes_ <= 0);
}
void WaittingView::Show(bool visible) {
  bg_->SetEnabled(visible);
  circle_->SetActive(visible);
}

void WaittingView::OnViewUpdate(float deltaTime) {
  UIView::OnViewUpdate(deltaTime);
  deltaTime = Time().realDelta;
  if (delayTimes_ > 0) {
    delayTimes_ -= deltaTime;
    if (delayTimes_ > 0) return;
    Show(true);
  }
  if (delayClose_) return;
  countTime_ += deltaTime;
  if (countTime_ <= drivedParam_->seconds) return;
  delayClose_ = true;
  DelayClose().Detach();
}
Task<> WaittingView::DelayClose() {
  co_await NextFrame{};
  if (delayClose_) End();  // unless there is a new request
}
void WaittingView::End() {
  if (&Kind() != &kViewKind<WaittingView> || !Held().Any()) return DoViewClose();
  auto before = drivedParam_;
  auto rest = std::make_shared<WaittingViewParam>();
  rest->seconds = kForever;
  Begin(rest);
  before->finish(false);
}
Task<> WaittingView::OnViewClose() {
  if (drivedParam_) drivedParam_->finish(false);
  co_await UIView::OnViewClose();
}
