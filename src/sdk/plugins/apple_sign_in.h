#pragma once
#include "sdk/apple_id.h"

// Players whom Apple knows. Who has taken back his consent there since the last start is forgotten here, too.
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
