/*
 * Passes what happens to a node on to handlers registered by name, and ignores names without one.
 * Changes of the children and of the position are found by comparing with stored values in
 * OnFrame().
 */
#include "ui/reserved/behaviour_event.h"

#include <utility>

using namespace engine;

GAME_COMPONENT(BehaviourEvent);
GAME_COMPONENT(BehaviourEventEx);

void BehaviourEvent::Notify(std::string_view name) {
  auto known = events_.find(name);
  if (known == events_.end()) return;
  auto handler = known->second;  // a copy, because it may register another one
  handler();
}
void BehaviourEvent::OnFrame(float) {
  // Compares only the number of children. It starts at 0, so children that are there from the
  // beginning are reported on the first frame.
  if (std::exchange(children_, node()->ChildCount()) != node()->ChildCount()) Notify("OnChildrenChanged");
}

void BehaviourEventEx::OnStarted() {
  BehaviourEvent::OnStarted();
  lastPos_ = node()->Position();
}
void BehaviourEventEx::OnFrame(float delta) {
  BehaviourEvent::OnFrame(delta);
  Notify("OnFrame");
  // lastPos_ is updated only after a reported movement, so small steps add up: with an epsilon of
  // 0.01, steps of 0.004 are reported at the third.
  if ((node()->Position() - lastPos_).Length() > moveEpsilon) {
    if (!std::exchange(isMoving_, true)) Notify("OnMoveBegin");
    Notify("OnMove");
    lastPos_ = node()->Position();
  } else if (std::exchange(isMoving_, false)) {
    Notify("OnMoveEnd");
  }
}
