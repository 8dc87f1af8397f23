#pragma once
#include <string>
#include "sdk/social_login.h"

// The sign-in of Apple's devices. Others don't have it.
class AppleId : public engine::Object {
 public:
  enum class State : uint8_t { Unknown, Authorized, Revoked, NotFound, Transferred };
  struct Credential {
    SocialLogin::End end = SocialLogin::End::Failed;
    std::string id, name, email;  // name and mail only at the first sign-in
    std::string identityToken, authorizationCode;
  };
  virtual engine::Task<Credential> SignIn() = 0;
  virtual engine::Task<State> StateOf(std::string id) = 0;  // what has become of an earlier one
};
