#include "liveops/framework/level_pieces.h"

#include "core/played_level.h"
#include "liveops/framework/live_event.h"
#include "modes/match/level/match.h"
#include "modes/match/level_lists.h"
#include "progress/level_data.h"

void LevelPieces::Drop(const LiveEvent& event, int32_t itemId, int32_t count, int32_t flying) {
  run_ = count > 0 ? event.Run().id : "";
  if (count > 0) EventPieces::Drop(itemId, count - flying);
}
int32_t LevelPieces::Won(const LiveEvent& event, int32_t itemId, const PlayedLevel& level) const {
  return run_.empty() || run_ == event.Run().id ? EventPieces::Count(itemId, *level.match) : 0;
}
uint32_t LevelPieces::CollectedSoFar(int32_t itemId) {
  auto match = Match::Current();
  return match ? uint32_t(EventPieces::Count(itemId, *match->Data())) : 0;
}
