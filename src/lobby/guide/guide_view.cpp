#include "lobby/guide/guide_view.h"

#include <algorithm>
#include <cmath>

#include "assets/resources.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "engine/motion/ease.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "lobby/guide/guide_sub_system.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(GuideView);
GAME_COMPONENT(TutorialMask);

namespace {

enum MaskShape : int32_t { kCircle = 1, kOval = 2, kRectangle = 3 };
enum ToFinish : int32_t { kLogicTarget = 1, kMask = 2, kAnyWhere = 3 };

constexpr float kHole = 1.2f;     // size of the hole, relative to its target
constexpr float kEdge = 5;        // width of the soft edge of the dark area
constexpr float kRing = 10;       // space for the ring around the hole
constexpr float kThing = 120;     // half the size of the lit, touchable area around an object of the world
constexpr float kFar = 5000;      // beyond any screen
constexpr float kBeat = 0.5f;     // seconds in which the finger shrinks or grows once
constexpr float kSeen = 0.5f;     // seconds before a tap anywhere closes it, so that a fast player still sees it
constexpr int32_t kPatience = 2;  // the lesson is given up when windows have covered its target this often
constexpr float kArrowFar = 110;

// Returns true if a window has opened over the target. That window must be closed first.
bool IsCovered(const Node& target) {
  const auto views = UIViewSystem::Instance()->OpenViews();
  for (size_t i = views.size(); i-- > 0;) {
    if (target.IsBelow(views[i]->SceneObject().get())) return false;
    if (views[i]->TakesScreen()) return true;
  }
  return false;
}

}  // namespace

void TutorialMask::SetConfig(const Guide& config) {
  config_ = &config;
  SetTransparent(!config.MaskColor);
  SetGradient(kEdge);
  OnAfterFrame(0);
}

TutorialMask::Target TutorialMask::Measure(size_t index) const {
  auto target = TargetOf(*config_, index);
  if (!target || IsCovered(*target)) return {};
  const auto button = target->Get<Button>();
  if (button && !button->interactable && config_->ClickToFinishType != kAnyWhere) return {.rests = true};
  Vec2 low{kFar, kFar}, high{-kFar, -kFar};
  auto add = [&](Vec2 at) {
    low = {std::min(low.x, at.x), std::min(low.y, at.y)};
    high = {std::max(high.x, at.x), std::max(high.y, at.y)};
  };
  auto camera = Canvas::CameraOf(*target);
  if (!camera) return {};
  auto local = [&](Vec3 world) {
    Vec2 at;
    ScreenToLocal(*node(), camera->WorldToScreen(world).xy(), at);
    return at;
  };
  if (auto* rect = target->Rectangle()) {
    Vec3 corners[4];
    rect->WorldCorners(corners);
    for (auto& corner : corners) add(local(corner));
  } else {
    const Vec2 at = local(target->WorldPosition());
    add(at - Vec2{kThing, kThing});
    add(at + Vec2{kThing, kThing});
  }
  const Rect area{low.x, low.y, high.x - low.x, high.y - low.y};
  // If the lesson doesn't block other touches, the player may have moved the target off the screen.
  if (!config_->MaskEnable && !RectOf(node()).Area().Contains(area.Center())) return {};
  return {.area = area, .there = true, .lit = target->Rectangle() ? kHole : 1};
}
void TutorialMask::OnAfterFrame(float) {
  if (!config_) return;
  targets_.clear();
  for (size_t i = 0; i < CountTargets(*config_); ++i) targets_.push_back(Measure(i));
  const Rect hole = Hole();
  Follow(hole.Center(), hole.Size(), config_->MaskShape == kRectangle);
  // Give up if windows keep covering the target. Otherwise a target that only opens a window, such as a booster that
  // has run out, would ask for the same tap forever. If the lesson doesn't block other touches, the player has gone
  // elsewhere, so once is enough.
  const bool covered = !Shows() && std::ranges::none_of(targets_, &Target::rests);
  auto& guides = *GuideSubSystem::Instance();
  const bool present = guides.GetCurGuideId() == config_->GuideId;  // false if the next step has already begun
  // GiveUpLesson also drops the steps that follow, because they build upon this one.
  if (covered && !std::exchange(covered_, covered) && ++covers_ >= (config_->MaskEnable ? kPatience : 1) && present)
    return config_->MaskEnable ? guides.GiveUpLesson() : guides.FinishCurrent();
  covered_ = covered;
}

Rect TutorialMask::Hole() const {
  if (targets_.empty() || !targets_[0].there) return {};
  const Rect& area = targets_[0].area;
  Vec2 size = Vec2{area.width, area.height} * targets_[0].lit;
  if (config_->MaskShape == kCircle) size.x = size.y = std::max(size.x, size.y);
  const Vec2 middle = area.Center();
  const Rect hole{middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y};
  if (config_->MaskShape != kRectangle) return hole;
  // Shrink the hole so that its white ring stays on the screen. It shrinks on both sides, so that a tab at the edge of
  // the screen is lit without its neighbour.
  const Rect screen = RectOf(node()).Area();
  const float half = std::min({size.x / 2, middle.x - screen.x - kRing, screen.Right() - middle.x - kRing});
  const float low = std::max(hole.y, screen.y + kRing), high = std::min(hole.Top(), screen.Top() - kRing);
  return {middle.x - half, low, std::max(half * 2, 0.f), std::max(high - low, 0.f)};
}

bool TutorialMask::Shows() const {
  return config_ &&
         (targets_.empty() || std::any_of(targets_.begin(), targets_.end(), [](auto& t) { return t.there; }));
}
bool TutorialMask::Contains(Vec2 local) const {
  if (!config_ || !config_->MaskEnable) return false;
  if (!targets_.empty() && std::none_of(targets_.begin(), targets_.end(), [](auto& t) { return t.there; }))
    return false;
  if (config_->ClickToFinishType != kLogicTarget) return true;
  return std::none_of(targets_.begin(), targets_.end(), [&](auto& t) { return t.there && t.area.Contains(local); });
}
void TutorialMask::OnClick(const Touch& touch) {
  if (config_->ClickToFinishType != kMask) return;
  Vec2 local;
  ScreenToLocal(*node(), touch.at, local);
  for (auto& target : targets_)
    if (target.there && target.area.Contains(local)) return GuideSubSystem::Instance()->FinishCurrent();
}

void TutorialMask::Paint(Painter& painter, DrawState state, Color tint) const {
  if (Shows()) GuideMask::Paint(painter, state, config_->MaskEnable ? tint : Color{0, 0, 0, 0});
}

ViewParam GuideView::Sample() {
  Guide row;
  row.TextGuide = "guide_201";
  row.NPCTextEnable = row.MaskEnable = row.MaskColor = true;
  row.MaskShape = kCircle;
  row.NPCTextPos = 5;
  row.ClickToFinishType = kAnyWhere;
  return std::make_shared<GuideViewParam>(row);
}

void GuideView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  param_ = std::static_pointer_cast<GuideViewParam>(param);
  const Guide& row = param_->config;
  mask_ = maskNode_->Get<TutorialMask>();
  mask_->SetConfig(row);
  npcText_->NpcSay(row.TextGuide, {});
  if (!row.NPCTextAvatar.empty()) npcText_->SetAvatar(row.NPCTextAvatar);
  anywhere_->OnTouchMaskEvent = {this,
                                 [](GameGuideTouchMaskEnum, Vec2) { GuideSubSystem::Instance()->FinishCurrent(); }};
  for (size_t i = 0; i < CountTargets(row); ++i) {
    const bool shown = i < row.ArrowEnable.size() && row.ArrowEnable[i] == 1;
    arrows_.push_back(shown ? Copy(arrow_->node(), SceneObject())->Get<GuideArrow>() : nullptr);
  }
  OnViewUpdate(0);
  AudioSysManager::Instance()->PlaySound("sxf_ui_common_guide");
  EventDispatcher::Instance().DispatchEvent(TMatchGameTimePauseEvent{.name = "Guide", .pause = true});
}
void GuideView::OnViewDestroy() {
  EventDispatcher::Instance().DispatchEvent(TMatchGameTimePauseEvent{.name = "Guide", .pause = false});
  UIView::OnViewDestroy();
}

void GuideView::OnViewUpdate(float deltaTime) {
  UIView::OnViewUpdate(deltaTime);
  time_ += double(deltaTime);
  const Rect hole = mask_->Hole();
  npcText_->SetActive(param_->config.NPCTextEnable && mask_->Shows());
  anywhere_->SetActive(param_->config.ClickToFinishType == kAnyWhere && time_ >= double(kSeen) && Holds() &&
                       mask_->Shows());
  tap_->SetActive(anywhere_->IsShow());
  finger_->SetActive(param_->config.FingerEnable && hole.width > 0);
  Vec2 tip = hole.Center() + Vec2{50, -50};
  // Near the lower edge of the screen the finger has to move up. On a wide button, also move it sideways so that it
  // doesn't hide the text.
  const float lowest = RectOf(SceneObject()).Area().y - RectOf(finger_).Area().y;
  if (tip.y < lowest && hole.width > 2 * hole.height) tip.x += 90;
  RectOf(finger_).SetAnchoredPosition(tip);
  CommonUtils::KeepOnParent(finger_);
  const float beat = float(std::abs(std::remainder(time_, 2.0 * double(kBeat)))) / kBeat;
  finger_->SetScale(Lerp(1.f, 0.8f, Eased(Ease::InOutSine, beat)));
  PlaceText();
  PlaceArrows();
}

void GuideView::PlaceText() {
  // The vertical position for each NPCTextPos, from 1 at the upper edge to -1 at the lower edge.
  static constexpr std::pair<int32_t, float> kPlaces[] = {{1, 1}, {2, .5f}, {3, 0}, {4, -.5f}, {5, -1}, {41, -.75f}};
  auto& box = RectOf(npcText_->node());
  const float half = box.Size().y / 2, room = RectOf(SceneObject()).Size().y / 2 - half * 3;
  float y = box.AnchoredPosition().y;
  for (auto [place, part] : kPlaces)
    if (place == param_->config.NPCTextPos) y = part * room;
  // The text must not cover the target.
  const Rect hole = mask_->Hole();
  if (hole.width > 0 && y + half > hole.y && y - half < hole.y + hole.height)
    y = hole.Center().y < 0 ? hole.y + hole.height + half + 40 : hole.y - half - 40;
  box.SetAnchoredPosition({box.AnchoredPosition().x, y});
  // The hint is in the lower right corner of the text. Some lessons have none, because their target says everything.
  const Vec2 corner = param_->config.NPCTextEnable ? Vec2{box.Size().x / 2, y - half} : Vec2{hole.Right(), hole.y};
  RectOf(tap_).SetAnchoredPosition(corner - Vec2{320, 0});
}

void GuideView::PlaceArrows() {
  enum { kLeft = 1, kRight, kTop, kBottom, kUIBottom };
  const Guide& row = param_->config;
  for (size_t i = 0; i < arrows_.size(); ++i) {
    if (!arrows_[i]) continue;
    const int32_t side = i < row.ArrowPos.size() ? row.ArrowPos[i] : 0;
    const auto area = mask_->AreaOf(i);
    const bool shows = area && side >= kLeft && side <= kUIBottom;
    if (!shows) arrows_[i]->Hide();
    if (!shows) continue;
    // The arrow's picture points down.
    const Vec2 way = side == kLeft    ? Vec2{-1, 0}
                     : side == kRight ? Vec2{1, 0}
                     : side == kTop   ? Vec2{0, 1}
                                      : Vec2{0, -1};
    const float half = way.x != 0 ? area->width / 2 : area->height / 2;
    RectOf(arrows_[i]->node()).SetAnchoredPosition(area->Center() + way * (half + kArrowFar));
    arrows_[i]->node()->SetAngles({0, 0, side == kLeft ? 90.f : side == kRight ? -90.f : side == kTop ? 0.f : 180.f});
    if (!arrows_[i]->IsShow()) arrows_[i]->Show();
  }
}
