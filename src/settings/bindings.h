#pragma once
#include <vector>
#include "core/item_data.h"
#include "core/manager.h"
#include "launch/account/account_manager.h"

// Binds the game to an account of a social network, with which players can get their progress back. The first time they
// get a gift. It is noted in the save before any screen is told, and granted at home.
class BindingModel : public Manager<BindingModel> {
 public:
  engine::Task<bool> Bind(Provider provider);  // blocks touches until it is done, and shows failures to the player
  static std::vector<ItemData> Gift(Provider provider);  // empty if the player has had it, even in another installation
  static std::string Coins(Provider provider);           // the number of coins in the gift
};
