#pragma once
#include <memory>
#include "core/sub_system.h"
#include "modes/match/level/level_stop.h"

namespace brimwell_bi {
class BiEventBrimwell_LevelInfo;
}
struct TMatchTripleEvent;

// The statistics of a main or special level: one record, sent when the level begins and again when it ends. At the end
// it is sent a frame late, because live events add what they have collected when they hear of a win.
class GameBIManager : public GlobalSystem<GameBIManager>, public IInitable {
 public:
  enum class Command : int32_t { Toy = 1, Booster = 2 };

  GameBIManager();
  ~GameBIManager() override;
  void Init() override;
  brimwell_bi::BiEventBrimwell_LevelInfo& LevelInfo() { return *info_; }
  void AddPlayFrame(Command command, int32_t item);
  void CountUse(int32_t item);
  void CountRevive(LevelStop reason, bool video);
  void SetFirstRevieData();  // notes what was collected before the first continue
  void Finish(const char* result, LevelStop reason);

 private:
  void OnEnter();
  void OnEnterActivity();
  void EnterLevel(const char* type);
  void OnTriple(const TMatchTripleEvent& event);
  engine::Task<> AddLater(Command command, int32_t item);
  engine::Task<> SendLater();
  std::unique_ptr<brimwell_bi::BiEventBrimwell_LevelInfo> info_;
  int32_t goalsTaken_ = 0, othersTaken_ = 0;
  bool revived_ = false;
};
