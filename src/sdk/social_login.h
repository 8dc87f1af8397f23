#pragma once
#include <optional>
#include <string>
#include <vector>
#include "core/enums/ads.h"
#include "engine/object/task.h"

// A player as a network knows him. Its tokens go to the game server alone.
struct SocialUser {
  std::string id, token, name, email;
  std::string code = {};      // some networks give a second token
  bool limited = false;       // by a login that tells the network less
  bool readingEnded = false;  // the network wants to ask him anew before it tells anything about him
};

// Signs players in with their account of a social network.
class SocialLogin : public engine::Object {
 public:
  enum class End : uint8_t { Done, Cancelled, Failed };
  enum class Permission : uint8_t { LoginToken = 1, BasicInfo = 2, Publish = 3, FriendList = 4 };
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
  // The network's own windows, in which the player chooses whom he tells. True: he did.
  struct Page {
    std::string link, title, text, picture;  // addresses: link, picture
  };
  virtual engine::Task<bool> Invite(std::string /*message*/) { co_return false; }
  virtual engine::Task<bool> Share(Page) { co_return false; }
  // What its own statistics want to know.
  virtual void LogAd(AD_Type, AD_Event_Type) {}
  virtual void LogEvent(const std::string& /*name*/) {}
  virtual void LogPurchase(double /*price*/, const std::string& /*currency*/, const std::string& /*product*/) {}
};
