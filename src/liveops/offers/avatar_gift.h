#pragma once
#include <vector>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"

struct IAPSuccessEvent;

// Portraits for less, for players who have bought before. The offer comes in rounds, and a purchase ends its round.
// Within one, the pack changes from time to time to the next that the player doesn't have yet.
class AvatarGiftModel : public GlobalSystem<AvatarGiftModel>, public IInitable {
 public:
  void Init() override;

  bool CanShow();  // opens the next round when its time has come: ask it only to show the offer
  bool CheckPop(LobbyTurn turn);
  bool OpenMainView(LobbyTurn turn = {});
  int64_t EndMs() const;  // of the round
  int32_t GetCurDiscount() const;

  RowRef<AvatarGiftReward> GetCurRewardData();  // what it offers now; none: the player has it all
  static std::vector<ItemData> GetItemDatas(const AvatarGiftReward& pack);
  void SaveTempDatas(const AvatarGiftReward& pack);  // before it is paid: a late delivery must not end a later round

 private:
  RowRef<AvatarGiftReward> NextPack(int32_t from) const;  // which the player lacks, from this level on and around
  RowRef<AvatarGiftRound> RoundOf(int32_t id) const;      // the last one repeats for ever
  void CheckRewardLevelPlus();
  void StartRound(int32_t id);
  void OnIAPSuccessEvent(const IAPSuccessEvent& sale);
};
