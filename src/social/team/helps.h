#pragma once
#include <optional>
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
  // Sends a life, for which the player gets a coin. `from` is where the coin begins to fly; nullopt: repeats a request
  // whose answer was lost.
  engine::Task<> SendHelp(int64_t id, std::optional<engine::Vec2> from);

  engine::Task<> Ask() override;
  void Forget() override { posts_.Forget(); }
  void AddRows(std::vector<ChatRow>& to) const override { posts_.AddRows(to); }
  const char* Template(const ChatRow&) const override { return "Prefabs/UI/UIGuild/ChatHelp"; }
  void Fill(engine::Ref<engine::Node> item, const ChatRow& row) override;

 private:
  Posts<TeamHelp> posts_;
  std::set<int64_t> sent_;  // ids of requests to which the player has sent a life, or is sending one
};
