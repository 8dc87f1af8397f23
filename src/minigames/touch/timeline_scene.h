#pragma once
#include <map>
#include <optional>
#include "config/rows/flg.h"
#include "config/table.h"
#include "engine/object/task.h"
#include "minigames/common/draw_area.h"
#include "minigames/scene/scripted_scene.h"

// An object in a scene that waits for a tap. The tap hides it and starts a timeline.
class OperateTarget : public engine::Component {
 public:
  engine::Setting<int32_t> timeline{0};  // negative: taps do nothing
  engine::Setting<float> interval{1};    // seconds until a finger that stays down touches again
};

// Plays a scene in which every tap starts a timeline from the tables: actions that show and move things or play sounds.
// A step ends after a certain number of timelines.
class TimelineScene : public engine::Object {
 public:
  TimelineScene(engine::Ref<engine::Node> root, DrawArea& area, int32_t level, ScenePlayer& player);
  engine::Task<> Play();  // until its last step is done

 private:
  engine::Task<> Do(RowRef<FLG::Step> step);
  engine::Task<> Count(int32_t timeline);    // runs it, and counts it if its row says so
  engine::Task<bool> Run(int32_t timeline);  // true: it counts towards the end of the step
  float Act(const FLG::Action& action);      // returns the seconds that it takes
  float Move(const FLG::Action& action);
  void PlayPart(const FLG::Action& action);
  void Play(engine::Ref<engine::Animator> figure, const std::string& clip, float from, float to, bool repeats);
  engine::Task<> Keep(engine::Ref<engine::Animator> figure, std::string clip, float to, bool repeats);
  std::vector<engine::Ref<OperateTarget>> Targets() const;
  engine::Ref<OperateTarget> Touched() const;
  void Point();
  engine::Ref<engine::Node> Find(const std::string& name) const { return root_->Find("Root/" + name); }

  engine::Ref<engine::Node> root_;
  ScenePlayer& player_;
  std::vector<const FLG::Step*> steps_;
  std::map<engine::Animator*, engine::RunningTask> kept_;  // by figure: makes its clip repeat or end
  std::optional<engine::Vec3> tap_, finger_;               // in the world; finger_: while it is down
  double againAt_ = 0;                                     // when a finger that stays down touches again, in game time
  int32_t count_ = 0;                                      // timelines that count and have ended in the current step
  float idle_ = 0;                                         // seconds without a tap
};
