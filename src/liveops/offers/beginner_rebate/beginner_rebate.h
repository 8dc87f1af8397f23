#pragma once
#include <string>
#include "config/rows/game_system.h"
#include "config/table.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "engine/object/callback.h"

struct IAPSuccessEvent;

// For newcomers: coins that go into the pig today come out as more of them tomorrow. A purchase allows the next such
// saving. Each step is dearer than the last.
class BeginnerRebateController : public GlobalSystem<BeginnerRebateController>, public IInitable {
 public:
  void Init() override;
  void OnNewDay();
  bool IsOpen() const;
  bool IsInPreview() const;
  bool HaveReward() const;  // the saved coins can be claimed
  bool CanShowEntry() const { return HaveReward() || IsOpen() || IsInPreview(); }
  bool HaveSaveChance() const;
  RowRef<BeginnerRebate> GetCurCfg() const;  // none: the ladder is over
  int32_t GetRewardCnt() const;              // coins saved
  int64_t UnlockLeftMs() const;
  int64_t EndMs() const;

  enum class Refusal : uint8_t { None, NoCoins, NoChance, Waits };
  Refusal MaySave() const;
  bool Save(const std::string& source);      // drawn, paid and kept in one step; false: it wasn't possible any more
  int32_t Claim(const std::string& source);  // coins, granted; the next step begins
  bool TryPop(LobbyTurn turn);

 private:
  bool IsActivity() const;
  void OnSale(const IAPSuccessEvent& sale);
  int32_t levels_ = 0;  // returns from them in this run
};
bool OpenBeginnerRebate(const std::string& source, LobbyTurn turn = {});
