#include "tests/play/play_level.h"

#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "progress/level_data.h"
#include "storage/match.h"
#include "storage/storage_manager.h"

void PlayLevel(const std::map<int32_t, int32_t>& toys, bool won) {
  auto& bus = EventDispatcher::Instance();
  auto level = std::make_shared<TMatchLevelData>();
  level->level = GetStorage<StorageTMatch>().mainLevel;
  level->playType = TMatchPlayType::Normal;
  level->win = won;
  level->stars = won ? 3 : 0;
  for (auto [toy, count] : toys) level->tripleItems[toy] = count;
  for (auto* moment : {EventName::TMATCH_GAME_ENTER, EventName::TMATCH_GAME_CREATE, EventName::TMATCH_GAME_START})
    bus.DispatchEventImmediately(moment);
  if (won) {
    ++GetStorage<StorageTMatch>().mainLevel;
    bus.DispatchEventImmediately(EventName::TMATCH_GAME_WIN);
    using enum TMatchResultExecuteType;
    for (auto piece : {Star, WeeklyChallenge, Last}) {
      TMatchResultExecuteEvent event;
      event.LevelData = level;
      event.ExecuteType = piece;
      bus.DispatchEventImmediately(std::move(event));
    }
  } else {
    bus.DispatchEventImmediately(EventName::TMATCH_GAME_FAIL);
  }
  bus.DispatchEventImmediately(EventName::TMATCH_GAME_FINISH);
  bus.DispatchEventImmediately(EventName::TMATCH_GAME_EXIT);
}
