#include "decoration/stories/story_character.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/text/enum_name.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/depth.h"
#include "decoration/map/pinch_map.h"
#include "decoration/stories/story_center.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "ui/scene_root.h"
#include "ui/ui_root.h"

using namespace engine;

GAME_COMPONENT(UIWorldSceneNPCDialogController);
GAME_COMPONENT(DecorationNpcComponent);

namespace {

using enum DecorationWalkDirection;

constexpr float kEighth = 45;
constexpr float kTextWidth = 448;  // in a speech bubble

bool HasAngle(DecorationWalkDirection direction) { return direction >= Up && direction <= LeftUp; }
// The shortest way from one angle to the other.
float Shortest(float from, float to) {
  float way = std::fmod(to - from, 360.f);
  if (way > 180) way -= 360;
  if (way <= -180) way += 360;
  return way;
}
Camera& Eye() { return *SceneRoot::Instance().mSceneCamera; }

struct Prop {
  const char* node;
  std::vector<std::string_view> animations;
};
// Things that characters hold, and the animations during which they are visible.
const Prop kProps[]{
    {"SaoBa", {"cleanop", "cleanloop", "cleaned"}},
    {"shouji_01",
     {"phoneop", "phoning", "phoned", "phone1", "callop", "calling", "called", "lookphone", "photo1", "photo2op",
      "photo2loop", "photo2ed", "phone1op", "phone1loop", "phone1ed", "phone2op", "phone2loop", "phone2ed"}},
    {"xiangji", {"photo3op", "photo3loop1", "photo3", "photo3loop2", "photo3ed"}},
};

}  // namespace

float AngleOf(DecorationWalkDirection direction) { return HasAngle(direction) ? float(direction) * kEighth : 0; }
void MoveCamera(Vec2 at, float size) {
  if (auto map = DecoMap::Instance(); map && map->Running()) return map->PinchMap().Film(at, size);
  Eye().half_height = size;
  Eye().node()->SetPosition({at.x, at.y, Eye().node()->Position().z});
}
StepDirection CalculateDirection(Vec2 from, Vec2 to) {
  const Vec2 step = to - from;
  if (step.Length() < 1e-6f) return {};
  float angle = std::atan2(step.x, step.y) * 180 / std::numbers::pi_v<float>;
  if (angle < 0) angle += 360;
  return {DecorationWalkDirection(int32_t((angle + kEighth / 2) / kEighth) % 8), angle, true};
}

Ref<UIWorldSceneNPCDialogController> UIWorldSceneNPCDialogController::Make() {
  auto made = Instantiate("Prefabs/UI/UIWorld/UIWorldSceneNPCDialog", UIRoot::Instance().mWorldUIRoot);
  return made ? made->GetOrAdd<UIWorldSceneNPCDialogController>() : nullptr;
}
void UIWorldSceneNPCDialogController::Show(const std::string& key, Vec2 offset) {
  offset_ = offset;
  auto text = node()->Find<Label>("Text");
  text->SetKey("&key." + key);
  // If the text fits into one line, the bubble is only as wide as that.
  text->wrap = false;
  text->Restyle();
  const bool single = text->PreferredSize().x <= kTextWidth;
  text->wrap = !single;
  text->Restyle();
  auto fitter = node()->Get<SizeFitter>();
  fitter->width = single;
  fitter->RequestLayout();
  node()->SetActive(true);
}
void UIWorldSceneNPCDialogController::OnAfterFrame(float delta) {
  if (!target_) return;
  place = target_->WorldPosition().xy() + offset_;
  FollowTargetBase::OnAfterFrame(delta);
}

void DecorationNpcComponent::CheckInit() {
  if (std::exchange(ready_, true)) return;
  figure_ = node()->GetBelow<SkeletonRenderer>();
  model_ = node()->GetBelow<Animator>();
  if (auto story = node()->Parent() ? node()->Parent()->Get<DecorationStoryComponent>() : nullptr) BindStory(*story);
  if (auto center = node()->GetAbove<DecorationStoryCenter>())
    for (auto& data : center->GetHappyDataList())
      if (data.NpcName == node()->Name())
        HappyAnimationNameList = data.AnimationNameList, HappyAnimationDurationList = data.DurationList;
}
void DecorationNpcComponent::BindStory(const DecorationStoryComponent& story) {
  area_ = story.AreaId;
  anchor_ = story.FindAreaBaseAnchor();
}
int32_t DecorationNpcComponent::ChangeAreaId(int32_t area) {
  auto map = DecoMap::Instance();
  anchor_ = map ? map->FindAreaBaseAnchor(area) : Vec3();
  return std::exchange(area_, area);
}
Color DecorationNpcComponent::MaskColor() const { return UIRoot::Instance().GetMaskColor(); }
void DecorationNpcComponent::SetMaskColor(Color color) { UIRoot::Instance().SetMaskColor(color); }
Ref<Node> DecorationNpcComponent::TalkTip() const {
  auto tip = node()->Find("TalkTip");
  return tip ? tip : Ref<Node>(node());
}

void DecorationNpcComponent::Fly(Vec2 to) {
  node()->SetWorldPosition(DecorationPropertyComponent::ConvertBuildingPosition(anchor_, to, extraZ_));
}
void DecorationNpcComponent::SetExtraZ(float z) {
  extraZ_ = z;
  Fly(WalkPosition());
}
void DecorationNpcComponent::SetWalkPosition(Vec2 to) {
  const StepDirection step = CalculateDirection(WalkPosition(), to);
  if (!step.moves) return;
  direction_ = step.direction;
  if (figure_) {
    PlayAnimationWithCheck("Walk", true, Auto, WalkSpeed);
  } else if (model_) {
    PlayAnimationWithCheck(walk_.empty() ? "walk" : walk_, true, None, WalkSpeed);
    TurnTo(step.angle);
  }
  Fly(to);
}

void DecorationNpcComponent::SetCameraPosition(Vec2 at) {
  node()->SetWorldPosition({at.x, at.y, 0});
  MoveCamera(at, CameraSize());
}
float DecorationNpcComponent::CameraSize() const { return Eye().half_height; }
void DecorationNpcComponent::SetCameraSize(float size) { MoveCamera(Eye().node()->Position().xy(), size); }
void DecorationNpcComponent::SetCameraFollowDiff(Vec2 diff) {
  follow_ = diff;
  ApplyCameraFollow();
}
void DecorationNpcComponent::ApplyCameraFollow() { MoveCamera(WalkPosition() + follow_, CameraSize()); }

void DecorationNpcComponent::PlayAnimationWithCheck(std::string animation, bool loop, DecorationWalkDirection direction,
                                                    float speed, bool atOnce) {
  CheckInit();
  happy_ = false;
  if (figure_) {
    if (HasAngle(direction)) direction_ = direction;
    if (direction != None)
      animation = std::string(EnumName(direction == Auto ? direction_ : direction)) + "_" + animation;
    // Only what repeats goes on. Another jump starts from the beginning.
    if (figure_->pose.Current() != animation || !loop || !figure_->pose.Loops()) {
      if (figure_->pose.Duration(animation) > 0)
        figure_->pose.Play(0, animation, loop);
      else if (std::exchange(unknown_, animation) != animation)  // it keeps the previous one
        Log(Format("[{0}] PlayAnimationError: no animation is called {1}", node()->Name(), animation));
    }
    figure_->pose.speed = speed;
    return;
  }
  if (!model_) return;
  asked_ = {std::move(animation), loop, speed, direction};
  pending_ = !atOnce;
  if (!atOnce) return;
  ApplyAnimation(asked_);
  if (direction == None) return;
  angle_ = to_ = AngleOf(direction == Auto ? direction_ : direction);
  Face();
}
void DecorationNpcComponent::PlayAnimationWithAngle(const std::string& animation, float angle, bool loop, float speed,
                                                    bool atOnce) {
  if (!model_ || figure_) return;
  happy_ = false;
  asked_ = {animation, loop, speed, None, true, angle};
  pending_ = !atOnce;
  if (!atOnce) return;
  ApplyAnimation(asked_);
  angle_ = to_ = angle;
  Face();
}
void DecorationNpcComponent::ApplyAnimation(const AnimationState& state) {
  if (state.animationUseAngle) {
    TurnTo(state.animationAngle);
  } else if (HasAngle(state.animationDirection)) {
    direction_ = state.animationDirection;
    TurnTo(AngleOf(direction_));
  }
  if (model_->Current().empty())
    model_->Play(state.animationName);
  else if (model_->Current() != state.animationName)
    model_->CrossFade(state.animationName, CrossFadeTime * model_->ClipLength(model_->Current()));
  model_->SetSpeed(state.animationSpeed);
  ShowProps(state.animationName);
}
void DecorationNpcComponent::ShowProps(std::string_view animation) {
  for (auto& prop : kProps)
    if (auto held = model_->node()->Parent() ? model_->node()->Parent()->Find(prop.node) : nullptr)
      held->SetActive(std::ranges::find(prop.animations, animation) != prop.animations.end());
}
std::string DecorationNpcComponent::SetWalkAnimationName(std::string name) {
  return std::exchange(walk_, std::move(name));
}

void DecorationNpcComponent::TurnTo(float angle) {
  from_ = angle_;
  to_ = angle;
  turned_ = 0;
}
void DecorationNpcComponent::Face() {
  model_->node()->SetRotation(Quat::Euler(*InitRotation) * Quat::Euler({0, angle_, 0}));
}
void DecorationNpcComponent::OnFrame(float delta) {
  if (!model_) return;
  if (std::exchange(pending_, false)) ApplyAnimation(asked_);
  if (std::abs(Shortest(angle_, to_)) <= 1e-6f) return;
  turned_ += delta;
  const float part = std::clamp(turned_ * TurnRate, 0.f, 1.f);
  angle_ = part < 1 ? from_ + Shortest(from_, to_) * part : to_;
  Face();
}

void DecorationNpcComponent::CacheNpcAnimation() {
  cached_ = asked_;
  if (figure_) cached_ = {std::string(figure_->pose.Current()), figure_->pose.Loops(), figure_->pose.speed, None};
}
void DecorationNpcComponent::ApplyCacheNpcAnimation() {
  PlayAnimationWithCheck(cached_.animationName, cached_.animationLoop, cached_.animationDirection,
                         cached_.animationSpeed);
}
Task<> DecorationNpcComponent::BeHappy(int32_t index) {
  const auto& names = HappyAnimationNameList;
  const auto& lengths = HappyAnimationDurationList;
  if (index < 0 || names.empty() || lengths.empty()) co_return;
  const size_t at = size_t(index) < std::min(names.size(), lengths.size()) ? size_t(index) : 0;
  const std::string name = names[at];
  const double length = lengths[at];
  co_await Milliseconds(*HappyAnimationDelayTime * 1000.);
  CacheNpcAnimation();
  PlayAnimationWithCheck(name, cached_.animationLoop, figure_ ? Auto : cached_.animationDirection);
  happy_ = true;
  co_await Milliseconds(length * 1000);
  if (happy_) ApplyCacheNpcAnimation();  // no other animation was started since
}
