#pragma once
#include "engine/object/completion.h"
#include "social/ranks/rank_source.h"

// A live event's leaderboard on the server. All runs of the event use the same type of board, so a player has to leave
// the board of one run before joining that of the next. The event's class has it as a member:
//   RankBoard ranks{"monopoly", 200, {this, [this] { return RankedRun{Run().id, Run().end, Score()}; }}};
//   bool IsOpen() const override { return LiveEvent::IsOpen() && ranks.IsReady(); }  // and the same for InReward
class RankBoard : public RankSource {
 public:
  RankBoard(std::string type, uint32_t count, engine::Callback<RankedRun()> run);

  // Returns false if there is no run, or while the player is still on the board of an earlier one. Makes sure that they
  // leave that board.
  bool IsReady() const;
  // Call this when the score has changed or may have been lost. It is sent again until the server has it, or until the
  // run is over. If the player is still on an earlier board, they leave that first.
  void Upload() const;
  // All callers share one request, which is answered within 5 s. The answer is reused for a minute, unless the player
  // scores or the run ends.
  engine::Task<std::optional<RankList>> List() override;
  engine::Task<std::optional<RankList>> Peek() override;
  const std::string& LeaderboardId() const { return id_; }  // from the last list

 private:
  using Answer = std::optional<RankList>;
  bool IsFresh(const RankedRun& run) const;
  bool MayUseBoard(const RankedRun& run) const;  // true: the player is on this run's board, or on none
  void Join(const RankedRun& run) const;
  bool HasToSend(const RankedRun& run) const;
  engine::Task<> Send() const;
  engine::Task<> Ask(RankedRun run, engine::Completion<Answer> answer);
  engine::Task<> GiveUp(engine::Completion<Answer> answer);
  void Complete(engine::Completion<Answer> answer, Answer list, bool came);
  std::string type_, id_;
  uint32_t count_;
  engine::Callback<RankedRun()> run_;
  mutable RankedRun sent_;  // what the server has
  mutable bool sends_ = false;

  engine::Completion<Answer> asked_;
  bool asks_ = false, reached_ = true;  // a request is running; the last one reached the server
  Answer known_;
  RankedRun knownFor_;
  uint64_t knownAt_ = 0;
};
