#pragma once
#include <string>
#include "core/manager.h"
#include "core/services/account_service.h"
#include "engine/object/task.h"

enum class Provider : uint8_t { Facebook, Apple, Email };
enum class BindAnswer : uint8_t { Bound, Cancelled, Failed };  // Bound: also after the switch to the other player

// Who plays, and by what he is known again on another device.
class AccountManager : public Manager<AccountManager>, public AccountService {
 public:
  engine::Task<bool> Login();  // the first way that applies; the profile step included
  bool IsBound(Provider provider) const;
  engine::Task<BindAnswer> Bind(Provider provider);
  engine::Task<bool> Unbind(Provider provider);
  engine::Task<int32_t> SendCode(std::string mail);  // 0, or the server's error
  engine::Task<int32_t> BindMail(std::string mail, std::string code);
};
