#include "progress/level_moments.h"

#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/events/screw.h"
#include "core/services/live_events_service.h"
#include "progress/level_result.h"
#include "storage/record.h"

using namespace EventName;

namespace {
void Raise(std::string_view name) { EventDispatcher::Instance().DispatchEventImmediately(name); }
template <class E>
void Raise(E event, const PlayedLevel& level) {
  event.level = level;
  EventDispatcher::Instance().DispatchEventImmediately(std::move(event));
}
}  // namespace

void LevelMoments::Begin(const PlayedLevel& level) {
  if (!level.match) {
    Raise(EventEnterScrewGame(), level);
  } else {
    Raise(level.special ? TMATCH_GAME_ENTER_ACTIVITY : TMATCH_GAME_ENTER);
    Raise(level.special ? TMATCH_GAME_CREATE_ACTIVITY : TMATCH_GAME_CREATE);
  }
  if (!level.special) LiveEvents::Get().LevelBegins(level);
}
// Also uploads the save immediately, because the player may put the phone away now and continue on another device.
void LevelMoments::Win(const PlayedLevel& level) {
  storageChanges.syncForceRemote = true;
  if (!level.match)
    Raise(EventScrewGameWin(), level);
  else
    Raise(level.special ? TMATCH_GAME_WIN_ACTIVITY : TMATCH_GAME_WIN);
  if (level.special) return;
  if (level.match) LevelResult::Put(level.match);
  LiveEvents::Get().LevelWon(level);
}
void LevelMoments::Leave(const PlayedLevel& level, bool won) {
  if (level.match) {
    Raise(TMATCH_GAME_EXIT);
  } else {
    EventExitScrewGame event;
    event.won = won;
    Raise(std::move(event), level);
  }
  if (!level.special) LiveEvents::Get().LevelLeft(level);
}
