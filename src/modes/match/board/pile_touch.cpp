#include "modes/match/board/pile_touch.h"

#include <algorithm>
#include <utility>

#include "ui/audio/audio_sys_manager.h"

using namespace engine;

GAME_COMPONENT(PileTouch);

namespace {
Ref<PileTouch> open;  // the pile that takes touches; only one is played at a time
Node* TouchedPile(Vec2) { return open && !open->asleep ? open->node() : nullptr; }
}  // namespace

void PileTouch::OnEnabled() {
  open = this;
  Touches::AddSceneCaster(&TouchedPile);
}
void PileTouch::OnDisabled() {
  Touches::RemoveSceneCaster(&TouchedPile);
  while (!marked_.empty()) Mark(marked_.begin()->first, nullptr);
}

Ref<Toy> PileTouch::Find(Vec2 at) const {
  auto toy = find(at);
  return toy && toy->InPile() ? toy : nullptr;
}
void PileTouch::Mark(int finger, Ref<Toy> toy) {
  auto before = std::exchange(marked_[finger], toy);
  if (!toy) marked_.erase(finger);
  if (before == toy) return;
  bool held = std::any_of(marked_.begin(), marked_.end(), [&](auto& other) { return other.second == before; });
  if (before && !held) before->Mark(false);
  if (toy) toy->Mark(true);
}

void PileTouch::OnPress(const Touch& touch) { Mark(touch.finger, Find(touch.at)); }
void PileTouch::OnRelease(const Touch& touch) {
  if (touch.moved != Vec2()) Mark(touch.finger, Find(touch.at));
  auto at = marked_.find(touch.finger);
  lifted_ = at == marked_.end() ? nullptr : at->second;
  Mark(touch.finger, nullptr);
}
void PileTouch::OnClick(const Touch&) {
  auto toy = std::exchange(lifted_, nullptr);
  if (!toy || !toy->InPile() || asleep) return;
  AudioSysManager::Instance()->PlaySound("Yx_Botton_tip");
  take(toy);
}
void PileTouch::OnFrame(float) {
  for (auto& touch : Touches::Down())
    if (touch.pressed == Ref<Node>(node()) && touch.phase == TouchPhase::Moved && touch.moved != Vec2())
      Mark(touch.finger, Find(touch.at));
}
