#pragma once
#include <string>
#include "core/enums/shop.h"
#include "core/manager.h"
#include "engine/object/task.h"

// Exchanges the player's properties with the game server, and predicts how likely the player is to pay. This is based
// on past payments, on the campaign that led to the install, or on the forecast of an external service. Only a
// campaign's forecast is saved and sent.
class PlayerPropertiesManager : public Manager<PlayerPropertiesManager> {
 public:
  void Init();  // call this when the player is logged in
  PlayerPurchaseType PurchaseType() const { return type_; }
  static std::string Kept();  // the server's record: a serialised wire::Personas; empty until it is known

 private:
  engine::Task<> Keep();
  engine::Task<> Sync();
  engine::Task<> Upload();
  void PredictPurchases();
  engine::Task<> AskForCampaign();
  PlayerPurchaseType type_{};
  bool started_ = false;
};
