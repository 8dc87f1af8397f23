#pragma once
#include <map>
#include <span>
#include "core/manager.h"
#include "engine/object/completion.h"
#include "liveops/framework/live_event.h"

// The events that the server lists, and their files.
class ActivityModel : public Manager<ActivityModel> {
 public:
  void RequestActivityInfosFromServer();                           // when the last list has grown old
  engine::Completion<bool> Answered() const { return answered_; }  // of this run; false: an error
  void Take(std::vector<ListedEvent> list);
  bool IsListed(std::string_view id) const;
  bool IsActivityResourcesDownloaded(std::string_view id) const;

 private:
  friend class LiveEvent;
  void Choose();
  std::map<EActivityType, LiveEvent*> events_;
  std::vector<ListedEvent> list_;
  engine::Completion<bool> answered_;
};
