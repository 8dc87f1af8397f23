#pragma once
#include <vector>
#include "core/item_data.h"
#include "core/manager.h"
#include "launch/account/account_manager.h"

// Binds the game to a Facebook or Apple account, with which players can get their progress back. The first binding of
// each kind earns a gift, which is noted in the save at once and granted when the player is at home.
class BindingModel : public Manager<BindingModel> {
 public:
  engine::Task<bool> Bind(Provider provider);  // blocks touches until it is done, and shows failures to the player
  static std::vector<ItemData> Gift(Provider provider);  // empty if the player has had it, even in another installation
  static std::string Coins(Provider provider);           // the number of coins in the gift
};
