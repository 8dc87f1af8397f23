#include "liveops/framework/activity_model.h"

#include <algorithm>

#include "config/game_system_config_manager.h"
#include "core/enum_name.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "engine/object/log.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

void ActivityModel::Take(std::vector<ListedEvent> list) {
  list_ = std::move(list);
  Choose();
  bool changed = false;
  for (auto& [kind, event] : events_)
    for (size_t i = list_.size(); i-- > 0;)
      if (list_[i].kind == kind) {
        engine::Guarded(list_[i].id, [&, event = event] { changed |= event->Take(list_[i]); });
        break;
      }
  if (changed) EventDispatcher::Instance().DispatchEvent(ActivityUpdateEvent());
  answered_.Set(true);
}
// Of the events that exclude each other one has its turn: the one for the highest level that the player has reached.
void ActivityModel::Choose() {
  const uint64_t now = ServerTime::Get().NowMs();
  const int32_t level = Currency::Get().MainLevel();
  struct Group {
    int32_t best = -1;
    const ListedEvent* choice = nullptr;
    std::vector<EActivityType> kinds;
  };
  std::map<int32_t, Group> groups;
  for (auto& [kind, event] : events_) event->held_ = false;
  for (auto& row : GameSystemConfigManager::Instance()->ActivityMutuallyExclusiveList())
    for (auto& run : list_) {
      if (row.ActivityType != EnumName(run.kind)) continue;
      auto& group = groups[row.GroupId];
      group.kinds.push_back(run.kind);
      if (level >= row.OpenLevel && row.OpenLevel > group.best) group.best = row.OpenLevel, group.choice = &run;
    }
  for (auto& [id, group] : groups) {
    auto turn = GetStorage<StorageGlobal>().activityMutuallyExclusive.GetOrAdd(id);
    const bool over = turn->endTime < now ||
                      std::ranges::find(group.kinds, EActivityType(*turn->curActivityType)) == group.kinds.end();
    if (over) {
      turn->curActivityType = group.choice ? int32_t(group.choice->kind) : 0;
      turn->endTime = group.choice ? group.choice->rewardEnd : 0;
    }
    if (group.kinds.size() > 1)
      for (auto kind : group.kinds)
        if (auto event = events_.find(kind); event != events_.end() && kind != EActivityType(*turn->curActivityType))
          event->second->held_ = true;
  }
}
bool ActivityModel::IsListed(std::string_view id) const {
  return std::ranges::any_of(list_, [&](auto& event) { return event.id == id; });
}
bool ActivityModel::IsActivityResourcesDownloaded(std::string_view id) const { return !id.empty(); }
void ActivityModel::RequestActivityInfosFromServer() {}
