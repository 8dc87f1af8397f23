#pragma once
#include <string>
#include "core/services/service.h"

struct StorageProfile;

// What SDKEventsHandler needs from the login, the shop and other features.
class SessionService {
 public:
  virtual ~SessionService() = default;
  virtual void BackToLogin();  // closes all screens first
  // Lets the player choose between the progress on this device and on the server.
  virtual void ChooseProgress(const StorageProfile& /*server*/) {}
  // The preference that is set until the player has chosen. If it is set at the start, the game asks again.
  static constexpr const char* kChoosing = "ChoosingProgress";
  virtual void SetChoosing(bool) {}  // true: such a choice must not be offered now
  // Returns true once after the player has confirmed that the account is to be deleted.
  virtual bool TakeDeletionConfirmed() { return false; }
  virtual void DeliverPurchase(const std::string& /*productId*/) {}
  virtual void RefreshMarketing() {}
};
using Session = Service<SessionService>;
