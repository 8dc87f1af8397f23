#include "modes/match/screens/low_space_tag.h"

#include "engine/motion/tween.h"
#include "ui/ui_root.h"

using namespace engine;

LowSpaceTag::LowSpaceTag(Ref<Node> tag, Ref<Board> board) : tag_(tag), board_(board) {
  board_->Taken.Add({this, [this](Ref<Toy>) { Look(); }});
  board_->Changed.Add({this, [this](int32_t) { Look(); }});
}
void LowSpaceTag::Look() {
  auto& bar = board_->GetBar();
  const bool low = bar.Toys().size() + 1 == bar.Slots();
  if (low != std::exchange(low_, low)) Slide(low);
}
Task<> LowSpaceTag::Insist() {
  Slide(true);
  co_await Seconds(1);
  if (!low_) Slide(false);
}
void LowSpaceTag::Follow() {
  const Vec3 at = UIRoot::Instance().mRoot->ToWorld({0, board_->GetTray().Place().bar.Top() + 14, 0});
  tag_->SetWorldPosition({at.x, at.y, tag_->WorldPosition().z});
}
void LowSpaceTag::Slide(bool shown) {
  Follow();
  auto back = tag_->Find("BG");
  KillTweens(back);
  MoveTo(back, {0, shown ? 0.f : -70.f, 0}, 0.2f);
}
