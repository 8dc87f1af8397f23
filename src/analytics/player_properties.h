#pragma once
#include <string>
#include "core/enums/shop.h"
#include "core/manager.h"
#include "engine/object/task.h"

// What the game server knows of the player, and how likely he is to pay: by what he has paid, by what others foretell,
// or by the campaign that brought him. Only what a campaign foretells is saved and told.
class PlayerPropertiesManager : public Manager<PlayerPropertiesManager> {
 public:
  void Init();  // once the player is logged in
  PlayerPurchaseType PurchaseType() const { return type_; }
  static std::string Kept();  // the server's record of him, a wire::Personas in bytes; empty before the first

 private:
  engine::Task<> Keep();
  engine::Task<> Sync();
  engine::Task<> Upload();
  void Foretell();
  engine::Task<> AskForCampaign();
  PlayerPurchaseType type_{};
  bool started_ = false;
};
