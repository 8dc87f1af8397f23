#pragma once
#include <string>
#include <vector>
#include "decoration/stories/story_character.h"
#include "engine/object/task.h"

// A short scene on the map of the home world, described by nodes. Those below "NpcPath" are the steps of a character,
// those below "CameraPath" the steps of the camera at the same time. A node without a component is a walk to its place.
// For the camera, it is a new place, to which it glides while the character waits.
//   <Thing name="Walk">
//     <Thing name="NpcPath">
//       <Thing at="1 2"/>
//       <Thing at="3 2" add="DecorationStoryAction" Type="Idle" Direction="Down" Duration="2"/>
//     </Thing>
//   </Thing>

bool ParseSetting(std::string_view text, DecorationStoryActionType& type);
bool ParseSetting(std::string_view text, DecorationStoryCameraActionType& type);
bool ParseSetting(std::string_view text, DecorationWalkDirection& direction);

class DecorationStoryAction : public engine::Component {
 public:
  engine::Setting<DecorationStoryActionType> Type{DecorationStoryActionType::Walk};
  engine::Setting<DecorationWalkDirection> Direction{DecorationWalkDirection::Up};
  engine::Setting<float> Duration{1};                    // seconds; doesn't apply to walks
  engine::Setting<int32_t> BuildingPointId, BuildingId;  // whose animation plays
  engine::Setting<std::string> AnimationName;
  engine::Setting<bool> IsLoop{true};
};
class DecorationStoryCameraAction : public engine::Component {
 public:
  engine::Setting<DecorationStoryCameraActionType> Type{DecorationStoryCameraActionType::Init};
  engine::Setting<float> Duration{1};
  engine::Setting<float> Size{1};  // half of the visible height
};
class DecorationStoryActionPath : public engine::Component {
 public:
  engine::Setting<int32_t> AreaId{100};  // the character gets the depth of its buildings
  engine::Setting<bool> IsLoop{false};
};

struct DecorationStoryData {
  engine::Ref<DecorationStoryActionPath> path;
  std::vector<engine::Ref<DecorationStoryAction>> actionList;
  std::vector<engine::Ref<DecorationStoryCameraAction>> cameraActionList;
};

// Plays such a scene with the character on its node.
class DecorationStoryExecutorComponent : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::Node>> PathRoot;  // a scene that plays from the start
  engine::Setting<float> Speed{1};                      // of walks, in units per second

  static DecorationStoryData ParsePath(engine::Node& root);
  // `over` is called once: at the first end, or when this component is destroyed.
  void SetData(DecorationStoryData data, engine::Callback<void()> over = nullptr);
  void Reset();                                                     // starts again from the beginning
  void QuickEnd();                                                  // does all remaining steps of the character at once
  void InsertHappyAnimation(std::string animation, float seconds);  // below 0: until ExitInsertAnimation()
  void ExitInsertAnimation();

  void OnStarted() override;
  void OnDestroyed() override { TellOver(); }

 private:
  engine::Task<> Play();
  engine::Task<> Act();
  engine::Task<> Film();
  engine::Task<> Walk(engine::Vec2 to);
  engine::Task<> MoveCamera(engine::Vec2 to, float size, float seconds);
  engine::Task<> EndInserted(float seconds, int32_t number);
  void Start(const DecorationStoryAction& action, bool quick);
  void TellOver();
  engine::Ref<DecorationNpcComponent> who_;
  DecorationStoryData data_;
  engine::Callback<void()> over_;
  engine::RunningTask playing_, acting_, filming_;
  size_t action_ = 0;
  int32_t inserted_ = 0;  // number of animations inserted so far
  bool Waits() const { return waits_ || glides_; }
  bool waits_ = false;   // for an inserted animation
  bool glides_ = false;  // the camera is on its way to a new place
};
