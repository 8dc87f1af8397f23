#pragma once
#include <map>
#include "core/played_level.h"
#include "engine/object/guard.h"
#include "modes/match/board/backdrop.h"
#include "modes/match/board/board.h"
#include "modes/match/level/boosters.h"
#include "modes/match/level/combo.h"
#include "modes/match/level/gathered.h"
#include "modes/match/level/gifts.h"
#include "modes/match/level/kinds.h"
#include "modes/match/level/match_rules.h"
#include "modes/match/level_lists.h"
#include "progress/level_data.h"
#include "progress/match_param.h"

struct GuideStartEvent;
struct TMatchGameTimePauseEvent;

// One try at a level of the triple match: its board, its rules, and what follows from them. Screens only show it. Tasks
// that wait during a level belong here, because a screen may close at any moment.
class Match : public engine::Object {
 public:
  static engine::Ref<Match> Current();  // null outside of a level

  explicit Match(std::shared_ptr<FsmParamTMatch> param);
  ~Match() override;
  engine::Task<bool> Build();  // runs behind the loading picture; false: the level has no goals
  engine::Task<> Begin();      // the toys fall, then it is the player's turn
  void Update(float delta);

  const FsmParamTMatch& Param() const { return *param_; }
  const LevelKind& Kind() const { return *kind_; }
  const std::shared_ptr<TMatchLevelData>& Data() const { return data_; }  // shared, because it outlives the level
  PlayedLevel Played() const;
  Board& GetBoard() const { return *board_; }

  MatchRules& Rules() const { return *rules_; }

  // --- the clock
  bool ClockRuns() const;
  engine::Guard HoldClock() { return clock_.Take(); }

  // --- boosters
  Boosters& GetBoosters() const { return *boosters_; }
  Gifts& GetGifts() const { return *gifts_; }
  Gathered& GetGathered() const { return *gathered_; }
  engine::Ref<ComboRun> GetCombo() const { return combo_; }  // null: this level has no combos
  int32_t continues = 0;                                     // in this level; makes the next one more expensive

  // --- advertising
  float BannerRoom() const;  // height that the banner takes at the lower edge of the screen
  bool OffersSlot() const { return offersSlot_; }
  engine::Task<> EarnSlot();  // shows a video for an eighth slot in the bar, for this level only
  bool Watching() const { return watching_; }
  engine::Event<> SlotEarned;

  // --- the end
  void Win();  // grants all that a win brings immediately; the popup comes later
  void Lose(LevelStop reason);
  void GoOn(const std::vector<ItemData>& help);  // continues the level: restores time and room, and applies `help`
  bool CostLife() const { return costLife_; }
  engine::Task<> GoHomeAfter(LevelEnd end);  // first shows what events still have to say
  void LeaveLevel();                         // goes home with the level's result

 private:
  void CountAttempt();
  void DropToys();
  BoardPlace Room() const;  // for the board, at the present size of the screen
  void Fit();
  void OnOpened(engine::Ref<Toy> toy);
  void OnTaken(engine::Ref<Toy> toy, int32_t change);
  void OnTimeHeld(const TMatchGameTimePauseEvent& event);
  void OnLesson(const GuideStartEvent&);
  void OnTimeout();
  void OnFull();
  void OfferContinue(LevelStop reason);
  engine::Task<> Celebrate();
  engine::Task<> ShowFailure(bool left);

  std::shared_ptr<FsmParamTMatch> param_;
  const LevelKind* kind_;
  std::shared_ptr<TMatchLevelData> data_;
  engine::Ref<Board> board_;
  engine::Ref<Backdrop> backdrop_;
  engine::Vec2 canvas_;  // the size that the board was fitted to
  engine::Own<Boosters> boosters_;
  engine::Own<Gifts> gifts_;
  engine::Own<Gathered> gathered_;
  engine::Own<ComboRun> combo_;
  engine::Own<MatchRules> rules_;
  engine::Holds clock_;
  std::map<std::string, std::vector<engine::Guard>> held_;  // by the name in TMatchGameTimePauseEvent
  engine::Guard banner_;
  bool offersSlot_ = false, watching_ = false;
  bool costLife_ = false, hurried_ = false;
};
