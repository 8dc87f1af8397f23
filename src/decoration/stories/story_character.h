#pragma once
#include <string>
#include <vector>
#include "core/enums/decoration_life.h"
#include "decoration/map/overlays.h"
#include "engine/motion/animator.h"
#include "engine/motion/skeleton.h"
#include "engine/scene/camera.h"

class DecorationStoryComponent;

// The direction of a step on the map: one of eight directions, and degrees clockwise from up.
struct StepDirection {
  DecorationWalkDirection direction = DecorationWalkDirection::Down;
  float angle = 0;
  bool moves = false;  // false: the step has no length
};
StepDirection CalculateDirection(engine::Vec2 from, engine::Vec2 to);
float AngleOf(DecorationWalkDirection direction);  // 0 if it has none
void MoveCamera(engine::Vec2 at, float size);      // moves the scene's camera, which then stays there

// A speech bubble above the head of a character on the map.
class UIWorldSceneNPCDialogController : public FollowTargetBase {
 public:
  static engine::Ref<UIWorldSceneNPCDialogController> Make();
  void FollowTarget(engine::Ref<engine::Node> target) { target_ = target; }
  void Show(const std::string& key, engine::Vec2 offset);  // offset in map units
  void Hide() { node()->SetActive(false); }
  void OnAfterFrame(float delta) override;

 private:
  engine::Ref<engine::Node> target_;
  engine::Vec2 offset_;
};

struct AnimationState {
  std::string animationName;
  bool animationLoop = false;
  float animationSpeed = 1;
  DecorationWalkDirection animationDirection = DecorationWalkDirection::None;
  bool animationUseAngle = false;  // instead of the direction
  float animationAngle = 0;
};

// A character that stories move over the map: a skeletal figure, which has an animation for each direction
// ("RightDown_Walk"), or an animator whose node is turned. Its depth on the map is calculated like that of the
// buildings.
class DecorationNpcComponent : public engine::Component {
 public:
  engine::Setting<engine::Vec3> InitRotation;
  engine::Setting<float> TurnRate{10};         // each turn takes 1 / TurnRate seconds
  engine::Setting<float> CrossFadeTime{0.2f};  // as a part of the current animation's length
  engine::Setting<float> WalkSpeed{1}, HappyAnimationDelayTime{2};
  std::vector<std::string> HappyAnimationNameList;
  std::vector<float> HappyAnimationDurationList;  // seconds, by index

  engine::Vec2 WalkPosition() const { return node()->WorldPosition().xy(); }
  void SetWalkPosition(engine::Vec2 to);  // makes one step
  void Fly(engine::Vec2 to);              // moves there without turning or walking
  // Sets the area of the character. Its depth on the map is based on that area's anchor.
  void BindStory(const DecorationStoryComponent& story);
  int32_t ChangeAreaId(int32_t area);  // returns the previous one
  float ExtraZ() const { return extraZ_; }
  void SetExtraZ(float z);
  engine::Ref<engine::Node> TalkTip() const;

  engine::Ref<UIWorldSceneNPCDialogController> Dialog;  // its speech bubble, for the code that lets it speak
  // The colour of the mask over the whole screen.
  engine::Color MaskColor() const;
  void SetMaskColor(engine::Color color);

  // Move the scene's camera. SetCameraPosition also moves the character there.
  void SetCameraPosition(engine::Vec2 at);
  float CameraSize() const;
  void SetCameraSize(float size);
  void SetCameraFollowDiff(engine::Vec2 diff);
  void ApplyCameraFollow();

  void PlayAnimationWithCheck(std::string animation, bool loop, DecorationWalkDirection direction, float speed = 1,
                              bool atOnce = false);
  void PlayAnimationWithAngle(const std::string& animation, float angle, bool loop, float speed = 1,
                              bool atOnce = false);
  std::string SetWalkAnimationName(std::string name);  // returns the previous one; empty: "walk"
  void CacheNpcAnimation();
  void ApplyCacheNpcAnimation();
  // Celebrates with one of the happy animations. Does nothing if the index is negative, and takes the first one if it
  // is too large.
  engine::Task<> BeHappy(int32_t index);

  void CheckInit();  // finds its parts, once
  void OnCreated() override { CheckInit(); }
  void OnFrame(float delta) override;

 private:
  void ApplyAnimation(const AnimationState& state);
  void TurnTo(float angle);
  void Face();
  void ShowProps(std::string_view animation);
  engine::Ref<engine::SkeletonRenderer> figure_;
  engine::Ref<engine::Animator> model_;
  AnimationState asked_, cached_;
  std::string walk_, unknown_;  // unknown_: the last animation that the figure doesn't have
  DecorationWalkDirection direction_ = DecorationWalkDirection::Up;
  engine::Vec2 follow_;
  int32_t area_ = 0;
  engine::Vec3 anchor_;
  float extraZ_ = 0, angle_ = 0, from_ = 0, to_ = 0, turned_ = 0;
  bool ready_ = false, pending_ = false, happy_ = false;
};
