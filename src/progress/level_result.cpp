#include "progress/level_result.h"

#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/events/match.h"
#include "core/services/currency_service.h"
#include "engine/data/preferences.h"
#include "progress/level_data.h"
#include "storage/global.h"
#include "storage/record.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

// Key in the save for the level whose stars haven't been paid yet. The save keeps it because the player may come home
// on another device.
constexpr char kOwed[] = "LevelOfStars";
auto& Saved() { return GetStorage<StorageGlobal>().extension; }

// Keys in the device's settings: the last won level, and by TMatchResultExecuteType whether each piece was paid. 0: not
// yet, which only older versions of the game leave behind.
constexpr char kLevel[] = "TMatchLevelResultData";
constexpr const char* kDone[] = {"TMatchResultExecuteStar", "TMatchResultExecuteWeeklyChallenge",
                                 "TMatchResultExecuteLast"};
bool unseen = false;

}  // namespace

std::shared_ptr<TMatchLevelData> LevelResult::Waiting() {
  if (Saved().ContainsKey(kOwed)) return TMatchLevelData::FromJson(Saved().Get(kOwed));
  auto& preferences = Preferences::Get();
  bool any = false;
  for (auto* key : kDone) any |= preferences.GetInt(key, 1) == 0;
  if (!any) return nullptr;
  auto level = TMatchLevelData::FromJson(preferences.GetText(kLevel));
  // If this isn't the level before the current main level, it was won in another save, not by this player.
  return level && level->level + 1 == Currency::Get().MainLevel() ? level : nullptr;
}

static void DispatchResult(std::shared_ptr<const TMatchLevelData> level, TMatchResultExecuteType piece,
                           LobbyTurn turn = {}) {
  TMatchResultExecuteEvent event;
  event.LevelData = std::move(level);
  event.ExecuteType = piece;
  event.turn = std::move(turn);
  EventDispatcher::Instance().DispatchEventImmediately(std::move(event));
}
bool LevelResult::Execute(TMatchResultExecuteType piece, LobbyTurn turn) {
  auto& preferences = Preferences::Get();
  const char* key = kDone[size_t(piece)];
  const bool saved = piece == TMatchResultExecuteType::Star && Saved().ContainsKey(kOwed);
  auto level = saved || preferences.GetInt(key, 1) == 0 ? Waiting() : nullptr;
  if (!level) return false;
  DispatchResult(std::move(level), piece, std::move(turn));
  BookTogether([&] {
    if (saved)
      Saved().Remove(kOwed);
    else
      preferences.SetInt(key, 1);
  });
  storageChanges.syncForceRemote = true;  // the player may continue on another device
  return true;
}

void LevelResult::Settle() {
  for (int piece = 0; piece < 3; ++piece) Execute(TMatchResultExecuteType(piece));
}
void LevelResult::Put(const std::shared_ptr<const TMatchLevelData>& won) {
  unseen = true;
  auto& preferences = Preferences::Get();
  preferences.InTransaction([&] {
    const std::string level = won->ToJson();
    preferences.SetText(kLevel, level);
    Saved().Set(kOwed, level);
    for (auto* key : kDone) preferences.SetInt(key, 1);
    for (auto piece : {TMatchResultExecuteType::WeeklyChallenge, TMatchResultExecuteType::Last})
      DispatchResult(won, piece);
  });
}

bool LevelResult::IsUnseen() { return unseen; }
void LevelResult::UpdateButtons() {
  unseen = false;
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LobbyRefreshShow);
}
