#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/manager.h"
#include "engine/object/task.h"
#include "sdk/social_login.h"

struct FacebookFriendInfoModel {
  std::string Id, Name, AvatarUrl;
  int32_t AvatarHeight = 0, AvatarWidth = 0;
  bool Is_sihouette = false;  // the friend has no picture of their own
};

// The player's friends on Facebook, and messages to them. Every request gets an answer: if the network refuses, there
// are no friends, and the player may be asked to sign in again.
class FacebookManager : public Manager<FacebookManager> {
 public:
  using Friends = std::vector<FacebookFriendInfoModel>;
  engine::Task<Friends> GetFBFriendInGame();             // friends who play the game, too
  engine::Task<Friends> GetFBFriendInvitable();          // friends who don't play it yet
  engine::Task<bool> SendRequest(std::string friendId);  // invites the friend to play
  // These open the network's own windows, where the player chooses the recipients.
  engine::Task<bool> AppRequest(std::string message);
  engine::Task<bool> FeedShare(SocialLogin::Page page);

 private:
  engine::Task<Friends> Ask(std::string path);
  bool MayRead() const;
  void CheckGraphAPIError(const std::string& json) const;
};
