#pragma once
#include "sdk/social/social_login.h"

// Stands in for a social network: "./play --services facebook=ann" signs in as Ann, "facebook=cancel" and
// "facebook=fail" don't.
class TestSocial : public SocialLogin {
 public:
  explicit TestSocial(std::string service) : service_(std::move(service)) {}
  std::optional<SocialUser> User() const override { return user_; }
  engine::Task<SocialAnswer> SignIn(bool anew) override;
  engine::Task<bool> SignOut() override;

 private:
  std::string service_;
  std::optional<SocialUser> user_;
};
