#include "modes/screw/board/head.h"

#include "engine/data/text.h"

using namespace engine;

GAME_COMPONENT(ScrewHead);

namespace {
constexpr float kTurnOut = 0.15f, kTravel = 0.25f, kTurnIn = 0.15f;
constexpr float kHigh = 0.8f, kRaised = 1.12f;  // it looks larger while it flies, because it is nearer to the eye
constexpr float kHopSeconds = 0.2f, kHopHigh = 0.35f;
}  // namespace

void ScrewHead::Build(const ScrewPlanScrew& screw) {
  body_ = Node::Make("ScrewBody", node());
  const std::string_view hue = HueOf(screw.color);
  back_ = Node::Make("ScrewBack", body_);
  back_->SetScale({1, 0, 1});
  thread_ = Show(back_, "Thread", "ScrewAtlas/thread", 0, {0, -0.62f});
  head_ = Show(body_, "ScrewTop", Format("ScrewAtlas/head_{0}", hue), 0);
  mark_ = Show(body_, "Pattern", Format("ScrewAtlas/{0}_{1}", PictureOf(screw.shape), hue), 0);
  Raise(screw.layer * ScrewOrder::kLayer);
}
void ScrewHead::Raise(int32_t first) {
  thread_->order = first + ScrewOrder::kThread;
  head_->order = first + ScrewOrder::kHead;
  mark_->order = first + ScrewOrder::kMark;
}
void ScrewHead::Hop() {
  CompleteTweens(body_);
  JumpTo(body_, {}, kHopHigh, 1, kHopSeconds);
}
void ScrewHead::Fly(Ref<Node> slot, Callback<void()> landed) {
  ways_.push_back({slot, std::move(landed)});
  if (!flies_) Travel().Detach();
}
Task<> ScrewHead::Travel() {
  flies_ = true;
  CompleteTweens(body_);
  while (!ways_.empty()) {
    auto way = std::move(ways_.front());
    ways_.pop_front();
    Raise(ScrewOrder::kFlying);
    node()->SetParent(way.slot, Keep::World);
    ScaleTo(node(), kRaised, kTurnOut);
    RotateBy(mark_->node(), {0, 0, 270}, kTurnOut + kTravel);
    ScaleTo(back_, {1, 1, 1}, kTurnOut);
    co_await MoveTo(node(), node()->Position() + Vec3{0, kHigh, 0}, kTurnOut);
    co_await MoveTo(node(), {0, kHigh, 0}, kTravel).SetEase(Ease::InOutQuad);
    ScaleTo(node(), 1, kTurnIn);
    RotateBy(mark_->node(), {0, 0, -270}, kTurnIn);
    ScaleTo(back_, {1, 0, 1}, kTurnIn);
    co_await MoveTo(node(), {}, kTurnIn).SetEase(Ease::InQuad);
    Raise(ScrewOrder::kRow);
    way.landed();
  }
  flies_ = false;
}
