#pragma once
#include <map>
#include "core/manager.h"
#include "core/services/live_events_service.h"
#include "engine/object/completion.h"
#include "engine/object/task.h"
#include "liveops/framework/event_files.h"
#include "liveops/framework/live_event.h"

namespace SDKEvents {
struct ProfileReplacedEvent;
}

// The events that the server lists. Each list is kept for a while (SeverActivityDataFetchCD); of one kind the last run
// in the list counts.
class ActivityModel : public Manager<ActivityModel>, public LiveEventsService {
 public:
  void RequestActivityInfosFromServer();                           // at each return home
  engine::Completion<bool> Answered() const { return answered_; }  // of this run; false: an error
  engine::Completion<bool> Listed() const override { return listed_; }
  void InitImmediately() override;
  void OnFrame(float delta) override;
  void LevelBegins(const PlayedLevel& level) override;
  void LevelWon(const PlayedLevel& level) override;
  void LevelLeft(const PlayedLevel& level) override;
  void Take(std::vector<ListedEvent> list);  // also by hand: for tests and developers
  bool IsListed(std::string_view id) const;

  // Whom an event is for, as its tables tell. All conditions have to hold: 1 from a main level on, 5 below one, 2 who
  // has paid (1) or never has (2), 3 from so many seconds after the first login on, 4 until then.
  static bool CheckOpenType(const std::vector<int32_t>& conditions, const std::vector<int32_t>& values);

 private:
  friend class LiveEvent;
  engine::Task<> Fetch();
  bool Choose();
  void FetchFiles();
  void OnFiles();
  void ForgetList();
  void OnProfileReplaced(const SDKEvents::ProfileReplacedEvent&);
  void OnSale(const IAPSuccessEvent& sale);
  void OnSecond();
  void TellNewDay();
  template <class F>
  void TellEach(F what);
  void Join(LiveEvent& event);
  void Leave(LiveEvent& event);
  std::map<EActivityType, LiveEvent*> events_;
  std::vector<ListedEvent> list_;
  engine::Own<EventFiles> files_;
  engine::Completion<bool> answered_, listed_;
  Service<LiveEventsService> service_{this};
  static constexpr double kNever = -1e9;
  double fetched_ = kNever;  // by the run's own clock: nobody sets that back
  bool asking_ = false;
  bool asks_again_ = false;  // after a while
  float second_ = 0;
  uint64_t looked_ = 0;  // when the last second was
};
