#pragma once
#include <vector>
#include "core/enums/lobby.h"
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "engine/object/event.h"

// Asks players to confirm their e-mail address, and gives them a gift for that.
class MailBackController : public GlobalSystem<MailBackController>, public IInitable {
 public:
  using ESubscriptState = MailBackControllerESubscriptState;
  void Init() override;

  bool ShowGift(LobbyTurn turn);  // for a confirmed address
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
