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
enum class BindAnswer : uint8_t { Bound, Cancelled, Failed };  // Bound: also after the switch to the other player

// Who plays, and by what he is known again on another device. It logs in again by itself when a session has ended.
class AccountManager : public Manager<AccountManager>, public AccountService {
 public:
  void InitImmediately() override;
  void OnFrame(float delta) override;

  engine::Task<bool> Login();  // the first way that applies; the profile step included
  bool IsBound(Provider provider) const;
  engine::Task<BindAnswer> Bind(Provider provider);
  engine::Task<bool> Unbind(Provider provider);
  static bool Supports(Provider provider);           // this device can sign in there
  engine::Task<int32_t> SendCode(std::string mail);  // 0, or the server's error
  engine::Task<int32_t> BindMail(std::string mail, std::string code);
  void RenewSession();  // the next login tells the server what has changed about the player
  const std::string& LastErrorMessage() const { return lastErrorMessage_; }  // the server's, of the last binding

  LoginStatus Status() const override { return loginStatus_; }
  std::string Token() const override { return token_; }
  void OnTokenExpire() override;
  void OnRefreshTokenExpire() override;
  void Clear() override;
  bool ChoosesProgress() const override;

 private:
  engine::Task<bool> Request(std::shared_ptr<wire::CLogin> login);
  engine::Task<bool> LoginWith(Provider provider);  // as whoever has just signed in there
  engine::Task<SocialLogin::End> SignIn(Provider provider, bool anew = false);
  engine::Task<int32_t> Tie(Provider provider);  // that account to this player: 0, or the server's error
  bool MustAsk() const;                          // a login would open a sign-in
  engine::Task<bool> AgreeOnProfile();
  void OnLoginSuccess(const wire::SLogin& answer);
  void UpdateStorageAfterLogin();
  void AutoLogin(float delta);
  void RefreshActiveDays();

  LoginStatus loginStatus_ = LoginStatus::Logout;
  std::string token_, refreshToken_, lastErrorMessage_;
  std::shared_ptr<const wire::SLogin> loginResult_;  // the last answer
  bool underWay_ = false;                            // a login, the choice of progress included
  engine::Completion<bool> running_;                 // its answer
  bool loginCalled_ = false;
  bool asks_ = false;  // him to sign in, once, since he has played elsewhere meanwhile
  float autoLoginTimer_ = 0, refreshActiveTimer_ = 0;
  Service<AccountService> service_{this};
};
