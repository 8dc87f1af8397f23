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
  bool Is_sihouette = false;  // he has no picture of his own
};

// The player's friends on Facebook, and words to them. Every question is answered: with no friends where the network
// refuses, and then the player may be asked to sign in again.
class FacebookManager : public Manager<FacebookManager> {
 public:
  using Friends = std::vector<FacebookFriendInfoModel>;
  engine::Task<Friends> GetFBFriendInGame();             // who play the game, too
  engine::Task<Friends> GetFBFriendInvitable();          // who don't yet
  engine::Task<bool> SendRequest(std::string friendId);  // asks him to come and play
  // In the network's own windows, where the player chooses to whom it goes.
  engine::Task<bool> AppRequest(std::string message);
  engine::Task<bool> FeedShare(SocialLogin::Page page);

 private:
  engine::Task<Friends> Ask(std::string path);
  bool MayRead() const;
  void CheckGraphAPIError(const std::string& json) const;
};
