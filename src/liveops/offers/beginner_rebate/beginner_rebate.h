#pragma once
#include <string>
#include "config/rows/game_system.h"
#include "config/table.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "engine/object/callback.h"

struct IAPSuccessEvent;

// For new players: coins that they put into the piggy bank today become more coins tomorrow. From the second time on,
// they have to make a purchase first, and each step costs more coins than the last. Nobody takes part unless
// Configs/GameSystem/global sets BeginnerRebateLength and BeginnerrebateThreshold.
class BeginnerRebateController : public GlobalSystem<BeginnerRebateController>, public IInitable {
 public:
  void Init() override;
  void OnNewDay();
  void Enrol();  // lets new players take part; called when they come home
  bool IsOpen() const;
  bool IsInPreview() const;
  bool HaveReward() const;  // the saved coins can be claimed
  bool CanShowEntry() const { return HaveReward() || IsOpen() || IsInPreview(); }
  bool HaveSaveChance() const;
  RowRef<BeginnerRebate> GetCurCfg() const;  // null: not started, or all steps are done
  int32_t GetRewardCnt() const;              // coins to be claimed
  int64_t UnlockLeftMs() const;
  int64_t EndMs() const;

  enum class Refusal : uint8_t { None, NoCoins, NoChance, Waits };
  Refusal MaySave() const;
  bool Save(const std::string& source);      // takes the coins and draws the reward at once; false: not possible now
  int32_t Claim(const std::string& source);  // grants the coins, returns how many, and starts the next step
  bool TryPop(LobbyTurn turn);

 private:
  bool IsActivity() const;
  void OnSale(const IAPSuccessEvent& sale);
  int32_t levels_ = 0;  // levels played since the game was started
};
bool OpenBeginnerRebate(const std::string& source, LobbyTurn turn = {});
