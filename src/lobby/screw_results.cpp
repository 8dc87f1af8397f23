#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/join_lobby.h"
#include "engine/motion/tween.h"
#include "items/rewards.h"
#include "lobby/lobby_task_system.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/sound_player.h"

using namespace engine;

namespace {

auto& Waiting() { return GetStorage<StorageScrew>().playerInfo.unclaimedLevelReward; }

// Screw levels no longer bring coins, but a save may still contain some. They are granted before the animation starts.
bool PayCoins(LobbyTurn turn) {
  const int32_t coins = Waiting().unClaimedCoinCount;
  if (coins < 1) return false;
  Waiting().unClaimedCoinCount = 0;
  const ItemData item{kCoinItem, coins};
  CommonUtils::AddRewards({&item, 1}, {.reason = BiUtil::ItemChangeReason::PlayLevel});
  auto& flights = FlySystem::Instance();
  flights.FlyItem(kCoinItem, coins, FindFlySource(), {&flights, [turn] {}});
  return true;
}
// The weekly challenge answers through the callback whether it took the items.
bool PayWeeklyItems(LobbyTurn turn) {
  const int32_t items = Waiting().unClaimedWeeklyCount;
  if (items < 1) return false;
  EventScrewWeeklyChallengeAddCollectCnt event;
  event.Cnt = items;
  event.Callback = {LobbyTaskSystem::Instance().get(), [turn](bool taken) {
                      if (taken) Waiting().unClaimedWeeklyCount = 0;
                    }};
  return EventDispatcher::Instance().DispatchEventImmediately(std::move(event));
}
bool SettleEvents(LobbyTurn turn) {
  if (!Waiting().collectOtherReward) return false;
  Waiting().collectOtherReward = false;
  EventScrewResultOtherExecute event;
  event.turn = std::move(turn);
  return EventDispatcher::Instance().DispatchEventImmediately(std::move(event));
}
const bool joined = JoinLobby({.name = "ScrewCoins", .pages = kScrewPage, .result = &PayCoins}) &&
                    JoinLobby({.name = "ScrewWeekItems", .pages = kScrewPage, .result = &PayWeeklyItems}) &&
                    JoinLobby({.name = "ScrewEvents", .pages = kScrewPage, .result = &SettleEvents});

}  // namespace
