#pragma once
#include "engine/scene/math.h"
#include "social/team/chat_lists.h"

struct TeamHelp : TeamPost {
  std::string name, look;
  int32_t target = 0;
  std::vector<int64_t> helpers;
  bool operator==(const TeamHelp&) const = default;
  bool IsHelped(int64_t player) const { return std::ranges::count(helpers, player); }
};

// Members ask for lives, and each of the others can send one, until there are enough.
class HelpRequests : public ChatSource {
 public:
  engine::Task<> AskHelp();
  engine::Task<> SendHelp(int64_t id, engine::Vec2 from);  // from: where the coin that the player gets begins to fly

  engine::Task<> Ask() override;
  void Forget() override { posts_.Forget(); }
  void AddRows(std::vector<ChatRow>& to) const override { posts_.AddRows(to); }
  const char* Template(const ChatRow&) const override { return "Prefabs/UI/UIGuild/ChatHelp"; }
  void Fill(engine::Ref<engine::Node> item, const ChatRow& row) override;

 private:
  Posts<TeamHelp> posts_;
  std::set<int64_t> sent_;  // ids of requests that the player has already answered
};
