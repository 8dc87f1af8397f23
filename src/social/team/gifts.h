#pragma once
#include <optional>
#include <string>
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "social/team/chat_lists.h"

struct TeamGift : TeamPost {
  int64_t posted = 0;  // server ms; the timestamp is when the player first saw it
  std::string name, look;
  std::string event, type, extra;
  int32_t total = 0;
  std::vector<int64_t> claimed;
  bool operator==(const TeamGift&) const = default;
  int32_t Left() const { return std::max(0, total - int32_t(claimed.size())); }
  bool IsClaimed() const;  // by the player
};

// Gifts from a member's purchase: each of the others can claim one share. Derived classes define what differs between
// the kinds of gifts.
class TeamGifts : public ChatSource {
 public:
  engine::Task<> Ask() override;
  engine::Task<> Claim(int64_t id);
  void Forget() override { posts_.Forget(); }
  void AddRows(std::vector<ChatRow>& to) const override { posts_.AddRows(to); }
  void Fill(engine::Ref<engine::Node> item, const ChatRow& row) override;

 protected:
  using Gifts = std::vector<TeamGift>;
  // Returns nullopt if there was no answer, or if the player has changed teams since.
  virtual engine::Task<std::optional<Gifts>> AskList() = 0;
  virtual engine::Task<std::optional<TeamGift>> AskClaim(int64_t id) = 0;
  virtual bool IsValid(const TeamGift& gift) const = 0;
  virtual bool IsLimitReached() const = 0;  // true: the player can claim no more today
  virtual const char* LimitTip() const = 0;
  virtual void CountClaim() = 0;
  virtual std::vector<ItemData> Share(const TeamGift& gift) const = 0;            // may differ with each call
  virtual void ShowShare(std::vector<ItemData> share, const TeamGift& gift) = 0;  // the share is already granted
  virtual BiUtil::ItemChangeReasonArgs ReasonOf(const TeamGift& gift) const = 0;
  virtual bool IsClaimable(const TeamGift& gift) const;
  Posts<TeamGift>& GiftPosts() { return posts_; }
  const Posts<TeamGift>& GiftPosts() const { return posts_; }

 private:
  void Grant(const TeamGift& gift);  // only once for each gift
  Posts<TeamGift> posts_{Posts<TeamGift>::Kind::Returning};
  bool claiming_ = false;
};
