#pragma once
#include <algorithm>
#include <vector>
#include "config/rows/game.h"
#include "core/enums/bi.h"
#include "core/enums/tasks.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "engine/object/task.h"
#include "storage/lobby.h"

struct EventEnterScrewGame;
struct EventScrewGameWin;
struct EventScrewWeeklyChallengeAddCollectCnt;
struct TMatchResultExecuteEvent;
struct WeeklyChellengeAddCollectCntEvent;

// Describes a weekly challenge: a ladder of gifts that starts again each week. Won levels bring items that fill its
// steps, and a full step pays immediately. The weeks are in the game's own tables, not on the server.
struct WeeklyKind {
  struct Week {
    int32_t id = 0, group = 0;   // group: selects the steps
    int64_t start = 0, end = 0;  // server time, in ms; end is exclusive
    int32_t item = 0;            // the item to gather
  };
  const char* name;
  std::vector<Week> (*weeks)();
  std::vector<const WeeklyChallengeReward*> (*steps)(int32_t group);
  StorageWeeklyChallenge& (*record)();
  int32_t (*level)();    // the player's level
  int32_t (*opensAt)();  // the level that unlocks it
  BiUtil::ItemChangeReason reason;
  BiUtil::GameEventType claimed;
  GameTaskCategory gathered, climbed;
  bool tellsNext = false;  // for the statistics, a gift belongs to the next step, not to the full one
};

class WeeklyLadder : public SubSystem, public IInitable {
 public:
  enum class State : uint8_t { Locked, Waits, Runs, Finished };  // Waits: no week has begun yet
  explicit WeeklyLadder(const WeeklyKind& kind) : kind_(kind) {}
  void Init() override;

  State Now() const;
  void KeepUp();            // begins the next week when it is due
  static bool KnowsTime();  // false until the server has told the time; until then, nothing counts and no week begins
  const WeeklyKind& Kind() const { return kind_; }
  int64_t LeftMs() const;
  int32_t Item() const;  // the item to gather this week
  using Steps = std::vector<const WeeklyChallengeReward*>;
  Steps Ladder() const;                                            // of the present week
  Steps LadderAt(int64_t timeMs) const;                            // of the week at that time
  static const WeeklyChallengeReward* Prize(const Steps& ladder);  // the step whose gift is shown large, or null
  int32_t Step() const { return kind_.record().curLevel; }         // from 1
  const WeeklyChallengeReward* Current() const;                    // the step being filled; null after the last
  int32_t Gathered() const;                                        // for this step
  int32_t Needed() const;
  float Part() const { return Needed() > 0 ? float(Gathered()) / float(Needed()) : 0; }

  // Adds items from a level, and grants the gift of each step that they fill. Returns false if they can't be counted
  // now, and have to wait.
  bool Add(int32_t count);
  int32_t TakeGained() { return std::exchange(gained_, 0); }  // items gathered since the last call
  std::vector<ItemData> Gifts() const;                        // gifts that were granted but not shown yet
  std::vector<ItemData> TakeGifts();
  bool PopsUp() const { return Now() == State::Runs && LeftMs() > 0 && !kind_.record().popup; }  // once a week
  void OnPopped() { kind_.record().popup = true; }

 protected:
  virtual void OnNewWeek() {}

 private:
  std::vector<WeeklyKind::Week> WeeksAt(int64_t time) const;
  const WeeklyKind& kind_;
  int32_t gained_ = 0;
};

// The challenge of the screw game: counts the screws that a level's boxes take.
class ScrewWeeklyChallengeController : public GlobalSystem<ScrewWeeklyChallengeController, WeeklyLadder> {
 public:
  ScrewWeeklyChallengeController();
  void Init() override;
  int32_t Brings() const { return brings_; }  // screws for winning the present level

 private:
  void OnEnter(const EventEnterScrewGame& level);
  void OnWin(const EventScrewGameWin& level);
  void OnWaiting(const EventScrewWeeklyChallengeAddCollectCnt& waiting);
  void OnNewWeek() override { brings_ = std::max(brings_, screws_); }
  int32_t screws_ = 0;  // of the level that is being played; 0: none, or a special one
  int32_t brings_ = 0;
};

// The challenge of the triple match: counts items that lie among the toys of each level.
class WeeklyChallengeController : public GlobalSystem<WeeklyChallengeController, WeeklyLadder> {
 public:
  WeeklyChallengeController();
  void Init() override;
  int64_t BuffMs() const;  // how long levels still contain more of the items, in ms

 private:
  void OnCreate();
  void OnStart();
  engine::Task<> ShowFirst();  // adds an item that the lesson can point at
  void TellStatistics();
  void OnWon(const TMatchResultExecuteEvent& result);
  void OnGiven(const WeeklyChellengeAddCollectCntEvent& given);
  int32_t laid_ = 0;  // id of the item in the present level; 0: none, or unknown after a restart
};
