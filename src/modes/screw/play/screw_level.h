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
  int32_t LevelId = 0;  // 0: the player's next one; else this file, which counts for nothing
};

// One try at a level: what it costs and brings, and how it ends. Screens only show it. Whatever waits during a level
// waits here, since a screen may close at any moment.
class ScrewLevel : public engine::Object {
 public:
  static engine::Ref<ScrewLevel> Current();  // none outside of a level

  explicit ScrewLevel(int32_t file);  // 0: the player's next one
  ~ScrewLevel() override;
  bool Open();  // false: there is no such level, and nothing was paid for it
  void Update(float delta);
  engine::Task<> Begin();  // tells what there is to tell; then it is the player's turn
  void Close();            // the game leaves it, won or not

  const PlayedLevel& Played() const { return played_; }
  const ScrewLevelRow& Row() const { return row_; }
  const ScrewPlan& Plan() const { return *plan_; }
  ScrewBoard& GetBoard() const { return *board_; }
  ScrewRules& Rules() const { return board_->Rules(); }
  bool Special() const { return played_.special; }
  bool Won() const { return won_; }
  void NoteHelp() { helped_ = true; }  // the record of taps is for those who did without
  ScrewBoosters& GetBoosters() const { return *boosters_; }
  ScrewStatistics& Statistics() const { return *statistics_; }
  const std::vector<const LevelPanel*>& Standings() const { return standings_; }

  bool CostLife() const { return cost_life_; }

  // --- the clock of some levels
  float SecondsPlayed() const { return seconds_played_; }
  float SecondsLeft() const { return seconds_left_; }
  bool ClockRuns() const;
  engine::Guard HoldClock() { return clock_.Take(); }
  engine::Guard RunClock() { return runs_.Take(); }  // also behind a window

  // --- a lost one may go on
  int32_t TimesLost() const;         // this level, in all tries
  int32_t ContinuePrice() const;     // in coins, dearer each time; 0: it can't
  int32_t ContinueBrings() const;    // slots, or seconds after a time-out
  bool Continue(bool free = false);  // false: there are too few coins
  void GiveUp();                     // events have their say, then he may try again

  void Leave();     // home, when events have had their say
  void TryAgain();  // home, if no life is left, where he is told

 private:
  struct Revival;
  const Revival* HowToRevive() const;
  void GoOn();
  void Win();
  int32_t Count(const std::string& what);  // of this level's tries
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
  std::vector<const LevelPanel*> tips_, standings_;  // as they were asked before the events that may end them
  engine::Holds clock_, runs_;
  int32_t continues_ = 0;
  size_t taps_before_ = 0;  // the last of them
  float seconds_left_ = 0, seconds_played_ = 0;
  std::vector<std::pair<double, int32_t>> taps_;  // in real seconds; none once the player had help
  bool helped_ = false;
  bool cost_life_ = false, won_ = false, opened_ = false, told_ = false, leaves_ = false, given_up_ = false;
};
