#pragma once
#include <string>
#include "core/services/service.h"

struct StorageProfile;

// What notices of the services below ask of the login, the help desk, the shop and the player's segment.
class SessionService {
 public:
  virtual ~SessionService() = default;
  virtual void BackToLogin();  // closes all screens first
  // The player chooses between his progress here and on the server.
  virtual void ChooseProgress(const StorageProfile& /*server*/) {}
  virtual void SetChoosing(bool) {}                       // whether such a choice may not be asked for now
  virtual bool TakeDeletionConfirmed() { return false; }  // the account was just deleted, so that its end is no news
  virtual void DeliverPurchase(const std::string& /*productId*/) {}
  virtual void RefreshMarketing() {}
};
using Session = Service<SessionService>;
