#include "decoration/map/map_touch.h"

#include <algorithm>

#include "decoration/map/pinch_map.h"
#include "engine/object/loop.h"

using namespace engine;

GAME_COMPONENT(MapTouch);

namespace {
constexpr double kShowsHold = 0.3, kHold = 0.5;  // seconds
constexpr float kDrift = 36;                     // ScreenUnits that a finger may move in a long press: 2 mm on a phone
constexpr float kLeastApart = 30;                // pixels; if fingers are closer, the map would jump
}  // namespace

std::vector<Touch> MapTouch::Fingers() const {
  auto fingers = Touches::Down();
  std::erase_if(fingers, [&](auto& f) { return !f.pressed || !f.pressed->IsBelow(node()); });
  return fingers;
}
void MapTouch::OnPress(const Touch& touch) {
  if (!listens()) return;
  if (map) map->Grab();
  since_ = Time().realNow;
  at_ = touch.at;
  holding_ = held_ = false;
}
void MapTouch::LetGo() {
  if (holding_) Released();
  since_ = -1;
  holding_ = false;
}
void MapTouch::OnClick(const Touch& touch) {
  if (!held_ && listens()) Tapped(touch.at);
}
void MapTouch::OnDrag(const Touch& touch) {
  at_ = touch.at;  // the map moves with the finger
  if (touch.DistanceFromPress() > kDrift) LetGo();
  if (map && listens() && Fingers().size() < 2) map->Drag(touch.at - touch.moved, touch.at);
}
void MapTouch::OnScroll(Vec2 steps) {
  if (map && listens()) map->Zoom(1 + std::clamp(steps.y * 0.1f, -0.5f, 1.f));
}
void MapTouch::OnFrame(float) {
  const auto fingers = Fingers();
  float apart = 0;
  if (fingers.size() == 2 && listens()) {
    LetGo();
    apart = (fingers[0].at - fingers[1].at).Length();
    if (map && apart > kLeastApart && apart_ > kLeastApart) map->Zoom(apart / apart_);
  }
  apart_ = apart;

  if (since_ < 0) return;
  double rested = Time().realNow - since_;
  if (!holding_ && rested >= kShowsHold) {
    holding_ = true;
    Holding(at_);
  }
  if (rested < kHold) return;
  held_ = true;
  since_ = -1;
  holding_ = false;
  // A window may have opened above it by now.
  if (auto over = Touches::Topmost(at_); over && over->IsBelow(node())) Held(at_);
}
