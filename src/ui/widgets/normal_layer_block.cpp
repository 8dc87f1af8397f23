#include "ui/widgets/normal_layer_block.h"

#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/ui/touch.h"
#include "ui/popup.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(NormalLayerBlock);

namespace {
Task<> GiveOn(Ref<Node> meant, Vec2 at) {
  NormalLayerBlock::delayedTapTarget = meant;
  const Guard landed([] { NormalLayerBlock::delayedTapTarget = nullptr; });
  for (int i = 0; i < 2; ++i) co_await NextFrame();  // a lesson or a window may open first
  if (!meant || Touches::Topmost(at) != meant) co_return;
  for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) Touches::Feed({0, phase, at});
  for (int i = 0; i < 2; ++i) co_await NextFrame();  // gives the target time to react
}
}  // namespace

void NormalLayerBlock::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  Touches::BeganAnywhere.Add({this, [this] { meant_ = nullptr; }});  // runs before OnPress: only the latest tap counts
  Platform::Get().BackPressed.Add({this, [this] { meant_ = nullptr; }});
  SceneObject()->GetOrAdd<TouchArea>()->Pressed.Add({this, &NormalLayerBlock::OnPress});
}
void NormalLayerBlock::OnPress(const Touch& touch) {
  meant_ = nullptr;
  for (auto& node : Touches::AllAt(touch.at))
    if (!meant_ && !node->IsBelow(SceneObject().get())) meant_ = node;
  if (meant_ && meant_->Get<UIPopupBGClickHandler>()) meant_ = nullptr;  // a tap beside a window only shows impatience
  at_ = touch.at;
  when_ = Time().realNow;
  if (meant_) TapBlocked(*meant_);
}
void NormalLayerBlock::OnViewDestroy() {
  constexpr double kPatience = 6;  // seconds; a level's rewards may fly for five
  if (meant_ && Time().realNow - when_ < kPatience) GiveOn(meant_, at_).Detach();
  UIView::OnViewDestroy();
}

Guard NormalLayerBlock::Hold() {
  static Holds holds([](bool held) {
    auto views = UIViewSystem::Instance();
    if (!views) return;
    if (held)
      views->Open<NormalLayerBlock>();
    else
      views->Close<NormalLayerBlock>();
  });
  return holds.Take();
}
