#pragma once
#include <vector>
#include "core/enums/lobby.h"
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "engine/object/event.h"

// Players are asked for an e-mail address, by which they find their progress again. Whoever has confirmed one gets a
// gift.
class MailBackController : public GlobalSystem<MailBackController>, public IInitable {
 public:
  using ESubscriptState = MailBackControllerESubscriptState;
  void Init() override;

  bool ShowGift(LobbyTurn turn);  // for the address that he has given
  bool TryPop(LobbyTurn turn);
  ESubscriptState SubscriptState() const;
  void SetSubscriptState(ESubscriptState state);
  engine::Event<> OnSubscriptStateChange;
  std::vector<ItemData> GetSubscripRewardCfgs() const;
  void ClaimBindReward();

 private:
  void OnGameWin();
  void OnLogin();
  bool MayAsk() const;
};
