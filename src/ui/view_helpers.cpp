#include "ui/view_helpers.h"

#include <algorithm>
#include <map>

#include "assets/resources.h"
#include "core/game.h"
#include "engine/data/text.h"
#include "engine/motion/animator.h"
#include "engine/motion/skeleton.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/touch.h"
#include "storage/screw.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr float kStepsPerSecond = 30;
constexpr float kNotchOffset = -30;
constexpr float kNearSquare = 1.605f;

Vec3 FullScale(const Node& node) {
  Vec3 scale = node.Scale();
  return Dot(scale, scale) < 1e-10f ? Vec3{1, 1, 1} : scale;
}
// The middle of a rectangle within its parent, whatever its pivot.
Vec2 MiddleOf(Ref<Node> node) {
  Vec3 at = node->Position();
  Rect area = RectOf(node).Area();
  return {at.x + area.x + area.width / 2, at.y + area.y + area.height / 2};
}
int32_t TopInset() {
  Rect safe = Platform::Get().SafeArea();
  return int32_t(Platform::Get().screen.y - (safe.y + safe.height));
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
void TweenBuyBoost(Ref<Node> node) { Sequence().Append(ScaleTo(node, 1.2f, 0.1f)).Append(ScaleTo(node, 1, 0.05f)); }
void TransformDelayWork(Ref<Node> node, float seconds, Callback<void()> action) {
  ScaleTo(node, 1, seconds).OnComplete(std::move(action));
}
Tween DelayedCall(float seconds, Callback<void()> callback, bool ignoreTimeScale) {
  return CallLater(seconds, std::move(callback), ignoreTimeScale);
}
Task<> DelayWork(float seconds, Callback<void()> action) {
  if (!action) co_return;
  co_await Seconds{seconds};
  action();
}

float GetAnimTime(Ref<Animator> animator, std::string_view state) { return animator ? animator->ClipLength(state) : 1; }
float GetAnimEventTime(Ref<Animator> animator, std::string_view state, std::string_view event) {
  auto* clip = animator ? animator->ClipOf(state) : nullptr;
  return clip && !clip->events.empty() && clip->events[0].call == event ? clip->events[0].at : 0;
}
Task<> PlayAnimation(Ref<Animator> animator, std::string state, std::string endState, Callback<void()> action) {
  if (animator) {
    animator->Play(state);
    if (endState.empty() && !action) co_return;
    co_await Seconds{GetAnimTime(animator, state)};
    if (animator && !endState.empty()) animator->Play(endState);
  }
  action();
}
Task<> PlayAnimationAsync(Ref<Animator> animator, std::string state, Callback<void()> done) {
  if (animator) {
    animator->Play(state);
    float length = animator->ClipLength(state, 0);
    if (length > 0) co_await Milliseconds(double(int(length * 1000)));
  }
  done();
}

Task<> DoNumberJump(Ref<Label> label, int32_t from, int32_t to, float time, std::string suffix,
                    Callback<void()> action) {
  auto count = std::max(1, int32_t(time * kStepsPerSecond));
  float delta = (float(to) - float(from)) / float(count);
  for (int32_t i = 0; i <= count && label; ++i) {
    label->SetText(Format("{0}{1}", i == count ? to : int32_t(float(from) + delta * float(i)), suffix));
    co_await Seconds{time / float(count)};
  }
  action();
}
Task<> DoProgressJump(Ref<Slider> slider, float from, float to, float time, Callback<void()> action) {
  auto count = std::max(1, int32_t(time * kStepsPerSecond));
  for (int32_t i = 0; i <= count && slider; ++i) {
    slider->SetValue(i == count ? to : from + (to - from) / float(count) * float(i));
    co_await Seconds{time / float(count)};
  }
  action();
}

void ScrollToCenter(Ref<ScrollView> view, Ref<Node> target) {
  UIRect& content = RectOf(view->Content());
  float height = RectOf(view->node()).Size().y;
  float y = std::min(-height / 2 - MiddleOf(target).y, content.Size().y - height);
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
bool IsTouchOnUI() { return !Touches::Down().empty() && Touches::OverScreen(Touches::Down()[0].at); }
bool IsNotch() { return TopInset() > 0; }
float GetSafeAreaOffset() { return TopInset() == 0 ? 0 : kNotchOffset; }
void NotchAdapte(Ref<Node> node) {
  if (!node) return;
  UIRect& rect = RectOf(node);
  rect.SetOffsets(rect.OffsetMin(), {0, GetSafeAreaOffset()});
}
bool IsWideScreenDevice() { return ScreenSize().x <= 1.5f * ScreenSize().y; }
bool IsLE_16_10() {
  Vec2 screen = ScreenSize();
  return std::max(screen.x, screen.y) <= kNearSquare * std::min(screen.x, screen.y);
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
void OpenLobbyView(ViewParam param) {
  if (auto* kind = LobbyKind()) UIViewSystem::Instance()->Open(*kind, std::move(param));
}
void TryToShowNewLightBgImage(Ref<Node> before, Ref<Node> now) {
  bool changed = showNewLighting && showNewLighting();
  before ? before->SetActive(!changed) : LogFault("the lightning button has no old picture");
  now ? now->SetActive(changed) : LogFault("the lightning button has no new picture");
}

void AddChildTo(Ref<Node> parent, Ref<Node> child) { AddChild(parent, child, true); }
void AddChild(Ref<Node> parent, Ref<Node> child, bool resetState) {
  if (!parent || !child) return;
  child->SetParent(parent);
  if (!resetState) return;
  child->SetPosition({});
  child->SetRotation({});
  child->SetScale(1);
}
void DestroyAllChildren(Ref<Node> node) {
  if (node) DestroyChildren(node);
}
void ClearChildObjects(Ref<Node> parent) { DestroyAllChildren(parent); }
Ref<Node> FindTransform(Ref<Node> root, std::string_view name) { return root ? root->FindDeep(name) : nullptr; }
void SetVisible(Ref<Node> node, bool visible) {
  if (node && node->ActiveSelf() != visible) node->SetActive(visible);
}

void TMatchRefreshImageByDifficulty(Ref<Node> root, int32_t difficulty) {
  constexpr std::string_view kEnds[] = {"_diffnormal", "_diffhard", "_diffsuperhard"};
  if (difficulty < 1 || difficulty > 3) return LogFault(Format("no level is of difficulty {0}", difficulty));
  std::vector<Ref<Image>> images;
  root->CollectBelow(images);
  for (auto& image : images) {
    if (!image->node()->Name().ends_with("_ReplaceDiff") || !*image->sprite) continue;
    std::string name = (*image->sprite)->name;
    for (auto end : kEnds)
      if (auto at = name.rfind(end); at != name.npos && at > 0) {
        name.resize(at);
        break;
      }
    image->SetSprite(GetSpriteVariant("Common01Atlas", name.append(kEnds[difficulty - 1])));
  }
}

Ref<SkeletonGraphic> GetNpcSkeleton(std::string_view name, Ref<Node> parent, Vec3 scale) {
  static std::map<std::string, Ref<SkeletonGraphic>, std::less<>> known;
  auto& graphic = known[std::string(name)];
  if (!graphic) {
    auto figure = LoadResource<Template>(std::string("Character/").append(name));
    auto made = figure ? figure->Instantiate(parent) : nullptr;
    if (!made) return Log(std::string("npcPrefab is null:").append(name)), nullptr;
    graphic = made->GetBelow<SkeletonGraphic>();
  }
  if (!graphic) return nullptr;
  AddChildTo(parent, graphic->node());
  parent->SetScale(scale);
  return graphic;
}
void ResetSkeletonAnim(Ref<Node> node, float time) {
  auto graphic = node ? node->Get<SkeletonGraphic>() : nullptr;
  if (!graphic) return;
  graphic->pose.SetUpPose();
  graphic->pose.Play(0, *graphic->play, false);
  graphic->pose.SetTrackTime(0, time);
}
void PauseSkeletonAnim(Ref<Node> node, bool pause) {
  if (auto graphic = node ? node->Get<SkeletonGraphic>() : nullptr) graphic->pose.speed = pause ? 0 : 1;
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
