#include "ui/view_system.h"

#include <algorithm>

#include "core/composition.h"
#include "engine/draw/renderer.h"
#include "engine/motion/animator.h"
#include "engine/object/log.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/touch.h"
#include "ui/popup.h"
#include "ui/rewards/reward_views.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"

using namespace engine;

GAME_SYSTEM(UIViewSystem);

namespace {
constexpr int32_t kFirstOrder = 10;
constexpr int32_t kCurtainOrder = 15000;  // also above windows that are just closing
}  // namespace

Ref<Node> UIViewSystem::Instantiate(const ViewKind& kind, std::string_view address, Ref<Node> parent) {
  bool mix = false;
  if (address.empty()) {
    address = *kind.pad && CommonUtils::IsLE_16_10() ? kind.pad : kind.address;
    mix = kind.mixGame;
  } else if (!kind.make) {
    mix = kind.mixGame;  // a part of a screen, by its path
  }
  if (address.empty()) return LogFault(std::string(kind.name) + " has no template address"), nullptr;
  mix = mix && CommonUtils::IsMixGamePlayer();
  std::string folder = mix ? "Prefabs/UIScrewGame/" : "Prefabs/UI/";
  auto made = engine::Instantiate(folder.append(address), parent);
  return made || !kind.make ? made : engine::Instantiate(std::string("FLG/").append(address), parent);
}

Ref<UIView> UIViewSystem::Open(const ViewKind& kind, ViewParam param, std::string_view address) {
  if (param) Guarded(kind.name, [&] { param->OnAsked(); });
  bool open = bool(Get(kind));
  if (open) Log(std::string(kind.name) + "View已经打开，请检查为什么多次Open！");
  auto node = open ? nullptr : Instantiate(kind, address, UIRoot::Instance().ViewRoot());
  if (!node) {
    if (param) Guarded(kind.name, [&] { param->OnNotOpened(kind, param); });
    return nullptr;
  }
  node->GetOrAdd<Canvas>()->overrides = true;
  auto made = kind.make();
  Ref<UIView> view = made;
  view->SetupView(kind, nullptr, node);
  windows_[size_t(view->ViewLayer())].push_back(std::move(made));
  SortLayer();
  if (param) view->turn_ = std::exchange(param->turn, {});
  view->OpenWith(std::move(param));
  // Applies the start of the opening animation now. Otherwise the complete window would be seen for one frame.
  if (auto animator = node ? node->Get<Animator>() : nullptr) animator->Advance(0);
  return view;
}
Ref<UIView> UIViewSystem::Open(std::string_view className, ViewParam param) {
  for (auto* kind : AllViewKinds())
    if (kind->name == className) return Open(*kind, std::move(param));
  LogFault("there is no screen called " + std::string(className));
  return nullptr;
}
Task<> UIViewSystem::OpenLater(std::reference_wrapper<const ViewKind> kind, ViewParam param) {
  if (param) Guarded(kind.get().name, [&] { param->OnAsked(); });
  {
    TouchLock lock;  // undone however this ends
    co_await EndOfFrame{};
  }
  Open(kind.get(), std::move(param));
}

Ref<UIView> UIViewSystem::Get(const ViewKind& kind) const {
  for (auto& layer : windows_)
    for (auto& view : layer)
      if (&view->Kind() == &kind) return view;
  return nullptr;
}
void UIViewSystem::Close(const ViewKind& kind) { Close(Get(kind)); }
void UIViewSystem::Close(Ref<UIView> view) {
  if (!view) return;
  auto& layer = windows_[size_t(view->ViewLayer())];
  auto at = std::find_if(layer.begin(), layer.end(), [&](auto& v) { return v.get() == view.get(); });
  if (at == layer.end()) return;
  Own<UIView> closing = std::move(*at);
  layer.erase(at);
  Guarded(view->Kind().name, [&] { view->OnLeft(); });
  OnClose(std::move(closing)).Detach();
}
void UIViewSystem::CloseAll(const std::vector<UIViewLayer>& exclude) {
  auto waiting = std::exchange(waiting_, {});
  for (size_t l = size_t(UIViewLayer::Max) - 1; l > 0; --l) {
    if (std::find(exclude.begin(), exclude.end(), UIViewLayer(l)) != exclude.end()) continue;
    auto views = std::move(windows_[l]);
    windows_[l].clear();
    for (; !views.empty(); views.pop_back()) OnClose(std::move(views.back())).Detach();
  }
  // OnNotOpened() lets them wait again if the screen before them is still open.
  for (auto& [kind, param] : waiting)
    if (param) Guarded(kind->name, [&] { param->OnNotOpened(*kind, param); });
}
// This task owns the view until it is done. The node is destroyed even if the view's own closing fails.
Task<> UIViewSystem::OnClose(Own<UIView> view) {
  // Further taps on the closing view are ignored, and don't reach what lies below it either.
  if (auto node = view->SceneObject()) node->GetOrAdd<CanvasGroup>()->interactable = false;
  try {
    co_await view->OnViewClose();
  } catch (...) {
    LogCurrentException(view->Kind().name);
  }
  Destroy(view->SceneObject());
  Guarded(view->Kind().name, [&] { view->OnViewDestroy(); });
  OpenNext(view->Kind());
}
void UIViewSystem::OpenNext(const ViewKind& kind) {
  auto next = std::find_if(waiting_.begin(), waiting_.end(), [&](auto& w) { return w.first == &kind; });
  if (next == waiting_.end() || Get(kind)) return;
  ViewParam param = std::move(next->second);
  waiting_.erase(next);
  Open(kind, std::move(param));
}

void UIViewSystem::SortLayer() {
  int32_t base = kFirstOrder;
  for (auto& layer : windows_) {
    if (&layer == &windows_[size_t(UIViewLayer::Loading)]) base = std::max(base, kCurtainOrder);
    for (auto& view : layer) {
      int32_t highest = 0;
      view->SetSortingOrder(base, highest);
      base = highest + 1;
    }
  }
}
std::vector<Ref<UIView>> UIViewSystem::OpenViews() const {
  std::vector<Ref<UIView>> open;
  for (auto& layer : windows_)
    for (auto& view : layer) open.push_back(view);
  return open;
}
bool UIViewSystem::IsTaken() const {
  return std::ranges::any_of(OpenViews(), [](auto& view) { return view->TakesScreen(); });
}
bool UIViewSystem::HasPopup() const {
  for (auto& layer : windows_)
    for (auto& view : layer)
      if (dynamic_cast<UIPopup*>(view.get()) || dynamic_cast<UIGetRewardView*>(view.get())) return true;
  return false;
}
void UIViewSystem::Update(float deltaTime) {
  const auto darkens = [](auto& view) {
    auto dim = view->SceneObject() ? view->SceneObject()->Find("Dim") : nullptr;
    return dim && dim->Active();
  };
  // While a window darkens the world, the world is drawn only in every third frame. Hardly anybody notices, and the
  // phone stays cool.
  Renderer::worldInterval = std::ranges::any_of(OpenViews(), darkens) ? 3 : 1;
  for (auto& view : OpenViews())
    if (view && Get(view->Kind()) == view) Guarded(view->Kind().name, [&] { view->OnViewUpdate(deltaTime); });
}
