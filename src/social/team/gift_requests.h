#pragma once
#include "net/api_manager.h"
#include "social/team/gifts.h"
#include "social/team/team_manager.h"

// Requests for all kinds of gifts, whose messages have the same members. Include this only in .cpp files, together with
// the schema of the messages.

template <class Info>
TeamGift ReadGift(const Info& info) {
  TeamGift gift{{info.gift_id(), info.player_id(), info.timestamp()},
                info.timestamp(),
                info.player_name(),
                info.player_extra(),
                info.activity_id(),
                info.activity_type(),
                info.extra(),
                info.total_count(),
                {}};
  gift.claimed.assign(info.claimed_players().begin(), info.claimed_players().end());
  return gift;
}
template <class Request>
engine::Task<std::optional<std::vector<TeamGift>>> ListGifts() {
  Request ask;
  ask.set_team_id(TheTeam().TeamId());
  const int32_t moves = TheTeam().Moves();
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (!TheTeam().Counts(answer, moves)) co_return std::nullopt;
  std::vector<TeamGift> gifts;
  for (auto& info : answer->gift_list()) gifts.push_back(ReadGift(info));
  co_return gifts;
}
template <class Request>
engine::Task<std::optional<TeamGift>> ClaimGift(int64_t id) {
  Request ask;
  ask.set_gift_id(id);
  ask.set_player_name(TheTeam().PlayerName());
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (!TheTeam().Arrives(answer, TheTeam().Moves())) co_return std::nullopt;  // counts even after leaving the team
  co_return ReadGift(answer->info());
}
