#include "modes/screw/board/row.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/data/text.h"
#include "modes/screw/rules/bodies.h"

using namespace engine;

GAME_COMPONENT(BoxRow);
GAME_COMPONENT(SlotArea);

namespace {
// Widths of boxes with one slot, with two, and so on.
constexpr float kWidths[] = {3.71f, 3.71f, 4.4f, 5.35f, 6.5f, 7.5f, 8.7f};
constexpr float kBoxHigh = 1.92f, kLidHigh = 2.18f, kLidAt = 0.16f, kSlotUp = 0.06f;
constexpr float kMove = 0.3f, kOpenTwo = 0.2f, kBetweenTwo = 2.5f, kFarRight = 20;
constexpr float kLidSeconds = 0.2f;
constexpr int32_t kBack = 0, kHole = 1, kHint = 2, kLid = 20;  // screws lie between the last two

Vec2 InPicture(Vec2 units) { return units / kScrewUnits; }
float SlotX(int32_t slot, int32_t count) {
  const float step = count == 2 ? 1.4f : 1.2f;
  return step * (float(slot) - float(count - 1) / 2);
}
}  // namespace

void BoxRow::Build(const std::vector<ScrewPlanBox>& boxes, float halfWidth) {
  Fit(halfWidth);
  for (size_t i = 0; i < boxes.size(); ++i) {
    auto& plan = boxes[i];
    Box box;
    box.node = Node::Make("ColorSlotModule", node());
    box.node->SetPosition(Place(int32_t(i) + (i < 2 ? 2 : 0)));
    const auto count = int32_t(plan.shapes.size());
    const float width = kWidths[size_t(count) - 1];
    auto part = [&](const char* name, int32_t order, Vec2 size, float up) {
      auto shown = Show(box.node, name, Format("ScrewAtlas/{0}_{1}", name, HueOf(plan.color)), ScrewOrder::kRow + order,
                        {0, up});
      shown->size = InPicture(size);
      return shown;
    };
    part("box", kBack, {width, kBoxHigh}, 0);
    for (int32_t slot = 0; slot < count; ++slot) {
      auto hole =
          Show(box.node, "ColorSlotPrefab", "ScrewAtlas/slot", ScrewOrder::kRow + kHole, {SlotX(slot, count), kSlotUp});
      hole->color = ShadeOf(plan.color, "base");
      box.slots.push_back(hole->node());
      const ScrewShape shape = plan.shapes[size_t(slot)];
      auto hint = Show(hole->node(), "ColorSlotShape", Format("ScrewAtlas/{0}-hint", PictureOf(shape)),
                       ScrewOrder::kRow + kHint);
      hint->color = ShadeOf(plan.color, "light");
      hint->node()->SetActive(shape != ScrewShape::Phillips);
      box.hints.push_back(hint->node());
    }
    box.lid = part("lid", kLid, {width + 0.12f, kLidHigh}, kLidAt)->node();
    box.lid->SetActive(false);
    boxes_.push_back(box);
  }
  for (int32_t i = 0; i < std::min(2, int32_t(boxes_.size())); ++i)
    MoveTo(boxes_[size_t(i)].node, Place(i), kMove).SetEase(Ease::OutBack);
}
void BoxRow::Fit(float halfWidth) {
  const float before = std::exchange(step_, std::clamp(halfWidth, 5.6f, 7.6f));
  for (auto& box : boxes_) {
    CompleteTweens(box.node);
    const Vec3 at = box.node->Position();
    if (at.x < -kBetweenTwo) box.node->SetPosition(at * (step_ / before));  // it still waits on the left
  }
}
Ref<Node> BoxRow::Slot(int32_t box, int32_t slot) const { return boxes_[size_t(box)].slots[size_t(slot)]; }
void BoxRow::HideHint(int32_t box, int32_t slot) { boxes_[size_t(box)].hints[size_t(slot)]->SetActive(false); }
void BoxRow::Hop(int32_t box) {
  auto node = boxes_[size_t(box)].node;
  CompleteTweens(node);
  node->SetScale({1.05f, 0.93f, 1});
  ScaleTo(node, 1, 0.2f).SetEase(Ease::OutBack);
}
void BoxRow::Close(int32_t box) {
  auto& it = boxes_[size_t(box)];
  it.lid->SetActive(true);
  const Vec3 at = it.lid->Position();
  it.lid->SetPosition(at + Vec3{0, 2.4f, 0});
  it.lid->SetScale({0.9f, 0.9f, 1});
  ScaleTo(it.lid, 1, kLidSeconds);
  MoveTo(it.lid, at, kLidSeconds).SetEase(Ease::InQuad).OnComplete({this, [this, box] { Hop(box); }});
}
Tween BoxRow::Advance(int32_t first, int32_t gone) {
  Tween last;
  for (int32_t i = 0; i < gone; ++i) {
    auto node = boxes_[size_t(first + i)].node;
    last = MoveTo(node, {kFarRight, 0, 0}, kMove)
               .SetEase(Ease::InBack)
               .OnComplete({this, [node] {
                              node->SetActive(false);  // otherwise wide screens would go on showing it
                            }});
  }
  for (int32_t i = first + gone; i < int32_t(boxes_.size()); ++i)
    MoveTo(boxes_[size_t(i)].node, Place(i - first - gone), kMove).SetEase(Ease::OutBack);
  return last;
}
Tween BoxRow::OpenTwo(int32_t first) {
  MoveTo(boxes_[size_t(first)].node, {kBetweenTwo, 0, 0}, kOpenTwo);
  return MoveTo(boxes_[size_t(first) + 1].node, {-kBetweenTwo, 0, 0}, kOpenTwo);
}

// --- the area

void SlotArea::Build(int32_t slots) {
  back_ = Show(node(), "Back", "ScrewAtlas/area", ScrewOrder::kRow - 10);
  for (int32_t i = 0; i < slots; ++i) Add(false);
  Arrange(0);
}
void SlotArea::Add(bool shown) {
  auto slot = Show(node(), "Slot", "ScrewAtlas/slot", ScrewOrder::kRow + kHole);
  slot->color = Color::Hex(0xB9C8E2);
  slots_.push_back(slot);
  if (!shown) return;
  slot->node()->SetScale(0);
  Arrange(0.25f);
}
// Puts all slots in one row, however many there are.
void SlotArea::Arrange(float seconds) {
  constexpr float kStep = 1.44f, kWidest = 10.4f;
  const int32_t count = Count();
  const float size = std::min(1.f, kWidest / (kStep * float(count))), step = kStep * size;
  for (int32_t i = 0; i < count; ++i) {
    const Vec3 at{step * (float(i) - float(count - 1) / 2), 0.04f, 0};
    auto slot = slots_[size_t(i)]->node();
    KillTweens(slot);
    if (seconds > 0 && slot->Scale().x > 0)
      MoveTo(slot, at, seconds);
    else
      slot->SetPosition(at);
    if (seconds > 0)
      ScaleTo(slot, size, seconds).SetEase(Ease::OutBack);
    else
      slot->SetScale(size);
  }
  back_->size = InPicture({std::max(8.f, step * float(count) + 0.7f), 1.5f});
}
void SlotArea::Warn(bool warn, int32_t free) {
  if (warned_ >= 0) slots_[size_t(warned_)]->color = Color::Hex(0xB9C8E2);
  warned_ = warn ? free : -1;
}
void SlotArea::OnFrame(float delta) {
  if (warned_ < 0) return;
  time_ += delta;
  slots_[size_t(warned_)]->color = Lerp(Color::Hex(0xB9C8E2), Color::Hex(0xFF5A4E), 0.5f + 0.5f * std::sin(time_ * 7));
}
