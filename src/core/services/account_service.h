#pragma once
#include <cstdint>
#include <string>
#include "core/services/service.h"

enum class LoginStatus : int32_t { Logout = 0, LoginLocking = 1, Login = 2, TokenExpired = 3 };

// The player's account, as the store, the request layer and the screens see it.
class AccountService {
 public:
  virtual ~AccountService() = default;
  virtual LoginStatus Status() const { return LoginStatus::Logout; }
  bool HasLogin() const { return Status() == LoginStatus::Login; }
  virtual std::string Token() const { return {}; }  // goes into requests, never into a log
  // The server refused the access token: the next request that needs a login waits for a new one.
  virtual void OnTokenExpire() {}
  // The account was used on another device.
  virtual void OnRefreshTokenExpire() {}
  virtual void Clear() {}  // forgets the tokens: nobody is logged in any more
  // The player is choosing between the progress of this device and that of the server: neither may be overwritten.
  virtual bool ChoosesProgress() const { return false; }
};
using Account = Service<AccountService>;
