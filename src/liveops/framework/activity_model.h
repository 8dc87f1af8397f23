#pragma once
#include <map>
#include <optional>
#include "core/manager.h"
#include "core/services/live_events_service.h"
#include "engine/object/completion.h"
#include "engine/object/task.h"
#include "liveops/framework/event_files.h"
#include "liveops/framework/live_event.h"

namespace SDKEvents {
struct ProfileReplacedEvent;
}

// Keeps the list of live events from the server, and tells the events what happens. The list is fetched again when the
// player returns home, or to the game after a pause, if it is then older than SeverActivityDataFetchCD seconds. If it
// has several runs of one kind, the last one counts.
class ActivityModel : public Manager<ActivityModel>, public LiveEventsService {
 public:
  void RequestActivityInfosFromServer();                           // asks only if the list is old
  engine::Completion<bool> Answered() const { return answered_; }  // the server's first answer; false: an error
  engine::Completion<bool> Listed() const override { return listed_; }
  void InitImmediately() override;
  void OnFrame(float delta) override;
  void LevelBegins(const PlayedLevel& level) override;
  void LevelWon(const PlayedLevel& level) override;
  void LevelLeft(const PlayedLevel& level) override;
  void Take(std::vector<ListedEvent> list);  // also called by tests
  bool IsListed(std::string_view id) const;

  // Returns true if an event with these conditions is meant for the player. All of them must hold. By number: 1: main
  // level of at least the value; 5: main level below it; 2: has paid (value 1) or has never paid (value 2); 3: at least
  // that many seconds since the first login; 4: at most that many.
  static bool CheckOpenType(const std::vector<int32_t>& conditions, const std::vector<int32_t>& values);

 private:
  friend class LiveEvent;
  engine::Task<> Fetch();
  void TakeNext();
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
  std::optional<std::vector<ListedEvent>> next_;  // has arrived, and waits for TakeNext()
  engine::Own<EventFiles> files_;
  engine::Completion<bool> answered_, listed_;
  Service<LiveEventsService> service_{this};
  static constexpr double kNever = -1e9;
  double fetched_ = kNever;  // by Time().realNow, which nobody can set back
  bool asking_ = false;
  bool asksAgain_ = false;  // a second attempt is waiting
  float second_ = 0;
  uint64_t looked_ = 0;  // server time of the last OnSecond(), in ms
};
