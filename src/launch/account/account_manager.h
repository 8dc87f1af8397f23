#pragma once
#include <memory>
#include <string>
#include "core/manager.h"
#include "core/services/account_service.h"
#include "engine/object/completion.h"
#include "engine/object/task.h"
#include "sdk/social_login.h"

namespace wire {
class CLogin;
class SLogin;
}  // namespace wire

enum class Provider : uint8_t { Facebook, Apple, Email };
enum class BindAnswer : uint8_t { Bound, Cancelled, Failed };  // Bound: maybe after switching to another player

// Knows who is playing, and which accounts identify the player on another device. Logs in again by itself when a
// session has ended.
class AccountManager : public Manager<AccountManager>, public AccountService {
 public:
  void InitImmediately() override;
  void OnFrame(float delta) override;

  engine::Task<bool> Login();  // uses the first method that applies; also settles which save to keep
  bool IsBound(Provider provider) const;
  // Returns false also if the player must first sign in there again, after their account was used on another device.
  bool IsConnected(Provider provider) const { return IsBound(provider) && (HasLogin() || !MustAsk()); }
  engine::Task<BindAnswer> Bind(Provider provider);
  engine::Task<bool> Unbind(Provider provider);
  static bool Supports(Provider provider);           // this device can sign in there
  engine::Task<int32_t> SendCode(std::string mail);  // 0, or the server's error
  engine::Task<int32_t> BindMail(std::string mail, std::string code);
  void RenewSession();  // logs in again, which tells the server what has changed about the player
  const std::string& LastErrorMessage() const { return lastErrorMessage_; }  // from the server, for the last binding

  LoginStatus Status() const override { return loginStatus_; }
  std::string Token() const override { return token_; }
  void OnTokenExpire() override;
  void OnRefreshTokenExpire() override;
  void Clear() override;
  bool ChoosesProgress() const override;

 private:
  engine::Task<bool> Request(std::shared_ptr<wire::CLogin> login);
  engine::Task<bool> LoginWith(Provider provider);  // as the user who has just signed in there
  engine::Task<SocialLogin::End> SignIn(Provider provider, bool anew = false);
  engine::Task<int32_t> LinkAccount(Provider provider);  // returns 0, or the server's error
  bool MustAsk() const;                                  // true: a login would ask the player to sign in
  engine::Task<bool> AgreeOnProfile();
  void OnLoginSuccess(const wire::SLogin& answer);
  void UpdateStorageAfterLogin();
  void AutoLogin(float delta);
  void RefreshActiveDays();

  LoginStatus loginStatus_ = LoginStatus::Logout;
  std::string token_, refreshToken_, lastErrorMessage_;
  std::shared_ptr<const wire::SLogin> loginResult_;  // the last answer
  bool underWay_ = false;                            // a login is running, including the choice of progress
  engine::Completion<bool> running_;                 // its result
  bool loginCalled_ = false;
  bool asks_ = false;  // may ask the player once to sign in, because they have played on another device
  float autoLoginTimer_ = 0, refreshActiveTimer_ = 0;
  Service<AccountService> service_{this};
};
