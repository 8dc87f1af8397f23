#pragma once
#include <map>
#include <string>
#include <vector>
#include "core/lobby_turn.h"
#include "core/manager.h"
#include "engine/object/task.h"
#include "launch/account/facebook_manager.h"

// The game on Facebook: its page, which players are asked to like for a gift, and friends who send each other lives
// through the game server.
class FBModel : public Manager<FBModel> {
 public:
  struct FacebookFriend {
    FacebookFriendInfoModel Info;
    int32_t Order = 0;  // in the original list
  };
  struct FacebookGift {
    std::string Sender;
    int32_t Order = 0;
  };
  using Ids = std::vector<std::string>;

  // --- the page
  bool IsLikeUsUnLock() const;
  bool CanShowFBLikeButton() const;
  bool TryAutoOpenFBLike(LobbyTurn turn);
  void LikeUs();  // opens the page
  void Later();
  bool TryAutoOpenFBLikeReward(LobbyTurn turn);  // once, for players who have visited the page
  void Reset();

  // --- friends and their gifts, as last reported by the server; none of this is saved
  const std::map<std::string, FacebookFriend>& FBFriends() const { return fbFriends_; }
  const std::map<std::string, FacebookGift>& FBGifts() const { return fbGifts_; }
  bool IsSentToday(const std::string& friendId) const;
  bool IsCanAskingFor(const std::string& friendId) const { return fbFriendsAskingFor_.contains(friendId); }
  void RequestFacebookFriendsList();  // at most every ten seconds
  void RequestGifts() { List().Detach(); }
  void SendGifts(Ids friends) { Send(std::move(friends)).Detach(); }
  void SendAllGifts();
  void AskGifts(Ids friends) { Ask(std::move(friends)).Detach(); }
  void AskAllGifts();
  void ClaimGifts(Ids gifts) { Claim(std::move(gifts)).Detach(); }
  void ClaimAllGifts();
  void ReplyGifts(Ids gifts) { Reply(std::move(gifts)).Detach(); }
  bool CheckIsHaveFriendGifts() const;
  void OnFrame(float delta) override;

 private:
  engine::Task<> Friends();
  engine::Task<> List();
  engine::Task<> Send(Ids friends);
  engine::Task<> Ask(Ids friends);
  engine::Task<> Claim(Ids gifts);
  engine::Task<> Reply(Ids gifts);
  engine::Task<> TellFriends(Ids friends);
  void AddToSendedList(const std::string& friendId);
  float cooldownTick_ = 0;
  std::map<std::string, FacebookFriend> fbFriends_, fbFriendsAskingFor_;
  std::map<std::string, FacebookGift> fbGifts_;
  Ids fbFriendSendedList_;
};
