#pragma once
#include <optional>
#include <string>
#include <vector>
#include "core/enums/ads.h"
#include "engine/object/task.h"

// A player as a social network knows him.
struct SocialUser {
  std::string id, token, name, email;  // the token goes to the game server alone
};

// Signs players in with their account of a social network.
class SocialLogin : public engine::Object {
 public:
  enum class End : uint8_t { Done, Cancelled, Failed };
  enum class Permission : uint8_t { BasicInfo = 2, Publish = 3, FriendList = 4 };
  // Fresh: also when there is a token already. User() tells who it is.
  virtual engine::Task<End> Login(std::vector<Permission> permissions, bool fresh = false) = 0;
  virtual void Logout() = 0;
  virtual const std::optional<SocialUser>& User() const = 0;
  // A question to the network about the player, "me/friends?fields=id"; with a form it is a word to somebody.
  struct Answer {
    bool good = false;
    std::string json;
  };
  virtual engine::Task<Answer> Ask(std::string /*path*/, std::string /*form*/ = "") { co_return Answer{}; }
  virtual void LogAd(AD_Type, AD_Event_Type) {}
};
