#pragma once
#include <map>
#include <set>
#include <string>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/enums/guide.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "engine/object/task.h"
#include "engine/scene/node.h"

// Runs the lessons, which are the tutorials of the game. Each step is a row of Configs/Game/guide. A feature registers
// its controls as targets, calls Trigger when the game has reached the point for a lesson, and calls FinishCurrent when
// the player has done what was asked.
class GuideSubSystem : public GlobalSystem<GuideSubSystem>, public IInitable {
 public:
  // Returns true if a lesson has begun. It holds the turn until it has ended, together with the steps that follow it.
  bool Trigger(GuideTrigger when, std::string_view param = "", LobbyTurn turn = {});
  void FinishCurrent(GuideTargetType target = GuideTargetType::None);  // None: finishes it whatever its target is
  void GiveUpLesson();                  // gives up the current step and all that would follow it
  void PutOff(GuideTargetType target);  // stops the lesson if it points at `target`, to show it another time
  bool IsFinished(std::string_view guideId) const;
  bool IsShowingGuide() const;
  bool HoldsPlayer() const;           // true while a lesson blocks everything but its target
  void Skip(GuideTrigger when);       // marks the lesson as done: the player did it unprompted
  std::string GetCurGuideId() const;  // also while the lesson still waits for its targets
  void ClearCacheFinishedGuide() { finishedNow_.clear(); }

  // Several nodes can be registered with the same type and param. GetTarget returns the latest one that is visible.
  void RegisterTarget(GuideTargetType type, engine::Ref<engine::Node> target, std::string_view param = "");
  engine::Ref<engine::Node> GetTarget(GuideTargetType type, std::string_view param = "") const;

 private:
  RowRef<Guide> Match(GuideTrigger when, std::string_view param) const;
  RowRef<Guide> Present() const;
  engine::Task<> Show();
  engine::Task<bool> WaitForTarget();
  engine::Task<> Chain(std::string guideId, LobbyTurn turn);
  void End(bool learnt);
  void Record(const Guide& row);
  void Drop();

  std::map<std::pair<GuideTargetType, std::string>, std::vector<engine::Ref<engine::Node>>> targets_;
  std::set<std::string, std::less<>> finishedNow_;  // since the game was started or level 1 was left
  std::string current_;                             // GuideId of the current step; empty: none
  LobbyTurn turn_;
  engine::RunningTask waiting_;
};

// The targets of a row, by index. TargetOf returns null while the target isn't visible.
size_t CountTargets(const Guide& row);
engine::Ref<engine::Node> TargetOf(const Guide& row, size_t index);

// Registers a condition under the name that rows use as TriggerCondition:
//   RegisterGuideCondition("IsTM", [] { return ...; });
bool RegisterGuideCondition(const char* name, bool (*holds)());
