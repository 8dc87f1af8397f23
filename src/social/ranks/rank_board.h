#pragma once
#include "engine/object/completion.h"
#include "social/ranks/rank_source.h"

// An event's leaderboard on the server, of one kind for all of its runs: who joins the board of a new run has left the
// one before. The event's class has it as a member:
//   RankBoard ranks{"casd", 100, {this, [this] { return RankedRun{Run().id, Run().end, Record()->costCollectCnt}; }}};
//   bool IsOpen() const override { return LiveEvent::IsOpen() && ranks.IsReady(); }  // and the same for InReward
class RankBoard : public RankSource {
 public:
  RankBoard(std::string type, uint32_t count, engine::Callback<RankedRun()> run);

  // False while the player still stands on the board of an earlier run; it sees to it that he leaves that.
  bool IsReady() const;
  // The score has changed, or may have been lost. It goes out again until the server has it, or until the run is over;
  // before that he leaves an earlier board.
  void Upload() const;
  // One request for all who ask, answered within 5 s. It is good for a minute, unless the player scores.
  engine::Task<std::optional<RankList>> List() override;
  engine::Task<std::optional<RankList>> Peek() override;
  const std::string& LeaderboardId() const { return id_; }  // as the last list named it

 private:
  using Answer = std::optional<RankList>;
  bool IsFresh(const RankedRun& run) const;
  bool Stands(const RankedRun& run) const;  // on the board of this run, or on none
  void Join(const RankedRun& run) const;
  bool Owes(const RankedRun& run) const;
  engine::Task<> Send() const;
  engine::Task<> Ask(RankedRun run, engine::Completion<Answer> answer);
  engine::Task<> GiveUp(engine::Completion<Answer> answer);
  void Tell(engine::Completion<Answer> answer, Answer list, bool came);
  std::string type_, id_;
  uint32_t count_;
  engine::Callback<RankedRun()> run_;
  mutable RankedRun sent_;  // as the server has it
  mutable bool sends_ = false;

  engine::Completion<Answer> asked_;
  bool asks_ = false, reached_ = true;  // the server, when it was asked last
  Answer known_;
  RankedRun known_for_;
  uint64_t known_at_ = 0;
};
