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
  std::string id, subType, tables;             // tables: a JSON object with a list of rows under each table's name
  uint64_t start = 0, end = 0, rewardEnd = 0;  // server time, in ms
  bool manualEnd = false;
  std::vector<std::string> resources = {};  // bundles that must be downloaded first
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
  virtual size_t Read(engine::JsonReader* in) = 0;  // null: the event came without this table, or with null for it
  virtual void GoBack() = 0;                        // restores the previous rows
  const char* name_;
  size_t fewest_;
};
// A table that the server sends with the event, under the given name. Pointers to rows stay valid when new rows arrive.
//   EventTable<SpeedRaceBase> base_{*this, "base"};
template <class Row>
class EventTable : EventTableBase {
 public:
  // With fewer than `fewest` rows, the event stays closed.
  EventTable(LiveEvent& event, const char* name, size_t fewest = 1) : EventTableBase(event, name, fewest) {}
  const std::vector<Row>& Rows() const { return generations_.back(); }
  const Row& First() const {  // all columns are 0 or empty if the table has no rows
    static const Row nothing;
    return Rows().empty() ? nothing : Rows().front();
  }
  // Returns the first row with this value in the column, or null:  levels_.Find(&DigTreasureLevel::Id, 2)
  template <class V, class Base>  // Base: the column may belong to a base class of Row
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

// Base class of the live events in the server's calendar. Each object takes part as long as it exists. Its On… methods
// are called immediately when something happens. If one throws, only that call ends.
//   class SpeedRaceController : public GlobalSystem<SpeedRaceController>, public LiveEvent, public IInitable {
//    public:
//     SpeedRaceController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SPEED_RACE) {}
// Buttons ask the event every second, so its answers must be cheap.
class LiveEvent {
 public:
  explicit LiveEvent(EActivityType kind, LevelsOf levels = LevelsOf::Heaps);
  LiveEvent(const LiveEvent&) = delete;
  virtual ~LiveEvent();

  const ListedEvent& Run() const { return run_; }  // without an id until a run is listed
  // Returns true if a sale belongs to the present run. Older payments don't name their run, and count as well.
  bool IsOfRun(const std::string& run) const { return run.empty() || run == run_.id; }
  bool HasTables() const { return tablesValid_; }
  virtual bool IsOpen() const;     // it can be played
  virtual bool InReward() const;   // it is over, and its rewards can still be claimed
  virtual bool IsPreview() const;  // it is shown, but still locked
  virtual int64_t LeftMs() const;
  virtual int64_t RewardLeftMs() const;
  int64_t EndMs() const;                                          // server time at which it ends, or its rewards expire
  virtual int32_t PlayerLevel() const;                            // in the game whose levels count for the event
  virtual int32_t UnlockLevel() const { return 0; }               // the level from which it can be played
  virtual int32_t PreviewLevel() const { return UnlockLevel(); }  // the level from which it is shown
  void RefreshViews();  // refreshes its buttons and windows, at most once a frame

 protected:
  // --- Main levels of its game. Called while the event is open or its rewards can be claimed, unless an event that
  // excludes this one is running.
  virtual void OnLevelBegins(const PlayedLevel&) {}  // the board is ready
  virtual void OnLevelWon(const PlayedLevel&) {}     // also if the event opened during the level, or with this win
  virtual void OnLevelLeft() {}                      // lost or given up; only after OnLevelBegins

  // The player has received a purchase that was made in this run, or that names no run. This may happen at any time,
  // even long after the payment.
  virtual void OnSold(const IAPSuccessEvent&) {}
  virtual void OnNewDay() {}  // once a day, as soon as its tables are valid

  virtual bool AreTablesValid() const { return true; }  // checks the tables just read; false: rejects them
  virtual void OnListed() {}     // a new run, or new times; valid tables are only read again then
  virtual void OnEachList() {}   // after each list that contains it; IsOpen() is up to date by then
  virtual void OnForgotten() {}  // the save was replaced: the next run counts as new
  bool IsActiveBetween(uint64_t from, uint64_t to) const;  // checks clock, files, tables and manualEnd
  template <class R, class Begin>
  engine::Ref<R> RecordIn(StorageDictionary<std::string, R>& records, Begin begin) const {
    return EventRecord(records, run_.id, &IsListed, begin);
  }

 private:
  friend class ActivityModel;
  friend class EventTableBase;
  friend class LevelStreak;
  bool HearsLevels() const { return !excluded_ && (IsOpen() || InReward()); }
  void LevelBegins(const PlayedLevel& level);
  void LevelWon(const PlayedLevel& level);
  void LevelLeft();
  int64_t LeftUntil(uint64_t time) const;
  void CheckPhase();  // refreshes its buttons and windows if a new phase has begun
  static bool IsListed(std::string_view id);
  bool Take(const ListedEvent& run);
  void Forget();
  bool ReadTables(const std::string& text);
  ListedEvent run_;
  std::vector<EventTableBase*> tables_;
  std::vector<LevelStreak*> streaks_;
  LevelsOf levels_;
  bool inLevel_ = false;  // the present level was reported by LevelBegins
  bool changed_ = false;  // RefreshViews() was called in this frame
  int32_t times_ = 0;     // how many of start, end and rewardEnd have passed
  bool tablesValid_ = false;
  bool excluded_ = false;  // an event that excludes this one is running
  bool ready_ = false;     // its files are here
};
