#pragma once
#include "engine/object/completion.h"
#include "social/team/chat_lists.h"

struct PartnerInvite : TeamPost {
  std::string name, look;
  bool operator==(const PartnerInvite&) const = default;
};

// Invitations of team mates who look for a partner. The first player to accept becomes the partner. Robots accept at
// once, even if the player has no team.
class PartnerInvites : public ChatSource {
 public:
  static PartnerInvites& Instance();
  engine::Task<> Invite();  // sends the player's own invitation to their team
  // Accepts an invitation. Gives false if it was refused or there was no answer. An invitation without an id comes from
  // a robot. If the server's answer comes late, the pairing still counts.
  engine::Completion<bool> Join(const PartnerInvite& who);
  // Calls Join, reports it to the statistics, and tells the player if it failed.
  engine::Task<bool> AcceptOn(const char* page, PartnerInvite who);
  const PartnerInvite* First() const;  // the first from a team mate; null: none
  int32_t Count() const;               // number of invitations from team mates

  engine::Task<> Ask() override;
  void Forget() override;
  void AddRows(std::vector<ChatRow>& to) const override;
  const char* Template(const ChatRow&) const override { return "Prefabs/UI/UIGuild/ChatPartner"; }
  void Fill(engine::Ref<engine::Node> item, const ChatRow& row) override;

 private:
  engine::Task<> Accept(PartnerInvite who, engine::Completion<bool> done);
  engine::Task<> AcceptInChat(PartnerInvite who);  // also names the new partner, because no window greets them there
  Posts<PartnerInvite> posts_;
  std::set<int64_t> accepted_;  // invitations whose acceptance the server hasn't answered yet
  bool sends_ = false;          // the player's own invitation is being sent
};

// Robots that look for a partner. They are replaced from time to time.
struct PartnerOffer {
  PartnerInvite robot;
  bool asked = false;
};
std::vector<PartnerOffer>& PartnerOffers();
PartnerInvite DrawPartnerRobot();
