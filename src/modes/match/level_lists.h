#pragma once
#include <functional>
#include <string>
#include <string_view>
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/place_list.h"
#include "engine/scene/node.h"
#include "modes/match/level/level_stop.h"
#include "ui/view.h"

class TMatchLevelData;

// How live events take part in a level of the triple match. The level's screens show what is registered here. Each list
// has an order of its own (level_lists.cpp). An exception in one of these functions doesn't affect the others.

// Where a panel is shown. Panels about what is at stake are registered as AtStake. They come in another order when the
// player gives up (Lost) than when the player leaves. Standing is only for screws.
enum class LevelMoment : uint8_t { Strip, Before, During, Won, AtStake, Lost, Revive, Standing };

struct LevelPanelParam : UIViewParam {
  LevelMoment moment = LevelMoment::Won;  // Won: a streak is shown growing; AtStake: falling
  LevelStop reason = LevelStop::None;     // for AtStake and Revive
};
// A part of a level's window that belongs to an event.
struct LevelPanel {
  std::string_view event;  // its controller's name, shortened: "Marbles"
  LevelMoment moment;
  bool (*shown)();
  const ViewKind& view;
};
bool RegisterLevelPanel(const LevelPanel& panel);                    // all Register functions return true
const LevelPanel* FindLevelPanel(LevelMoment moment);                // the first that is shown; null: none
std::vector<const LevelPanel*> FindLevelPanels(LevelMoment moment);  // all that are shown, in order

// Returns what a win brings or a loss takes, exactly as it will be booked. A gain with `num` 0 isn't shown.
using LevelGain = TMatchRewardItemData (*)(bool won);
bool RegisterLevelGain(std::string_view event, LevelGain gain);
// `only`: just the gain of this event. `gathered`: what was found in the level, inserted at its place in the order.
std::vector<TMatchRewardItemData> FindLevelGains(bool won, std::string_view only = {},
                                                 const std::vector<TMatchRewardItemData>& gathered = {});

enum class LevelEnd : uint8_t { Winning, Won, Lost };  // Winning: before the win window, only for screws
using LevelStep = bool (*)(LobbyTurn turn);            // true: it shows something
bool RegisterLevelStep(std::string_view event, LevelEnd end, LevelStep open);
engine::Task<> RunLevelSteps(LevelEnd end);
// Runs the steps one after the other, each until its window has closed.
engine::Task<> RunSteps(std::reference_wrapper<const PlaceList<LevelStep>> steps);
// Calls `open` and waits until whatever it opens has closed. Returns at once if it opens nothing.
engine::Task<> Shown(std::string what, std::function<void(LobbyTurn turn)> open);

// Items of events that lie among the toys of a level. Call these from "TMATCH_GAME_CREATE" on.
namespace EventPieces {
engine::Ref<engine::Node> Drop(int32_t itemId, int32_t count);  // the screen counts them; returns the first for lessons
int32_t Count(int32_t itemId, const TMatchLevelData& level);    // how many have come into the bar
}  // namespace EventPieces
