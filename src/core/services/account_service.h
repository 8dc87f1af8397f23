#pragma once
#include <cstdint>
#include <string>
#include "core/services/service.h"

enum class LoginStatus : int32_t { Logout = 0, LoginLocking = 1, Login = 2, TokenExpired = 3 };

// The player's account, as other parts of the game see it.
class AccountService {
 public:
  virtual ~AccountService() = default;
  virtual LoginStatus Status() const { return LoginStatus::Logout; }
  bool HasLogin() const { return Status() == LoginStatus::Login; }
  virtual std::string Token() const { return {}; }  // for requests; never log it
  // The server has refused the access token. The next request that needs a login waits for a new one.
  virtual void OnTokenExpire() {}
  // The account was used on another device.
  virtual void OnRefreshTokenExpire() {}
  virtual void Clear() {}  // forgets the tokens, so that the player is logged out
  // Returns true while the player chooses between the progress of this device and the server's. Neither may be
  // overwritten then.
  virtual bool ChoosesProgress() const { return false; }
};
using Account = Service<AccountService>;
