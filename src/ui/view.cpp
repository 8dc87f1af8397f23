#include "ui/view.h"

#include <algorithm>

#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
auto& Kinds() {
  static auto* kinds = new std::vector<const ViewKind*>;
  return *kinds;
}

// Sorts the screens once before the frame is drawn, however many views were added in it.
void SortSoon() {
  static bool unsorted = false;
  [[maybe_unused]] static const bool hooked = AtStage(Stage::AfterFrame, "the order of screens", [] {
    if (auto system = UIViewSystem::Instance(); std::exchange(unsorted, false) && system) system->SortLayer();
  });
  unsorted = true;
}
}  // namespace
const std::vector<const ViewKind*>& AllViewKinds() { return Kinds(); }
bool RegisterView(const ViewKind& kind) { return Kinds().push_back(&kind), true; }

Task<> UIView::OnViewClose() {
  for (size_t i = 0; i < childViews_.size(); ++i) co_await childViews_[i]->OnViewClose();
}
void UIView::OnViewDestroy() {
  for (size_t i = 0; i < childViews_.size(); ++i)
    Guarded(childViews_[i]->Kind().name, [&] { childViews_[i]->OnViewDestroy(); });
}
void UIView::OnViewUpdate(float deltaTime) {
  for (size_t i = 0; i < childViews_.size(); ++i)
    Guarded(childViews_[i]->Kind().name, [&] { childViews_[i]->OnViewUpdate(deltaTime); });
}

void UIView::OpenWith(ViewParam param) {
  engine::Ref<UIView> self = this;
  Guarded(kind_->name, [&] {
    OnViewOpen(std::move(param));
    if (self) OnViewReady();
  });
}
void UIView::SetupView(const ViewKind& kind, Ref<UIView> parent, Ref<Node> sceneObject) {
  kind_ = &kind;
  parentView_ = parent;
  sceneObject_ = sceneObject;
  childViews_.clear();
  RefreshCanvases();
  BindTo(sceneObject);
}
void UIView::RefreshCanvases() {
  canvases_.clear();
  originSortingOrder_.clear();
  sceneObject_->CollectBelow(canvases_);
  // Some canvases were already raised, as part of another view of this screen or before they were copied.
  for (auto& canvas : canvases_) originSortingOrder_.push_back(canvas->order - canvas->raised);
}
void UIView::SetSortingOrder() {
  for (size_t i = 0; i < canvases_.size(); ++i) {
    if (!canvases_[i]) continue;
    canvases_[i]->overrides = true;
    canvases_[i]->order = siblingIndex_ + originSortingOrder_[i];
    canvases_[i]->raised = siblingIndex_;
  }
}
void UIView::SetSortingOrder(int32_t siblingIndex, int32_t& maxOrder) {
  siblingIndex_ = siblingIndex;
  SetSortingOrder();
  for (auto& child : childViews_) child->SetSortingOrder(siblingIndex, maxOrder);
  if (parentView_ || !sceneObject_) return;
  // Effects that are drawn above their canvas must also stay below the next screen.
  std::vector<Ref<Drawable>> all;
  sceneObject_->CollectBelow(all);
  for (auto& drawable : all) maxOrder = std::max(maxOrder, drawable->WholeOrder());
}
void UIView::DoViewClose() {
  if (auto system = UIViewSystem::Instance()) system->Close(this);
}

Ref<UIView> UIView::AddChild(const ViewKind& kind, Ref<Node> child, ViewParam param) {
  if (!child) {
    Log(std::string(Kind().name) + " has no place for its " + std::string(kind.name));
    return nullptr;
  }
  auto made = kind.make();
  Ref<UIView> view = made;
  childViews_.push_back(std::move(made));
  view->SetupView(kind, this, child);
  if (!canvases_.empty()) {
    if (siblingIndex_ > 0) {  // the order of its screen is already known
      view->siblingIndex_ = siblingIndex_;
      view->SetSortingOrder();
    }
    SortSoon();
  }
  view->OpenWith(std::move(param));
  return view;
}
Ref<Node> UIView::MakeChild(std::string_view path, Ref<Node> parent, bool mixGame) {
  ViewKind kind{path, "", "", mixGame, nullptr, nullptr};
  return UIViewSystem::Instantiate(kind, path, parent);
}
void UIView::RemoveChildView(Ref<UIView> child) {
  auto at = std::find_if(childViews_.begin(), childViews_.end(), [&](auto& v) { return v.get() == child.get(); });
  if (!child || at == childViews_.end()) return;
  Own<UIView> removed = std::move(*at);
  childViews_.erase(at);
  if (auto system = UIViewSystem::Instance()) system->OnClose(std::move(removed)).Detach();
}
