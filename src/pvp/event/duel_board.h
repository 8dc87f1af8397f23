#pragma once
#include <deque>
#include "engine/object/completion.h"
#include "engine/object/event.h"
#include "social/ranks/rank_source.h"

// The ranking of the duels. Only the server counts the scores; a device just reports who has won.
class DuelBoard : public RankSource {
 public:
  explicit DuelBoard(engine::Callback<std::string()> run) : run_(std::move(run)) {}

  // Reports the result of a duel against a robot. Repeats it in the background until the server has it, then sets the
  // completion. Drops it if another save is loaded, because that player hasn't fought this duel.
  engine::Completion<bool> Report(bool won);

  // Fetches the ranking. Simultaneous calls share one request. Gives nullopt after 5 s, or if the player isn't in the
  // ranking.
  engine::Task<std::optional<RankList>> List() override;
  const RankList& Known() const { return known_; }    // the last list from the server; empty: none yet
  const RankList& Before() const { return before_; }  // the list before Known()
  bool HasUnconfirmedResults() const { return !results_.empty(); }
  bool HasOwn() const { return known_.own >= 0; }
  void Forget();               // called for a new run, which has its own ranking
  engine::Event<> Came, Told;  // a list has come from the server; a result has reached it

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
  engine::Callback<std::string()> run_;  // returns the id of the event's run
  std::deque<Result> results_;
  bool sends_ = false, asks_ = false;
  engine::Completion<Answer> asked_;
  RankList known_, before_;
};
