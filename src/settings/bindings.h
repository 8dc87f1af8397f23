#pragma once
#include <vector>
#include "core/item_data.h"
#include "core/manager.h"
#include "launch/account/account_manager.h"

// Ties the game to an account of a social network, by which the player finds his progress again. The first time brings
// a gift: it is noted in his save before any screen hears of it, and handed over at home.
class BindingModel : public Manager<BindingModel> {
 public:
  engine::Task<bool> Bind(Provider provider);  // nothing else can be touched meanwhile; a failure is told here
  static std::vector<ItemData> Gift(Provider provider);  // nothing once he has had it, in whichever installation
  static std::string Coins(Provider provider);           // how many are in the gift
};
