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

// One try at a level of the triple match: its board, its rules, and what follows from them. Screens only show it.
// Whatever waits during a level waits here, since a screen may close at any moment.
class Match : public engine::Object {
 public:
  static engine::Ref<Match> Current();  // none outside of a level

  explicit Match(std::shared_ptr<FsmParamTMatch> param);
  ~Match() override;
  engine::Task<bool> Build();  // behind the loading picture. False: there is no such level
  engine::Task<> Begin();      // the toys fall, then it is the player's turn
  void Update(float delta);

  const FsmParamTMatch& Param() const { return *param_; }
  const LevelKind& Kind() const { return *kind_; }
  const std::shared_ptr<TMatchLevelData>& Data() const { return data_; }  // shared, it outlives the level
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
  engine::Ref<ComboRun> GetCombo() const { return combo_; }  // none: this level has no combos
  int32_t continues = 0;                                     // bought in this level; each next one costs more

  // --- what advertising takes and gives
  float BannerRoom() const;  // at the lower edge of the screen, for this level
  bool OffersSlot() const { return offers_slot_; }
  engine::Task<> EarnSlot();  // an eighth one in the bar, for a video and for this level
  bool Watching() const { return watching_; }
  engine::Event<> SlotEarned;

  // --- the end
  void Win();  // all that a win brings is the player's in this step; the popup comes later
  void Lose(LevelStop reason);
  void GoOn(const std::vector<ItemData>& help);  // paid for: time and room are there again, and so is all this help
  bool CostLife() const { return cost_life_; }
  engine::Task<> GoHomeAfter(LevelEnd end);  // what events still have to say
  void LeaveLevel();                         // home, with what became of the level

 private:
  void CountAttempt();
  void DropToys();
  BoardPlace Room() const;  // for the board, on the screen as it is now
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
  engine::Vec2 canvas_;  // that the board fits
  engine::Own<Boosters> boosters_;
  engine::Own<Gifts> gifts_;
  engine::Own<Gathered> gathered_;
  engine::Own<ComboRun> combo_;
  engine::Own<MatchRules> rules_;
  engine::Holds clock_;
  std::map<std::string, std::vector<engine::Guard>> held_;  // by who asked over the bus
  engine::Guard banner_;
  bool offers_slot_ = false, watching_ = false;
  bool cost_life_ = false, hurried_ = false;
};
