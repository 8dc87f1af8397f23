#pragma once
#include <memory>
#include "core/sub_system.h"
#include "modes/match/level/level_stop.h"

namespace brimwell_bi {
class BiEventBrimwell_LevelInfo;
}
struct TMatchTripleEvent;

// The statistics of the level that is played: one record, sent as the level begins and once more as it ends. Events
// write what they gathered into it when they hear of a win; it goes out a frame later.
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
  void SetFirstRevieData();  // once a level: what was collected before it went on
  void Finish(const char* result, LevelStop reason);

 private:
  void OnEnter();
  void OnEnterActivity();
  void EnterLevel(const char* type);
  void OnTriple(const TMatchTripleEvent& event);
  engine::Task<> AddLater(Command command, int32_t item);
  engine::Task<> SendLater();
  std::unique_ptr<brimwell_bi::BiEventBrimwell_LevelInfo> info_;
  int32_t goals_taken_ = 0, others_taken_ = 0;
  bool revived_ = false;
};
