#pragma once
#include <string>
#include "sdk/social_login.h"

// Apple's sign-in, which only exists on its own devices.
class AppleId : public engine::Object {
 public:
  enum class State : uint8_t { Unknown, Authorized, Revoked, NotFound, Transferred };
  struct Credential {
    SocialLogin::End end = SocialLogin::End::Failed;
    std::string id, name, email;  // name and mail only at the first sign-in
    std::string identityToken, authorizationCode;
  };
  virtual engine::Task<Credential> SignIn() = 0;
  virtual engine::Task<State> StateOf(std::string id) = 0;  // the current state of an earlier sign-in
};
