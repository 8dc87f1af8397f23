#include "pvp/event/duel_board.h"

#include <algorithm>

#include "core/debug_util.h"
#include "core/services/team_service.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "items/player_info.h"
#include "net/api_manager.h"
#include "net/protocol/pvp_api.pb.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {
constexpr double kAgain = 500, kSeldom = 3000, kPatience = 5000;  // ms

uint64_t Me() { return GetStorage<StorageCommon>().playerId; }
// Reads an entry of the ranking. Its `extra` is JSON with the player's name and look as they were then; the look is
// JSON inside a string.
RankPlayerInfo Read(const wire::PvpLeaderBoardEntryInfo& entry, bool own) {
  const auto rank = int32_t(entry.rank()), score = int32_t(entry.score());
  if (own) return OwnRankInfo(rank, score);
  std::string name, look;
  JsonReader in{entry.extra()};
  std::string_view member;
  if (!entry.extra().empty() && in.BeginObject())
    while (in.NextMember(member)) member == "name" ? in.Read(name) : member == "extra" ? in.Read(look) : in.Skip();
  if (name.empty()) name = "player0";
  const auto seen = CommonUtils::DeserializePlayerExtraInfo(look);
  return {{name, seen.avatar, seen.avatarFrame, seen.badge, seen.nameEffectEndTime}, rank, score};
}
}  // namespace

Completion<bool> DuelBoard::Report(bool won) {
  results_.push_back({won, Me(), {}});
  auto told = results_.back().told;
  if (!sends_) Send().Detach();
  return told;
}
Task<> DuelBoard::Send() {
  sends_ = true;
  double pause = kAgain;
  while (!results_.empty()) {
    const Result result = results_.front();
    if (result.player != Me()) {
      results_.pop_front();
      continue;
    }
    wire::CUpdatePvpLeaderBoard ask;
    auto& entry = *ask.add_updates();
    entry.set_player_id(result.player);
    entry.set_name(Team::Get().PlayerName());
    entry.set_extra(Team::Get().PlayerLook());
    entry.set_is_win(result.won);
    const auto answer = co_await APIManager::Instance().Ask(ask);
    if (answer) {
      DebugUtil::Log("PVPUpdateLeaderBoard Success, iswin：{0}", result.won);
      results_.pop_front();
      if (result.player == Me()) Told();
      result.told.Set(true);
      pause = kAgain;
    } else {
      if (pause == kAgain)  // not again for each repetition
        DebugUtil::LogError("PVPUpdateLeaderBoard failed, errNo: {0}, errMsg: {1}", int32_t(answer.code), answer.text);
      co_await Milliseconds(pause);
      pause = std::min(2 * pause, kSeldom);
    }
  }
  sends_ = false;
}

Task<std::optional<RankList>> DuelBoard::List() {
  if (!asks_) {
    asks_ = true;
    asked_ = {};
    Ask(run_(), asked_).Detach();
    GiveUp(asked_).Detach();
  }
  co_return co_await asked_;
}
Task<> DuelBoard::Ask(std::string run, Completion<Answer> answer) {
  wire::CGetPvpLeaderBoard ask;
  ask.set_activity_id(run);
  auto board = co_await APIManager::Instance().Ask(ask);
  if (!board)
    DebugUtil::LogError("CGetPvpLeaderBoard failed, errNo: {0}, errMsg: {1}", int32_t(board.code), board.text);
  if (answer.IsSet()) co_return;
  asks_ = false;
  Answer list;
  if (board && run == run_()) {
    const std::string me = std::to_string(Me());
    list.emplace();
    for (auto& entry : board->entries()) {
      const bool own = entry.leaderboard_entry_id() == me;
      if (own) list->own = int32_t(list->rows.size());
      list->rows.push_back(Read(entry, own));
    }
    before_ = std::exchange(known_, *list);
    Came();
  }
  answer.Set(list && list->own >= 0 ? list : std::nullopt);
}
Task<> DuelBoard::GiveUp(Completion<Answer> answer) {
  co_await Milliseconds(kPatience);
  if (answer.IsSet()) co_return;
  asks_ = false;
  answer.Set(std::nullopt);
}
void DuelBoard::Forget() { known_ = before_ = {}; }
