#include "ui/rewards/lucky_wheel.h"

#include "engine/motion/tween.h"
#include "engine/object/completion.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(LuckyWheel);

namespace {
constexpr float kSlot = 45, kTurns = 4 * 360;  // degrees
constexpr float kSeconds = 2.4f;
constexpr int32_t kMainPrize = 100;  // this amount is marked
}  // namespace

void LuckyWheel::Show(const std::vector<ItemData>& items) {
  for (size_t i = 0; i < slots_->ChildCount(); ++i) {
    auto cell = slots_->Child(i);
    if (cells_.size() == i) cells_.push_back(AddChildView<UIItemView>(cell));
    cell->SetActive(i < items.size());
    auto back = cell->Find<Image>("Back");
    back->SetSprite("Common01Atlas/cell_purple");
    back->node()->SetActive(i < items.size() && items[i].cnt == kMainPrize);
    if (i < items.size()) cells_[i]->Refresh({CommonUtils::AsGranted(items[i])});
  }
  disc_->SetAngles({});
}
Task<> LuckyWheel::TurnTo(size_t slot, float rest) {
  Underway gift({cells_.at(slot)->Data()});
  PlayUISound("activity_luckycat_Rotation");
  co_await RotateBy(disc_, {0, 0, kTurns + kSlot * float(slot)}, kSeconds).SetEase(Ease::OutCubic);
  auto cell = slots_->Child(slot);
  const Vec3 size = cell->Scale();
  for (auto& other : slots_->Children()) other->Find("Back")->SetActive(false);  // only the won prize stays marked
  cell->Find<Image>("Back")->SetSprite("Common01Atlas/cell_gold");
  cell->Find("Back")->SetActive(true);
  ScaleTo(cell, size * 1.1f, 0.18f).SetEase(Ease::OutBack);
  co_await Seconds(rest);
  ScaleTo(cell, size, 0.15f);
  const Completion<bool> landed;
  cells_[slot]->Fly({this, [landed] { landed.Set(true); }});
  gift = {};
  co_await landed;
}
