#pragma once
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

// A ladder of gifts that begins anew each week. Won levels bring what fills its steps; a full one pays at once. Its
// weeks stand in the game's own tables, no server is asked for them.
struct WeeklyKind {
  struct Week {
    int32_t id = 0, group = 0;   // group: of the steps
    int64_t start = 0, end = 0;  // server's time, ms; the end isn't part of it
    int32_t item = 0;            // what is gathered
  };
  const char* name;
  std::vector<Week> (*weeks)();
  std::vector<const WeeklyChallengeReward*> (*steps)(int32_t group);
  StorageWeeklyChallenge& (*record)();
  int32_t (*level)();    // the player's
  int32_t (*opensAt)();  // such a level
  BiUtil::ItemChangeReason reason;
  BiUtil::GameEventType claimed;
  GameTaskCategory gathered, climbed;
  bool tellsNext = false;  // the statistics of a gift name the step that it leads to
};

class WeeklyLadder : public SubSystem, public IInitable {
 public:
  enum class State : uint8_t { Locked, Waits, Runs, Finished };  // Waits: no week has begun yet
  explicit WeeklyLadder(const WeeklyKind& kind) : kind_(kind) {}
  void Init() override;

  State Now() const;
  static bool KnowsTime();  // a server has told the time. Before that nothing counts, and no week begins
  const WeeklyKind& Kind() const { return kind_; }
  int64_t LeftMs() const;
  int32_t Item() const;  // that is gathered this week
  using Steps = std::vector<const WeeklyChallengeReward*>;
  Steps Ladder() const;                                            // of the present week
  Steps LadderAt(int64_t time_ms) const;                           // of the week that runs then
  static const WeeklyChallengeReward* Prize(const Steps& ladder);  // the one shown large; none
  int32_t Step() const { return kind_.record().curLevel; }         // from 1
  const WeeklyChallengeReward* Current() const;                    // that fills now; none at the end
  int32_t Gathered() const;                                        // for this step
  int32_t Needed() const;
  float Part() const { return Needed() > 0 ? float(Gathered()) / float(Needed()) : 0; }

  // Books what a level brought, and grants each step that it fills. False: nothing counts now, so it has to wait.
  bool Add(int32_t count);
  int32_t TakeGained() { return std::exchange(gained_, 0); }  // since they were asked for last
  std::vector<ItemData> Gifts() const;  // of full steps, which he hasn't seen yet; granted already
  std::vector<ItemData> TakeGifts();
  bool PopsUp() const { return Now() == State::Runs && !kind_.record().popup; }  // once a week
  void OnPopped() { kind_.record().popup = true; }

 private:
  std::vector<WeeklyKind::Week> WeeksAt(int64_t time) const;
  void KeepUp();  // the next week begins when its time has come
  const WeeklyKind& kind_;
  int32_t gained_ = 0;
};

// The screws that a level's boxes take.
class ScrewWeeklyChallengeController : public GlobalSystem<ScrewWeeklyChallengeController, WeeklyLadder> {
 public:
  ScrewWeeklyChallengeController();
  void Init() override;
  int32_t Brings() const { return brings_; }  // the present level, when it is won

 private:
  void OnEnter(const EventEnterScrewGame& level);
  void OnWin(const EventScrewGameWin& level);
  void OnWaiting(const EventScrewWeeklyChallengeAddCollectCnt& waiting);
  int32_t brings_ = 0;
};

// Things among the toys of each level.
class WeeklyChallengeController : public GlobalSystem<WeeklyChallengeController, WeeklyLadder> {
 public:
  WeeklyChallengeController();
  void Init() override;
  int64_t BuffMs() const;  // that levels still hold more of them

 private:
  void OnCreate();
  void OnStart();
  engine::Task<> ShowFirst();  // to whom they are new
  void TellStatistics();
  void OnWon(const TMatchResultExecuteEvent& result);
  void OnGiven(const WeeklyChellengeAddCollectCntEvent& given);
  int32_t laid_ = 0;  // which of them lie in the present level; 0: nobody knows after a restart
};
