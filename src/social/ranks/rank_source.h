#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>
#include "engine/object/callback.h"
#include "ui/view_system.h"

// A player's card, as boards pass it on: one line of JSON with these members. Ids are those of items.
struct RankExtraInfo {
  std::string name;
  int32_t avatar = 0;
  int32_t avatarFrame = 0;
  int32_t badge = 0;               // 0: none
  uint64_t nameEffectEndTime = 0;  // server time in ms; until then the name is golden
};
struct RankPlayerInfo : RankExtraInfo {
  int32_t rank = 0;  // from 1; 0: he stands on no list
  int32_t score = 0;
};
RankPlayerInfo OwnRankInfo(int32_t rank, int32_t score);  // the player as he calls himself and looks now

// The best, in order; behind them the player himself when he isn't one of them.
struct RankList {
  std::vector<RankPlayerInfo> rows;
  int32_t own = -1;  // the player's place among the rows; names and ranks may be shared
  const RankPlayerInfo& Own() const;
};
// By score, with ranks from 1. Of equals the player comes first, and the others keep their order.
RankList Ranked(RankPlayerInfo own, std::vector<RankPlayerInfo> others);

// What windows of ranks open with.
struct RankViewParams : UIViewParam {
  explicit RankViewParams(LobbyTurn turn = {}) : UIViewParam(std::move(turn)) {}
  RankList ranks;
};

// The run of an event for which a board counts, and what the player has in it. Without an id there is none.
struct RankedRun {
  std::string id;
  uint64_t end = 0;  // of the server's clock, in ms: no score counts from then on
  int32_t score = 0;
  bool joined = false;  // stands on the board also without a score
  bool operator==(const RankedRun&) const = default;
};

// Where ranks come from. Whoever has others derives from it: a duel, say.
class RankSource : public engine::Object {
 public:
  // None: there was no answer, or the player stands on no list.
  virtual engine::Task<std::optional<RankList>> List() = 0;
  // The same for what nobody has tapped, such as a number on a button: he isn't kept waiting, nor told of a failure.
  virtual engine::Task<std::optional<RankList>> Peek() { return List(); }

  // Opens a window of these ranks, whose parameter is a RankViewParams. False: there is no list; whatever held the turn
  // goes on.
  //   ranks.Open<CASDRankView>(std::move(turn)).Forget();
  template <class V>
  engine::Task<bool> Open(LobbyTurn turn = {}) {
    return Open(std::cref(kViewKind<V>), std::make_shared<RankViewParams>(std::move(turn)));
  }
  engine::Task<bool> Open(std::reference_wrapper<const ViewKind> window, std::shared_ptr<RankViewParams> param);
};
