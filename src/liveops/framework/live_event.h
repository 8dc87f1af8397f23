#pragma once
#include <deque>
#include <string>
#include <type_traits>
#include <vector>
#include "config/table.h"
#include "core/enums/activity.h"
#include "core/played_level.h"
#include "storage/event_record.h"

class LevelStreak;
class LiveEvent;
struct IAPSuccessEvent;

// One run of an event, as the server lists it.
struct ListedEvent {
  EActivityType kind = EActivityType::NONE;
  std::string id, subType, tables;             // the tables as one JSON object, a list of rows each
  uint64_t start = 0, end = 0, rewardEnd = 0;  // of the server's clock, in ms
  bool manualEnd = false;
  std::vector<std::string> resources = {};  // bundles that have to be here first
  bool SameRun(const ListedEvent& o) const {
    return id == o.id && start == o.start && end == o.end && rewardEnd == o.rewardEnd && manualEnd == o.manualEnd;
  }
};

class EventTableBase {
 public:
  EventTableBase(const EventTableBase&) = delete;

 protected:
  EventTableBase(LiveEvent& event, const char* name, size_t fewest);
  virtual ~EventTableBase() = default;

 private:
  friend class LiveEvent;
  virtual size_t Read(engine::JsonReader* in) = 0;  // none: the event came without this table
  virtual void GoBack() = 0;                        // to the rows before
  const char* name_;
  size_t fewest_;
};
// A table that comes with its event, called as there. Rows that were handed out stay where they are.
//   EventTable<SpeedRaceBase> base_{*this, "base"};
template <class Row>
class EventTable : EventTableBase {
 public:
  // With less rows than that the event stays closed.
  EventTable(LiveEvent& event, const char* name, size_t fewest = 1) : EventTableBase(event, name, fewest) {}
  const std::vector<Row>& Rows() const { return generations_.back(); }
  const Row& First() const {  // all columns are 0 or empty when there is none
    static const Row nothing;
    return Rows().empty() ? nothing : Rows().front();
  }
  // The first in whose column the value stands:  levels_.Find(&DigTreasureLevel::Id, 2)
  template <class V, class Base>  // Base: also columns that rows of several tables share
  RowRef<Row> Find(V Base::* column, const std::type_identity_t<V>& value) const {
    for (auto& row : Rows())
      if (row.*column == value) return &row;
    return nullptr;
  }

 private:
  size_t Read(engine::JsonReader* in) override {
    generations_.push_back(in ? engine::ReadRows<Row>(*in) : std::vector<Row>());
    return Rows().size();
  }
  void GoBack() override { generations_.pop_back(); }
  std::deque<std::vector<Row>> generations_{1};
};

enum class LevelsOf : uint8_t { Heaps, Screws };

// A live event of the server's calendar. Whoever derives from it and exists takes part, and hears all that happens to
// it from here, in the very step in which it happens. One that throws ends only its own part of that.
//   class SpeedRaceController : public GlobalSystem<SpeedRaceController>, public LiveEvent, public IInitable {
//    public:
//     SpeedRaceController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SPEED_RACE) {}
// Buttons ask it every second: its answers have to be cheap.
class LiveEvent {
 public:
  explicit LiveEvent(EActivityType kind, LevelsOf levels = LevelsOf::Heaps);
  LiveEvent(const LiveEvent&) = delete;
  virtual ~LiveEvent();

  const ListedEvent& Run() const { return run_; }  // without id: none was listed yet
  // Whether a sale belongs to it. Older payments don't say whose they are.
  bool IsOfRun(const std::string& run) const { return run.empty() || run == run_.id; }
  bool HasTables() const { return sound_; }
  virtual bool IsOpen() const;     // it can be played
  virtual bool InReward() const;   // it is over, and its rewards can still be claimed
  virtual bool IsPreview() const;  // it shows itself, locked
  virtual int64_t LeftMs() const;
  virtual int64_t RewardLeftMs() const;
  int64_t EndMs() const;                                 // of the time that it is in, by the server's clock
  virtual int32_t PlayerLevel() const;                   // of the game whose levels it hears
  virtual int32_t OpensAt() const { return 0; }          // the level from which it can be played
  virtual int32_t ShowsAt() const { return OpensAt(); }  // and from which it shows itself
  void TellChange();                                     // its buttons and windows look again, once a frame

 protected:
  // --- levels of its game on the main road, while it is open or its rewards wait, and its group leaves it the turn
  virtual void OnLevelBegins(const PlayedLevel&) {}  // the board stands
  virtual void OnLevelWon(const PlayedLevel&) {}     // also by whom it opened or opens for
  virtual void OnLevelLeft() {}                      // lost or given up, if it heard it begin

  // A row of the shop is the player's. In this run, or nobody knows any more where; whenever that is, also long after.
  virtual void OnSold(const IAPSuccessEvent&) {}
  virtual void OnNewDay() {}  // once a day, when its tables are here

  virtual bool IsSound() const { return true; }   // of the tables just read; false: as if there were none
  virtual void OnListed() {}                      // a new run, or other times: corrected tables come with such ones
  virtual void OnEachList() {}                    // that names it; it serves by now, unless its files are missing
  virtual void OnForgotten() {}                   // the save is another one: the next run begins as if never listed
  bool Serves(uint64_t from, uint64_t to) const;  // clock, files, tables, and nobody ended it by hand
  template <class R, class Begin>
  engine::Ref<R> RecordIn(StorageDictionary<std::string, R>& records, Begin begin) const {
    return EventRecord(records, run_.id, &IsListed, begin);
  }

 private:
  friend class ActivityModel;
  friend class EventTableBase;
  friend class LevelStreak;
  bool HearsLevels() const { return !held_ && (IsOpen() || InReward()); }
  void LevelBegins(const PlayedLevel& level);
  void LevelWon(const PlayedLevel& level);
  void LevelLeft();
  int64_t LeftUntil(uint64_t time) const;
  void Look();  // whether another of its times has begun
  static bool IsListed(std::string_view id);
  bool Take(const ListedEvent& run);
  void Forget();
  bool ReadTables(const std::string& text);
  ListedEvent run_;
  std::vector<EventTableBase*> tables_;
  std::vector<LevelStreak*> streaks_;
  LevelsOf levels_;
  bool in_level_ = false;  // it heard it begin
  bool changed_ = false;   // to be told in this frame
  int32_t times_ = 0;      // that have begun
  bool sound_ = false;
  bool held_ = false;   // another event of its group has its turn
  bool ready_ = false;  // its files are here
};
