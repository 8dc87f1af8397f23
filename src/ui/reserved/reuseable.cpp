#include "ui/reserved/reuseable.h"

#include <utility>

#include "core/scene/game_object_factory.h"
#include "engine/ui/ui_rect.h"

using namespace engine;

GAME_COMPONENT(UIReuseable);

void UIReuseable::Init(Ref<Node> childTemplate, Rect availableRect, Fill initChild) {
  childTemplateGameObject_ = childTemplate;
  availableRect_ = availableRect;
  initChildCallback_ = std::move(initChild);
}
Ref<Node> UIReuseable::GetReusedCell(Ref<Node> childTemplate, Ref<Node> parent) {
  Ref<Node> cell;
  while (!cell && !cellPoolList_.empty()) {  // skips those that were destroyed with their screen
    cell = cellPoolList_.back();
    cellPoolList_.pop_back();
  }
  if (cell)
    cell->SetParent(parent, Keep::World);
  else if (childTemplate)
    cell = GameObjectFactory::Clone(childTemplate, parent);
  if (!cell) return nullptr;
  cell->SetActive(true);
  RectOf(cell).Set({0.5f, 0.5f}, {0.5f, 0.5f}, RectOf(cell).Pivot(), {}, RectOf(parent).Size());
  cell->SetPosition({});
  return cell;
}
void UIReuseable::OnPhysics(float delta) {
  if (delayCheckDelta_ > 0) delayCheckDelta_ -= delta;
  if (delayCheckDelta_ > 0) return;
  const bool inside = availableRect_.Contains(node()->WorldPosition().xy());
  if (inside == using_) return;
  using_ = inside;
  if (inside) {
    childGameObject_ = GetReusedCell(childTemplateGameObject_, node());
    if (childGameObject_) initChildCallback_(childGameObject_);
  } else if (childGameObject_) {
    cellPoolList_.push_back(std::exchange(childGameObject_, nullptr));
  }
}
