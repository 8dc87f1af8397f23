#pragma once
#include "config/rows/game.h"
#include "config/table.h"
#include "core/sub_system.h"

struct IAPSuccessEvent;

// A pack that is sold where a level is about to be lost: with it the level goes on for free. Its price follows the
// player, up with each purchase and down when he declines several times in a row.
class ReviveGiftPackController : public GlobalSystem<ReviveGiftPackController>, public IInitable {
 public:
  void Init() override;
  void Release() override {}
  bool IsUnLock() const;
  bool CanShow() const;  // again only after a while
  // Draws one of the packs at the player's price level; none: the tables have none.
  RowRef<Game::ReviveGiftPack> GetCurrentShowPack();
  void SetShowTime();
  void AddNotBuyTimes();  // it was shown and not bought
  void CheckUpBuyLevel();
  void CheckDownBuyLevel();

 private:
  void OnSale(const IAPSuccessEvent& event);
};
