#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/events/told.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/live_events_service.h"
#include "core/services/mini_games_service.h"
#include "items/avatar_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "progress/level_result.h"
#include "progress/pending_reward.h"
#include "storage/screw.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

bool PayStars(LobbyTurn turn) { return LevelResult::Execute(TMatchResultExecuteType::Star, std::move(turn)); }
// Everything but the stars was granted with the win. Levels won with an older version of the game still owe these
// pieces. They are paid once the list of events is known, so that the events can count them.
bool PayRest(LobbyTurn) {
  if (LiveEvents::Get().Listed().IsSet())
    for (auto piece : {TMatchResultExecuteType::WeeklyChallenge, TMatchResultExecuteType::Last})
      LevelResult::Execute(piece);
  return false;
}

// Grants a mini-game's reward before its animation starts.
bool PayMiniGame(LobbyTurn turn) {
  auto items = PendingReward::Pay();
  if (items.empty()) return false;
  EventDispatcher::Instance().DispatchEvent(FLGResultExecuteEvent{.flgData = items});
  auto& flights = FlySystem::Instance();
  // They fly from the mini-games' button, because the player comes from there.
  flights.FlyItems(items, FindFlySource(ItemType::MiniGameCoin), {&flights, [turn] {}});
  return true;
}

bool TeachOf(int32_t mainLevel, LobbyTurn turn) {
  auto& guides = *GuideSubSystem::Instance();
  const std::string level = std::to_string(mainLevel);
  using enum GuideTrigger;
  // Lessons about mini-games wait until the lobby has a button for them. The first one sends the player to have a look,
  // so it is only for those who haven't been there.
  if (guides.GetTarget(GuideTargetType::LittleGameLobbyEnter))
    for (auto [when, first] : {std::pair{AfterAddResourcesAndLittleGameEnable, ELittleGameType::None},
                               {PlotEntry5, ELittleGameType::Plot}}) {
      if (MiniGames::Get().ChosenFirst() != first) continue;
      if (guides.Trigger(when, level, turn)) return true;
    }
  if (guides.Trigger(AfterAddResources, level, turn)) return true;
  if (UIViewSystem::Instance()->HasPopup()) return false;
  if (guides.Trigger(Avatar, level, turn)) return true;
  auto& looks = *AvatarModel::Instance();
  return looks.ShouldShowRedPoint(AvatarModel::Kind::Badge) && !looks.UsingBadge() &&
         guides.Trigger(SeasonBadgeHead, "", std::move(turn));
}
// Also tries the lessons of the last few levels, so that one that had to wait isn't lost with the next level. After
// kWaits levels, the player knows what it teaches.
bool Teach(int32_t mainLevel, LobbyTurn turn) {
  constexpr int32_t kWaits = 8;
  for (int32_t level = std::max(1, mainLevel - kWaits); level <= mainLevel; ++level)
    if (TeachOf(level, turn)) return true;
  return false;
}

const bool joined =
    JoinLobby({.name = "Stars", .result = &PayStars}) && JoinLobby({.name = "LevelResults", .result = &PayRest}) &&
    JoinLobby({.name = "MiniGameReward", .pages = kEveryPage, .result = &PayMiniGame}) &&
    JoinLobby({.name = "Lessons",
               .teaches = [](LobbyTurn turn) { return Teach(Currency::Get().MainLevel(), std::move(turn)); },
               .lapses = true}) &&
    JoinLobby({.name = "ScrewLessons",
               .pages = kScrewPage,
               .teaches = [](LobbyTurn turn) { return Teach(ScrewMainLevel(), std::move(turn)); },
               .lapses = true}) &&
    RegisterGuideCondition("IsTM", &CommonUtils::ShowsTown);

}  // namespace
