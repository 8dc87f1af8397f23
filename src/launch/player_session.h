#pragma once
#include <utility>
#include "engine/object/object.h"
#include "launch/session_service.h"

// The game's SessionService. Passes each call on to the feature that handles it.
class PlayerSession : public engine::Object, public SessionService {
 public:
  void ChooseProgress(const StorageProfile& server) override;
  void SetChoosing(bool choosing) override;
  bool TakeDeletionConfirmed() override { return std::exchange(deletionConfirmed, false); }
  void DeliverPurchase(const std::string& productId) override;
  void RefreshMarketing() override;
  static inline bool deletionConfirmed = false;  // true: the player has just confirmed the deletion of the account

 private:
  Service<SessionService> service_{this};
};
