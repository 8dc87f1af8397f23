#pragma once
#include <string>
#include <vector>
#include "core/enums/decoration_life.h"
#include "decoration/map/overlays.h"
#include "engine/motion/animator.h"
#include "engine/motion/skeleton.h"
#include "engine/scene/camera.h"

class DecorationStoryComponent;

// A step over the map: its eighth of the compass, and the degrees clockwise from up.
struct StepDirection {
  DecorationWalkDirection direction = DecorationWalkDirection::Down;
  float angle = 0;
  bool moves = false;  // false: it leads nowhere
};
StepDirection CalculateDirection(engine::Vec2 from, engine::Vec2 to);
float AngleOf(DecorationWalkDirection direction);  // 0 for one without
void MoveCamera(engine::Vec2 at, float size);      // the scene's; the map goes on from there

// What a character of the map says, over its head.
class UIWorldSceneNPCDialogController : public FollowTargetBase {
 public:
  static engine::Ref<UIWorldSceneNPCDialogController> Make();
  void FollowTarget(engine::Ref<engine::Node> target) { target_ = target; }
  void Show(const std::string& key, engine::Vec2 offset);  // on the map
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
  bool animationUseAngle = false;  // in place of the direction
  float animationAngle = 0;
};

// A character that stories lead over the map: a figure on bones, which has an animation for each direction
// ("RightDown_Walk"), or an animator, whose node turns. It stands among the buildings as deep as they do.
class DecorationNpcComponent : public engine::Component {
 public:
  engine::Setting<engine::Vec3> InitRotation;
  engine::Setting<float> TurnRate{10};  // turns a second
  engine::Setting<float> CrossFadeTime{0.2f}, WalkSpeed{1}, HappyAnimationDelayTime{2};
  std::vector<std::string> HappyAnimationNameList;
  std::vector<float> HappyAnimationDurationList;  // seconds, by position

  engine::Vec2 WalkPosition() const { return node()->WorldPosition().xy(); }
  void SetWalkPosition(engine::Vec2 to);  // one step
  void Fly(engine::Vec2 to);              // neither turns nor walks
  // Whose area he is in: his depth counts from its anchor.
  void BindStory(const DecorationStoryComponent& story);
  int32_t ChangeAreaId(int32_t area);  // answers the one before
  float ExtraZ() const { return extraZ_; }
  void SetExtraZ(float z);
  engine::Ref<engine::Node> TalkTip() const;

  engine::Ref<UIWorldSceneNPCDialogController> Dialog;  // what he says, for whoever lets him speak
  // Of the mask over the whole screen.
  engine::Color MaskColor() const;
  void SetMaskColor(engine::Color color);

  // The camera goes with him.
  void SetCameraPosition(engine::Vec2 at);
  float CameraSize() const;
  void SetCameraSize(float size);
  void SetCameraFollowDiff(engine::Vec2 diff);
  void ApplyCameraFollow();

  void PlayAnimationWithCheck(std::string animation, bool loop, DecorationWalkDirection direction, float speed = 1,
                              bool atOnce = false);
  void PlayAnimationWithAngle(const std::string& animation, float angle, bool loop, float speed = 1,
                              bool atOnce = false);
  std::string SetWalkAnimationName(std::string name);  // answers the one before; empty: "walk"
  void CacheNpcAnimation();
  void ApplyCacheNpcAnimation();
  // Nothing for a negative number; the first one for a number beyond the lists.
  engine::Task<> BeHappy(int32_t index);

  void CheckInit();  // finds what he is made of; once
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
  std::string walk_;
  DecorationWalkDirection direction_ = DecorationWalkDirection::Up;
  engine::Vec2 follow_;
  int32_t area_ = 0;
  engine::Vec3 anchor_;
  float extraZ_ = 0, angle_ = 0, from_ = 0, to_ = 0, turned_ = 0;
  bool ready_ = false, pending_ = false, happy_ = false;
};
