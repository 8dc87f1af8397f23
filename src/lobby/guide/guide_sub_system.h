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

// The tutorials, one row of Configs/Game/guide each. A feature tells that a point of the game is reached, lets its
// controls be pointed at, and says when the player did what was asked.
class GuideSubSystem : public GlobalSystem<GuideSubSystem>, public IInitable {
 public:
  // True: one began. It holds the turn until it has ended, with those that follow it.
  bool Trigger(GuideTrigger when, std::string_view param = "", LobbyTurn turn = {});
  void FinishCurrent(GuideTargetType target = GuideTargetType::None);  // None: whatever it points at
  void LeaveOut();                      // the present one, with all that would follow from it
  void PutOff(GuideTargetType target);  // he has closed what the present one points at: another time
  bool IsFinished(std::string_view guideId) const;
  bool IsShowingGuide() const;
  bool HoldsPlayer() const;           // it shows, and keeps him from all else
  void Skip(GuideTrigger when);       // he has done by himself what it would teach
  std::string GetCurGuideId() const;  // also while it still waits for its controls
  void ClearCacheFinishedGuide() { finishedNow_.clear(); }

  // Several may stand under one key: the latest one that is seen counts.
  void RegisterTarget(GuideTargetType type, engine::Ref<engine::Node> target, std::string_view param = "");
  engine::Ref<engine::Node> GetTarget(GuideTargetType type, std::string_view param = "") const;

 private:
  RowRef<Guide> Match(GuideTrigger when, std::string_view param) const;
  RowRef<Guide> Present() const;
  engine::Task<> Show();
  engine::Task<bool> Rest();
  engine::Task<> Chain(std::string guideId, LobbyTurn turn);
  void End(bool learnt);
  void Record(const Guide& row);
  void Drop();

  std::map<std::pair<GuideTargetType, std::string>, std::vector<engine::Ref<engine::Node>>> targets_;
  std::set<std::string, std::less<>> finishedNow_;  // in this run
  std::string current_;                             // its GuideId; empty: none
  LobbyTurn turn_;
  engine::RunningTask waiting_;
};

// What a row points at, by index; the node is none while it isn't on the screen.
size_t CountTargets(const Guide& row);
engine::Ref<engine::Node> TargetOf(const Guide& row, size_t index);

// By the name that the table's rows use:  RegisterGuideCondition("IsTM", [] { return ...; });
bool RegisterGuideCondition(const char* name, bool (*holds)());
