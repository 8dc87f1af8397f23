#pragma once
#include <deque>
#include "engine/object/completion.h"
#include "engine/object/event.h"
#include "social/ranks/rank_source.h"

// The duel's board on the server, which alone counts scores: a device only tells who has won.
class DuelBoard : public RankSource {
 public:
  explicit DuelBoard(engine::Callback<std::string()> run) : run_(std::move(run)) {}

  // A duel against a robot is over. It goes out again until the server has it, unseen; set when it has. With another
  // save it stops: the next one who plays hasn't fought it.
  engine::Completion<bool> Report(bool won);

  // One request for all who ask, answered within 5 s.
  engine::Task<std::optional<RankList>> List() override;
  const RankList& Known() const { return known_; }    // as it last came; empty: never
  const RankList& Before() const { return before_; }  // that one
  bool Owes() const { return !results_.empty(); }     // a result that the server doesn't have yet
  bool HasOwn() const { return known_.own >= 0; }
  void Forget();               // a new run has another board
  engine::Event<> Came, Told;  // a list from the server; a result to it

 private:
  using Answer = std::optional<RankList>;
  struct Result {
    bool won = false;
    uint64_t player = 0;
    engine::Completion<bool> told;
  };
  engine::Task<> Send();
  engine::Task<> Ask(std::string run, engine::Completion<Answer> answer);
  engine::Task<> GiveUp(engine::Completion<Answer> answer);
  engine::Callback<std::string()> run_;  // the event's id
  std::deque<Result> results_;
  bool sends_ = false, asks_ = false;
  engine::Completion<Answer> asked_;
  RankList known_, before_;
};
