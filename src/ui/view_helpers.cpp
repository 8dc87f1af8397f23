#include "ui/view_helpers.h"

#include <algorithm>

#include "config/localization_manager.h"
#include "core/game.h"
#include "core/utils.h"
#include "engine/data/text.h"
#include "engine/motion/animator.h"
#include "engine/object/log.h"
#include "engine/scene/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/scroll_view.h"
#include "storage/common.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr float kNearSquare = 1.605f;

Vec3 FullScale(const Node& node) {
  Vec3 scale = node.Scale();
  return Dot(scale, scale) < 1e-10f ? Vec3{1, 1, 1} : scale;
}
// The height of a rectangle's middle within any node above it, whatever its pivot.
float MiddleIn(Ref<Node> above, Ref<Node> node) {
  const Rect area = RectOf(node).Area();
  float y = area.y + area.height / 2;
  for (; node && node != above; node = node->Parent()) y += node->Position().y;
  return y;
}

}  // namespace

namespace CommonUtils {

void TweenOpen(Ref<Node> node, Callback<void()> callback) {
  Vec3 target = FullScale(*node);
  node->SetScale(0);
  Sequence().Append(ScaleTo(node, target * 1.1f, 0.16f).OnComplete(callback)).Append(ScaleTo(node, target, 0.08f));
}
void TweenClose(Ref<Node> node, Callback<void()> callback) {
  Vec3 target = FullScale(*node);
  Sequence().Append(ScaleTo(node, target * 1.1f, 0.08f)).Append(ScaleTo(node, target, 0.08f).OnComplete(callback));
}
void TransformDelayWork(Ref<Node> node, float seconds, Callback<void()> action) {
  ScaleTo(node, 1, seconds).OnComplete(std::move(action));
}
Tween DelayedCall(float seconds, Callback<void()> callback, bool ignoreTimeScale) {
  return CallLater(seconds, std::move(callback), ignoreTimeScale);
}

Task<> PlayAnimationAsync(Ref<Animator> animator, std::string state, Callback<void()> done) {
  if (animator) {
    animator->Play(state);
    float length = animator->ClipLength(state, 0);
    if (length > 0) co_await Milliseconds(double(int(length * 1000)));
  }
  done();
}

void ScrollToCenter(Ref<ScrollView> view, Ref<Node> target) {
  UIRect& content = RectOf(view->Content());
  float height = RectOf(view->node()).Size().y;
  float y = std::min(-height / 2 - MiddleIn(view->Content(), target), content.Size().y - height);
  content.SetAnchoredPosition({content.AnchoredPosition().x, std::max(y, 0.f)});
}
float CalculateHorizontalNormalizedPosition(Ref<ScrollView> view, Ref<Node> target, float alignment) {
  Rect area = RectOf(target).Area(), whole = RectOf(view->Content()).Area();
  Vec3 point{area.x + area.width * alignment, area.y + area.height / 2, 0};
  float x = view->Content()->ToLocal(target->ToWorld(point)).x - whole.x, width = RectOf(view->node()).Size().x;
  return whole.width > width ? std::clamp((x - width / 2) / (whole.width - width), 0.f, 1.f) : 0;
}
void HorizontallyAlign(Ref<ScrollView> view, Ref<Node> target, float alignment) {
  view->SetNormalized({CalculateHorizontalNormalizedPosition(view, target, alignment), view->Normalized().y});
}
void ScrollToCenter_W(Ref<ScrollView> view, Ref<Node> target) { HorizontallyAlign(view, target, 0.5f); }

void KeepOnParent(Ref<Node> node) {
  const Rect own = RectOf(node).Area(), room = RectOf(node->Parent()).Area();
  auto keep = [](float at, float low, float high) { return std::max(low, std::min(at, high)); };
  const Vec3 at = node->Position();
  node->SetPosition({keep(at.x, room.x - own.x, room.Right() - own.Right()),
                     keep(at.y, room.y - own.y, room.Top() - own.Top()), at.z});
}
Vec2 ScreenToCanvasPos(Ref<Node> rect, Vec2 screen) {
  Vec2 local;
  return ScreenToLocal(*rect, screen, local) ? local : Vec2();
}
Vec2 WorldToCanvasPos(Ref<Node> rect, Vec3 world) {
  Vec3 screen = UIRoot::Instance().mUICamera->WorldToScreen(world);
  return ScreenToCanvasPos(rect, {screen.x, screen.y});
}
bool IsLE_16_10() {
  Vec2 screen = ScreenSize();
  return std::max(screen.x, screen.y) <= kNearSquare * std::min(screen.x, screen.y);
}
std::string UserIdText() {
  return LocalizationManager::Instance().GetLocalizedString("UI_setting_user_id") + " " +
         Utils::PlayerIdToString(GetStorage<StorageCommon>().playerId);
}
bool IsMixGamePlayer() { return UIViewSystem::isMixGamePlayer && UIViewSystem::isMixGamePlayer(); }
MixGamePlayType PresentGame() {
  using enum FsmStateType;
  const auto game = Main::Game();
  if (game && game->IsIn(ScrewGame)) return MixGamePlayType::ScrewGame;
  const bool toys = game && (game->IsIn(TripleMatch) || game->IsIn(PVP));
  return toys || !IsMixGamePlayer() ? MixGamePlayType::TMatch : ScrewLobbyPage();
}

namespace {
const ViewKind* LobbyKind() {
  std::string_view name = IsMixGamePlayer() ? "UIMixLobbyView" : "UILobbyView";
  for (auto* kind : AllViewKinds())
    if (kind->name == name) return kind;
  return LogFault(Format("there is no {0}", name)), nullptr;
}
}  // namespace
IUILobbyView* TryGetLobbyView() {
  auto* kind = LobbyKind();
  auto view = kind ? UIViewSystem::Instance()->Get(*kind) : nullptr;
  return view ? dynamic_cast<IUILobbyView*>(view.get()) : nullptr;
}
bool ShowsTown() {
  auto* lobby = TryGetLobbyView();
  return lobby && lobby->NavBarView() && lobby->NavBarView()->GetUIType() == UILobbyNavigationBarViewUIType::Main;
}
void OpenLobbyView(ViewParam param) {
  if (auto* kind = LobbyKind()) UIViewSystem::Instance()->Open(*kind, std::move(param));
}
void TryToShowNewLightBgImage(Ref<Node> before, Ref<Node> now) {
  bool changed = showNewLighting && showNewLighting();
  before ? before->SetActive(!changed) : LogFault("the lightning button has no old picture");
  now ? now->SetActive(changed) : LogFault("the lightning button has no new picture");
}

Vec3 CalculateBezierPoint(float t, Vec3 start, Vec3 end, Vec3 control) {
  float u = 1 - t;
  return start * (u * u) + control * (2 * u * t) + end * (t * t);
}
Vec3 CalculateBezierPoint(float t, Vec3 start, Vec3 end, Vec3 control1, Vec3 control2) {
  float u = 1 - t;
  return start * (u * u * u) + control1 * (3 * u * u * t) + control2 * (3 * u * t * t) + end * (t * t * t);
}

}  // namespace CommonUtils
