#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/object/task.h"
#include "sdk/event_sink.h"

// A player's account at a social network. Its tokens may only be sent to the game server.
struct SocialUser {
  std::string id, token, name, email;
  std::string code = {};      // a second token, which some networks provide
  bool limited = false;       // signed in with a login that shares less data with the network
  bool readingEnded = false;  // the network provides no more data until the player has confirmed the permission again
};

// Signs players in with their account of a social network.
class SocialLogin : public engine::Object {
 public:
  enum class End : uint8_t { Done, Cancelled, Failed };
  enum class Permission : uint8_t { LoginToken = 1, BasicInfo = 2, Publish = 3, FriendList = 4 };
  // `fresh`: signs in even if there is a token already. Afterwards, User() returns the player.
  virtual engine::Task<End> Login(std::vector<Permission> permissions, bool fresh = false) = 0;
  virtual void Logout() = 0;
  virtual const std::optional<SocialUser>& User() const = 0;
  // Requests data about the player from the network, such as "me/friends?fields=id". With a form, it posts something
  // instead.
  struct Answer {
    bool good = false;
    std::string json;
  };
  virtual engine::Task<Answer> Ask(std::string /*path*/, std::string /*form*/ = "") { co_return Answer{}; }
  // These open the network's own windows, in which the player chooses the recipients. They return true if something was
  // sent.
  struct Page {
    std::string link, title, text, picture;  // `link` and `picture` are addresses
  };
  virtual engine::Task<bool> Invite(std::string /*message*/) { co_return false; }
  virtual engine::Task<bool> Share(Page) { co_return false; }
  // Events for the network's own statistics.
  virtual void LogEvent(const std::string& /*name*/, double /*value*/ = 0, const EventSink::Values& = {}) {}
  virtual void LogPurchase(double /*price*/, const std::string& /*currency*/, const std::string& /*product*/,
                           const std::string& /*transaction*/) {}
};
