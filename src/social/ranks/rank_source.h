#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>
#include "engine/object/callback.h"
#include "ui/view_system.h"

// What leaderboards store about a player: one line of JSON with these members. Avatar, frame and badge are item ids.
struct RankExtraInfo {
  std::string name;
  int32_t avatar = 0;
  int32_t avatarFrame = 0;
  int32_t badge = 0;               // 0: none
  uint64_t nameEffectEndTime = 0;  // server time in ms; until then the name is golden
};
struct RankPlayerInfo : RankExtraInfo {
  int32_t rank = 0;  // from 1; 0: not ranked
  int32_t score = 0;
};
RankPlayerInfo OwnRankInfo(int32_t rank, int32_t score);  // the player with their current name and look

// The best players in order, followed by the player of this device if they aren't among them.
struct RankList {
  std::vector<RankPlayerInfo> rows;
  int32_t own = -1;  // index of the player's row, because names and ranks aren't unique; -1: none
  const RankPlayerInfo& Own() const;
};
// Sorts by score and numbers the ranks from 1. Among equal scores, the player comes first, and the others keep their
// order.
RankList Ranked(RankPlayerInfo own, std::vector<RankPlayerInfo> others);

// Parameter of the windows that show ranks.
struct RankViewParams : UIViewParam {
  explicit RankViewParams(LobbyTurn turn = {}) : UIViewParam(std::move(turn)) {}
  RankList ranks;
};

// The run of a live event that a leaderboard is for, and the player's score in it. An empty id means that there is no
// run.
struct RankedRun {
  std::string id;
  uint64_t end = 0;  // server time in ms; scores don't count any more from then on
  int32_t score = 0;
  bool joined = false;  // the player is on the board even without a score
  bool operator==(const RankedRun&) const = default;
};

// Base class of everything that provides ranks, such as a leaderboard on the server or a duel.
class RankSource : public engine::Object {
 public:
  // Returns nullopt if there was no answer or the player isn't on the list.
  virtual engine::Task<std::optional<RankList>> List() = 0;
  // The same for something that the player hasn't tapped, such as a number on a button. It shows neither a waiting view
  // nor an error.
  virtual engine::Task<std::optional<RankList>> Peek() { return List(); }

  // Opens a window that shows these ranks, and takes a RankViewParams. Returns false if there is no list, or if the
  // player has gone elsewhere in the meantime; the lobby's turn then ends.
  //   ranks.Open<MonopolyRankPopup>(std::move(turn)).Detach();
  template <class V>
  engine::Task<bool> Open(LobbyTurn turn = {}) {
    return Open(std::cref(kViewKind<V>), std::make_shared<RankViewParams>(std::move(turn)));
  }
  engine::Task<bool> Open(std::reference_wrapper<const ViewKind> window, std::shared_ptr<RankViewParams> param);
};
