#pragma once
#include <vector>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"

struct IAPSuccessEvent;

// Packs with a portrait, for players who have already bought something in the triple match. The offer comes in rounds,
// and a purchase ends the round. Within a round, the offered pack changes from time to time to the next one that the
// player doesn't have.
class AvatarGiftModel : public GlobalSystem<AvatarGiftModel>, public IInitable {
 public:
  void Init() override;

  bool CanShow();  // may start the next round, so call it only to show the offer
  bool CheckPop(LobbyTurn turn);
  bool OpenMainView(LobbyTurn turn = {});
  int64_t EndMs() const;  // end of the round
  int32_t GetCurDiscount() const;

  RowRef<AvatarGiftReward> GetCurRewardData();  // the pack on offer; null: the player has them all
  static std::vector<ItemData> GetItemDatas(const AvatarGiftReward& pack);
  // Call this before the payment, so that a late delivery doesn't end a later round.
  void SaveTempDatas(const AvatarGiftReward& pack);

 private:
  // Returns the next unbought pack from this RewardLevel on, else the first unbought one.
  RowRef<AvatarGiftReward> NextPack(int32_t from) const;
  RowRef<AvatarGiftRound> RoundOf(int32_t id) const;  // the last round repeats forever
  void CheckRewardLevelPlus();
  void StartRound(int32_t id);
  void OnIAPSuccessEvent(const IAPSuccessEvent& sale);
};
