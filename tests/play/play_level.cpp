#include "tests/play/play_level.h"

#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/services/currency_service.h"
#include "modes/screw/play/screw_lists.h"
#include "progress/level_data.h"
#include "progress/level_moments.h"
#include "progress/level_result.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

namespace {
void Raise(const char* name) { EventDispatcher::Instance().DispatchEventImmediately(name); }
}  // namespace

PlayedLevel BeginLevel() {
  auto level = std::make_shared<TMatchLevelData>();
  level->level = Currency::Get().MainLevel();
  level->playType = TMatchPlayType::Normal;
  const PlayedLevel played{
      .index = level->level, .difficulty = TMatchConfigManager::Instance()->GetDifficulty(), .match = std::move(level)};
  LevelMoments::Begin(played);
  Raise(EventName::TMATCH_GAME_START);
  return played;
}
void EndLevel(const PlayedLevel& played, const std::map<int32_t, int32_t>& toys, bool won, int32_t stars) {
  auto level = std::const_pointer_cast<TMatchLevelData>(played.match);
  level->win = won;
  level->stars = won ? stars : 0;
  for (auto [toy, count] : toys) level->tripleItems[toy] = count;
  if (won) {
    GetStorage<StorageTMatch>().mainLevel = level->level + 1;
    LevelMoments::Win(played);
  } else {
    Raise(EventName::TMATCH_GAME_FAIL);
  }
  Raise(EventName::TMATCH_GAME_FINISH);
  LevelMoments::Leave(played, won);
  LevelResult::Settle();
  LevelResult::UpdateButtons();
}
void PlayLevel(const std::map<int32_t, int32_t>& toys, bool won) { EndLevel(BeginLevel(), toys, won); }

PlayedLevel BeginScrewLevel() {
  const PlayedLevel level{.index = ScrewMainLevel(), .levelId = 1, .screws = 24};
  LevelMoments::Begin(level);
  return level;
}
void EndScrewLevel(const PlayedLevel& level, bool won) {
  if (won) {
    auto& saved = GetStorage<StorageScrew>();
    auto& waiting = saved.playerInfo.unclaimedLevelReward.unClaimedWeeklyCount;
    waiting += ScrewsForWeeklyChallenge();
    saved.mainLevel = level.index + 1;
    LevelMoments::Win(level);
  }
  LevelMoments::Leave(level, won);
}
void PlayScrewLevel(bool won) { EndScrewLevel(BeginScrewLevel(), won); }
