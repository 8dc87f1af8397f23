#pragma once
#include "core/events/screw.h"
#include "core/fsm_state.h"
#include "engine/object/guard.h"
#include "modes/screw/board/board.h"
#include "modes/screw/play/boosters.h"
#include "modes/screw/play/level_rows.h"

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
  void Begin();     // the player's turn
  void Leave();     // home, when events have had their say
  void TryAgain();  // home, if no life is left
  void Close();     // the game leaves it, won or not

  const PlayedLevel& Played() const { return played_; }
  const ScrewLevelRow& Row() const { return row_; }
  const ScrewPlan& Plan() const { return *plan_; }
  ScrewBoard& GetBoard() const { return *board_; }
  ScrewRules& Rules() const { return board_->Rules(); }
  bool Special() const { return special_; }
  bool Won() const { return won_; }
  void NoteHelp() { helped_ = true; }  // the record of taps is for those who did without
  ScrewBoosters& GetBoosters() const { return *boosters_; }

  float SecondsLeft() const { return seconds_left_; }  // of a level with a clock; it stands while a window is open

  engine::Guard HoldClock() { return clock_.Take(); }
  int32_t TimesLost() const;  // this level, in all tries

  int32_t ContinuePrice() const;  // in coins, dearer each time; 0: it can't go on
  bool Continue();                // false: there are too few coins

 private:
  void Win();
  void Count(const std::string& what);  // of this level's tries
  void KeepTaps();
  engine::Task<> OnLost(LevelFailReason reason);
  engine::Task<> OnSettled();
  engine::Task<> GoHomeSoon();

  PlayedLevel played_;
  ScrewLevelRow row_;
  std::shared_ptr<ScrewPlan> plan_ = std::make_shared<ScrewPlan>();
  engine::Ref<ScrewBoard> board_;
  engine::Own<ScrewBoosters> boosters_;
  engine::Holds clock_;
  int32_t continues_ = 0;
  float seconds_left_ = 0;
  std::vector<std::pair<double, int32_t>> taps_;  // in real seconds; none once the player had help
  bool helped_ = false;
  bool special_ = false, won_ = false, opened_ = false, told_ = false, leaves_ = false;
};
