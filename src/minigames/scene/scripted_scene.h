#pragma once
#include <algorithm>
#include <string>
#include <utility>
#include <vector>
#include "config/rows/scene.h"
#include "config/table.h"
#include "engine/motion/animator.h"
#include "engine/object/task.h"
#include "minigames/common/draw_area.h"

// The screen on which a scene is played.
class ScenePlayer {
 public:
  virtual ~ScenePlayer() = default;
  virtual void Progress(float part) = 0;      // of the whole scene
  virtual void Hand(engine::Vec3 place) = 0;  // points there, in the world
  virtual void NoHand() = 0;
  virtual void Sound(const std::string& name, bool loop) = 0;  // one that loops already goes on
  virtual void Quiet() = 0;                                    // ends what loops
  virtual engine::Task<> Cover(bool on) = 0;                   // the scene, while it changes
};

// What is told about a scene: its groups, and the steps of each.
struct SceneScript {
  const SceneView* view = nullptr;
  std::vector<const SceneGroup*> groups;
  std::vector<std::vector<const SceneStep*>> steps;
};
template <class Id, class Group, class Step>
SceneScript MakeScript(const SceneView& view, const std::vector<Id>& ids, const std::vector<Group>& groups,
                       const std::vector<Step>& steps) {
  SceneScript script{&view};
  for (Id id : ids)
    for (auto& group : groups) {
      if (group.Id != int32_t(id)) continue;
      script.groups.push_back(&group);
      auto& own = script.steps.emplace_back();
      for (int32_t wanted : group.StepIds)
        for (auto& step : steps)
          if (step.Id == wanted) own.push_back(&step);
    }
  return script;
}

// Plays a scene with the player's finger: taps, drags, swipes, holds, rubs. Its end stops it.
class ScriptedScene : public engine::Object {
 public:
  ScriptedScene(engine::Ref<engine::Node> root, DrawArea& area, SceneScript script, ScenePlayer& player);
  engine::Task<> Play();  // until its last step is done and its ending was seen
  size_t Group() const { return group_; }
  void Hurry() { hurried_ = true; }  // its ending was seen enough
  engine::Task<> Rest(float seconds);

 private:
  using Step = RowRef<SceneStep>;
  // --- which steps the finger may do now
  Step Next() const;  // of the group; none: all are done
  std::vector<Step> Live() const;
  bool IsFree(Step step) const;                           // what it needs is done
  bool AllDone(const std::vector<int32_t>& steps) const;  // of this group
  bool IsOfGroup(int32_t id) const;
  bool Done(int32_t step) const { return std::ranges::find(done_, step) != done_.end(); }

  // --- one step
  engine::Task<Step> Act(Step step);
  engine::Task<Step> Tapped(Step step);
  engine::Task<Step> Dragged(Step step);
  engine::Task<> Swiped(Step step, bool twoFingers);
  engine::Task<> Held(Step step);
  engine::Task<> Rubbed(Step step, bool erase);
  void Enter(Step step);
  engine::Task<> Begin(Step step);   // what moves by itself before the finger may begin
  engine::Task<> Result(Step step);  // what a tap or a drag leads to
  void Leave(Step step);

  // --- its parts
  engine::Ref<engine::Node> Find(const std::string& path) const { return root_->Find(path); }
  void Show(const std::vector<std::string>& paths, bool on, size_t from = 0);
  // Clips joined by "-", one after the other.
  engine::Task<> Move(engine::Ref<engine::Animator> figure, std::string clips);
  engine::Task<> Move(std::vector<std::string> figures, std::vector<std::string> clips);  // together
  void Pose(Step step, float part);
  // What is heard and felt while a finger works: nothing while it is up.
  void Work(Step step, float part);
  engine::Task<> SoundOf(Step step);
  engine::Task<> HideLater(Step step);
  void Tell(float part);  // played of the present step
  bool Hits(const std::string& path, engine::Vec3 at) const;
  void Point(Step step, const std::string& from, std::optional<engine::Vec3> at = {});  // at: not its target's middle
  void TakeTool(Step step, engine::Vec3 to);

  engine::Ref<engine::Node> root_;
  engine::Ref<DrawArea> area_;
  const SceneScript script_;
  ScenePlayer& player_;
  size_t group_ = 0;
  std::vector<int32_t> done_;                                              // ids
  std::vector<std::pair<engine::Ref<engine::Node>, engine::Vec3>> homes_;  // of the tools

  // --- the finger, in the world
  bool down_ = false, pressed_ = false, lifted_ = false;    // pressed, lifted: since it was asked last
  bool spent_ = false;                                      // it still lies there from the step before
  engine::Vec3 at_, from_;                                  // now, and where it came down
  std::vector<std::pair<engine::Vec3, engine::Vec3>> way_;  // of this step, and not yet followed: a quick hand turns
                                                            // and lets go between two frames
  float idle_ = 0;                                          // seconds without it
  float posed_ = 0;                                         // part of the clip that follows it
  bool second_ = false, hurried_ = false;                   // second: the step's other sound was heard
};
