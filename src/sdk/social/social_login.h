#pragma once
#include <optional>
#include <string>
#include "engine/object/task.h"

// Whom a social network knows. The token and the code go to the game server, never into a log.
struct SocialUser {
  std::string id, name, email, token, code;
  bool limited = false;  // he lets others know no more than that it is he
};
struct SocialAnswer {
  std::optional<SocialUser> user;  // none: cancelled, or an error
  bool cancelled = false;
  std::string error;
};

// The sign-in of a social network. Each call answers in any case.
class SocialLogin : public engine::Object {
 public:
  virtual std::optional<SocialUser> User() const = 0;        // who is signed in
  virtual engine::Task<SocialAnswer> SignIn(bool anew) = 0;  // anew: also asks whoever is signed in already
  virtual engine::Task<bool> SignOut() = 0;
};
