#pragma once
#include "core/fsm_state.h"
#include "core/played_level.h"
#include "engine/object/guard.h"
#include "modes/screw/board/board.h"
#include "modes/screw/play/boosters.h"
#include "modes/screw/play/level_rows.h"
#include "modes/screw/play/screw_lists.h"
#include "modes/screw/play/statistics.h"

// Starts a level of the screw puzzle: ChangeState(FsmStateType::ScrewGame, param).
class FsmParamScrewGame : public FsmParam {
 public:
  int32_t LevelId = 0;  // 0: the player's next level; else this file, as a special level without progress
};

// One try at a level: what it costs and brings, and how it ends. Screens only show it. Tasks that wait during a level
// belong here, because a screen may close at any moment.
class ScrewLevel : public engine::Object {
 public:
  static engine::Ref<ScrewLevel> Current();  // null outside of a level

  explicit ScrewLevel(int32_t file);  // 0: the player's next level
  ~ScrewLevel() override;
  bool Open();  // false: its file is missing or invalid, and nothing was paid
  void Update(float delta);
  engine::Task<> Begin();  // shows notices about the level; then the player can begin
  void Close();            // called when the game leaves the level, won or not

  const PlayedLevel& Played() const { return played_; }
  const ScrewLevelRow& Row() const { return row_; }
  const ScrewPlan& Plan() const { return *plan_; }
  ScrewBoard& GetBoard() const { return *board_; }
  ScrewRules& Rules() const { return board_->Rules(); }
  bool Special() const { return played_.special; }
  bool Won() const { return won_; }
  void NoteHelp() { helped_ = true; }  // taps are only recorded for players who won without help
  ScrewBoosters& GetBoosters() const { return *boosters_; }
  ScrewStatistics& Statistics() const { return *statistics_; }
  const std::vector<const LevelPanel*>& Standings() const { return standings_; }

  bool CostLife() const { return costLife_; }

  // --- the clock of some levels
  float SecondsPlayed() const { return secondsPlayed_; }
  float SecondsLeft() const { return secondsLeft_; }
  bool ClockRuns() const;
  engine::Guard HoldClock() { return clock_.Take(); }
  engine::Guard RunClock() { return runs_.Take(); }  // runs it even while a window is open

  // --- continuing a lost level
  int32_t TimesLost() const;         // how often this level was lost, in all tries
  int32_t ContinuePrice() const;     // in coins, higher each time; 0: it can't be continued
  int32_t ContinueBrings() const;    // number of slots or, after a time-out, seconds
  bool Continue(bool free = false);  // false: too few coins, or it can't be continued
  void GiveUp();  // shows what events have to say, then offers another try or, after a special level, goes home

  void Leave();     // goes home after showing what events have to say
  void TryAgain();  // starts again; without a life left, goes home

 private:
  struct Revival;
  const Revival* HowToRevive() const;
  void GoOn();
  void Win();
  int32_t Count(const std::string& what);  // adds one to a counter of this level, and returns it
  void KeepTaps();
  void ShowEnd(bool won);
  engine::Task<> OnLost(LevelFailReason reason);
  engine::Task<> OnSettled();
  engine::Task<> RunLastSteps(bool home);

  PlayedLevel played_;
  ScrewLevelRow row_;
  std::shared_ptr<ScrewPlan> plan_ = std::make_shared<ScrewPlan>();
  engine::Ref<ScrewBoard> board_;
  engine::Own<ScrewBoosters> boosters_;
  engine::Own<ScrewStatistics> statistics_;
  std::vector<const LevelPanel*> tips_, standings_;  // found before LevelMoments, which may end their events
  engine::Holds clock_, runs_;
  int32_t continues_ = 0;
  size_t tapsBefore_ = 0;  // number of taps before the last continue
  float secondsLeft_ = 0, secondsPlayed_ = 0;
  std::vector<std::pair<double, int32_t>> taps_;  // real time in seconds, and the screw
  bool helped_ = false;
  bool costLife_ = false, won_ = false, opened_ = false, told_ = false, leaves_ = false, givenUp_ = false;
};
