#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <utility>
#include <vector>
#include "config/rows/scene.h"
#include "config/table.h"
#include "engine/motion/animator.h"
#include "engine/object/task.h"
#include "engine/ui/canvas.h"
#include "engine/ui/video_player.h"
#include "minigames/common/draw_area.h"

// The screen on which a scene is played.
class ScenePlayer {
 public:
  virtual ~ScenePlayer() = default;
  virtual void Progress(float part) = 0;  // of the whole scene, 0 to 1
  // Points at a place in the world or, if two fingers are needed, at two.
  virtual void Hand(engine::Vec3 place, float scale, std::optional<engine::Vec3> second) = 0;
  virtual void NoHand() = 0;
  virtual void Tremble() = 0;                                  // one short vibration
  virtual void Sound(const std::string& name, bool loop) = 0;  // a looping sound that has already begun goes on
  virtual void StopSound(const std::string& name) = 0;
  virtual void PauseLoopingSounds() = 0;
  virtual void StopLoopingSounds() = 0;
  virtual const char* RevealSound() const = 0;  // for the end, when the player sees the scene before and after
  virtual void Celebrate() = 0;
  virtual engine::Task<> Cover(bool on) = 0;  // hides the scene while it changes
};

// The description of a scene: its groups, and the steps of each.
struct SceneScript {
  const SceneView* view = nullptr;
  std::vector<const SceneGroup*> groups;
  std::vector<std::vector<const SceneStep*>> steps;
  std::string films;  // folder of its film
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

// Plays a scene in which the player taps, drags, swipes, holds and rubs. Destroying this object stops the scene.
class ScriptedScene : public engine::Object {
 public:
  ScriptedScene(engine::Ref<engine::Node> root, DrawArea& area, SceneScript script, ScenePlayer& player);
  engine::Task<> Play();  // until the last step is done and the ending is over
  size_t Group() const { return group_; }
  void Hurry() { hurried_ = true; }  // skips the rest of the ending
  engine::Task<> Wait(float seconds);

 private:
  using Step = RowRef<SceneStep>;
  // --- which steps the finger may do now
  Step Next() const;  // of the group; null: all are done
  std::vector<Step> Live() const;
  bool IsFree(Step step) const;                           // the steps that it needs are done
  bool AllDone(const std::vector<int32_t>& steps) const;  // ignores steps of other groups
  bool IsOfGroup(int32_t id) const;
  bool Done(int32_t step) const { return std::ranges::find(done_, step) != done_.end(); }

  // --- one step
  engine::Task<Step> Act(Step step);
  engine::Task<Step> Tapped(Step step);
  engine::Task<Step> Dragged(Step step);
  Step Reached(Step step) const;     // null: the tool was dropped beside its targets
  engine::Task<> Filled(Step step);  // swiped or pressed until it is done
  engine::Task<> Rubbed(Step step, bool erase);
  void Enter(Step step);
  engine::Task<> Begin(Step step);   // the animations before the player may begin
  engine::Task<> Result(Step step);  // what a tap or a drag leads to
  engine::Task<> Watch(Step step);   // the part of the film that a tap leads to
  void Leave(Step step);
  engine::Task<> ShowBefore();  // at the end: how the scene looked before, and how it looks now

  // --- its parts
  engine::Ref<engine::Node> Find(const std::string& path) const;
  void Show(const std::vector<std::string>& paths, bool on, size_t from = 0);
  // Plays clips one after the other. Their names are joined by "-".
  engine::Task<> Move(engine::Ref<engine::Animator> figure, std::string clips);
  engine::Task<> Move(std::vector<std::string> figures, std::vector<std::string> clips);  // all at the same time
  void Pose(Step step, float part);
  // Plays the sounds of a step while a finger works at it, and pauses them while it is up.
  void Work(Step step, float part);
  engine::Task<> SoundOf(Step step);
  engine::Task<> HideLater(Step step);
  void ReportProgress(float part);  // part: of the current step
  bool Hits(engine::Ref<engine::Node> node, engine::Vec3 at) const;
  void ShowTarget(Step step, bool on);  // unless it is rubbed
  // start: where the hand comes from; at: where it points, instead of the target.
  void Point(Step step, engine::Ref<engine::Node> start, std::optional<engine::Vec3> at = {});

  // --- tools
  struct Tool {
    std::string path;  // doesn't lead to it while it is attached to a figure
    engine::Ref<engine::Node> node, parent;
    size_t index;  // among its siblings
    engine::Vec3 position, scale;
    engine::Quat rotation;
  };
  engine::Ref<engine::Node> ToolOf(Step step) const;
  engine::Ref<engine::Node> GripOf(Step step) const;  // the part under the finger: its child "collision", or all of it
  void TakeTool(Step step, engine::Vec3 to);
  void SortTools();        // gives all tools their places among their siblings back
  void Attach(Step step);  // to a figure, so that it moves with it

  engine::Ref<engine::Node> root_;
  engine::Ref<DrawArea> area_;
  const SceneScript script_;
  ScenePlayer& player_;
  size_t group_ = 0;
  std::vector<int32_t> done_;                // ids
  std::vector<Tool> tools_;                  // as the scene began; in the order of their indices
  engine::Ref<engine::CanvasGroup> before_;  // a copy of the scene as it began; null in films
  engine::Ref<engine::VideoPlayer> film_;

  // --- the finger, in the world
  bool down_ = false, pressed_ = false, lifted_ = false;    // pressed, lifted: since they were last checked
  bool spent_ = false;                                      // it has been down since the previous step
  engine::Vec3 at_, from_;                                  // now, and where it came down
  std::vector<std::pair<engine::Vec3, engine::Vec3>> way_;  // movements still to be handled, maybe several in a frame
  float idle_ = 0;                                          // seconds without a touch
  float posed_ = 0;                                         // how much of the clip that the finger drives has played
  bool second_ = false, hurried_ = false;                   // second: the step's second sound has played
};
