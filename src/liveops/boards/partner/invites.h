#pragma once
#include "engine/object/completion.h"
#include "social/team/chat_lists.h"

struct PartnerInvite : TeamPost {
  std::string name, look;
  bool operator==(const PartnerInvite&) const = default;
};

// Team mates who look for a partner. Whoever accepts first is it; robots accept at once, and need no team.
class PartnerInvites : public ChatSource {
 public:
  static PartnerInvites& Instance();
  engine::Task<> Invite();  // the player's own, to his team
  // False: refused, or no answer. Without an id it is a robot. A pairing counts whenever it comes.
  engine::Completion<bool> Join(const PartnerInvite& who);
  engine::Task<bool> AcceptOn(const char* page, PartnerInvite who);  // the same, for somebody who has asked the player
  const PartnerInvite* First() const;                                // of a team mate; none
  int32_t Count() const;                                             // of team mates

  engine::Task<> Ask() override;
  void Forget() override;
  void AddRows(std::vector<ChatRow>& to) const override;
  const char* Template(const ChatRow&) const override { return "Prefabs/UI/UIGuild/ChatPartner"; }
  void Fill(engine::Ref<engine::Node> item, const ChatRow& row) override;

 private:
  engine::Task<> Accept(PartnerInvite who, engine::Completion<bool> done);
  Posts<PartnerInvite> posts_;
  std::set<int64_t> accepted_;  // on their way
  bool sends_ = false;          // the player's own
};

// Robots that look for a partner: others after a while.
struct PartnerOffer {
  PartnerInvite robot;
  bool asked = false;
};
std::vector<PartnerOffer>& PartnerOffers();
PartnerInvite DrawPartnerRobot();
