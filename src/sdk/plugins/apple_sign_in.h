#pragma once
#include "sdk/apple_id.h"

// Signs players in with their Apple account. At the start, forgets the stored account id if they have revoked the
// sign-in there.
class AppleSignInPlugin : public SocialLogin {
 public:
  explicit AppleSignInPlugin(engine::Ref<AppleId> service);
  engine::Task<End> Login(std::vector<Permission> permissions, bool fresh) override;
  void Logout() override { user_.reset(); }
  const std::optional<SocialUser>& User() const override { return user_; }

 private:
  engine::Task<> CheckKept();
  engine::Ref<AppleId> service_;
  std::optional<SocialUser> user_;
};
