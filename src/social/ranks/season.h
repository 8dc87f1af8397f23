#pragma once
#include <array>
#include <string>
#include <vector>
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "engine/object/event.h"

namespace SDKEvents {
struct ProfileReplacedEvent;
}
struct LeaderBoardUpdateSeasonKeyEvent;
struct LeaderBoardSeasonRewards;

// A player or a team on a leaderboard.
struct SeasonRow {
  int64_t id = 0;
  int32_t rank = 0;
  int64_t score = 0;
  std::string name, look;  // only players have a look
  int64_t team = 0;        // the player's team, or the team itself; 0: none
  std::string teamName;
  int32_t badge = 0;  // of the team
};
// Sorted by rank, each rank once. A player who is ranked after its end is added as the last row.
struct SeasonBoard {
  std::vector<SeasonRow> rows;
  int32_t own = -1;  // index of the player's row; -1: none
  const SeasonRow* Own() const { return own < 0 ? nullptr : &rows[size_t(own)]; }
};
struct SeasonFame {
  std::string key;  // of the season
  std::vector<SeasonRow> best;
  std::string Name() const;  // in the player's language
};

// The permanent leaderboards of players and teams. They start again with each season, and the best players of the last
// season get a badge.
class LeaderBoardManager : public GlobalSystem<LeaderBoardManager>, public IInitable {
 public:
  enum class List : uint8_t { Global, Local, Teams };
  void Init() override;

  const SeasonBoard& Board(List list, bool last = false) const { return State(list, last).board; }
  void Ask(List list, bool last = false);  // asks the server, unless its answer is still fresh
  bool HasAnswer(List list, bool last = false) const { return State(list, last).nextAsk > 0; }
  // Returns true if the last request brought no list. It is not repeated until Ask() is called again.
  bool HasFailed(List list, bool last = false) const { return State(list, last).failed; }
  const std::vector<SeasonFame>& Fame() const { return fame_; }  // the latest season first
  void AskFame();
  engine::Event<> Changed;

  bool HasLastSeason() const { return !lastKey_.empty() && lastKey_ != "2022_10_12"; }  // the first season has no list
  int64_t SeasonEnd() const { return end_; }       // server ms; 0 until it is known
  const LeaderBoardSeasonRewards* Badges() const;  // of this season; null: it has none
  bool ShowHelp();                                 // explains the season's badges; false: it has none
  bool TryBadge(LobbyTurn turn);                   // shows a badge that the player has won in the last season

 private:
  struct Kept {
    SeasonBoard board;
    int64_t nextAsk = 0;  // server ms
    bool asking = false, failed = false;
  };
  static constexpr size_t kLists = 3;
  Kept& State(List list, bool last) { return kept_[size_t(list) + (last ? kLists : 0)]; }
  const Kept& State(List list, bool last) const { return const_cast<LeaderBoardManager*>(this)->State(list, last); }
  engine::Task<> Load(List list, bool last);
  engine::Task<> LoadFame();
  engine::Task<> AskKey();
  void OnKey(const LeaderBoardUpdateSeasonKeyEvent& event);
  void SetKeys(const std::string& current, const std::string& last, int64_t end);
  void BookBadge();  // grants the badge once the rank in the last season is known
  void OnTeam();
  void OnTick();
  void OnProfileReplaced(const SDKEvents::ProfileReplacedEvent&);

  std::array<Kept, 2 * kLists> kept_;  // of this season, then of the last one
  std::vector<SeasonFame> fame_;
  std::string key_, lastKey_;
  int64_t end_ = 0;
  int64_t nextKey_ = 0;    // server ms from which on the seasons' keys may be requested again
  int64_t nextBadge_ = 0;  // the same for the last season's board, where a badge may wait
};
