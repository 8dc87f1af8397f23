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

// Where live events hang on a level of the triple match. The level's screens show what is registered here, each list in
// an order of its own (level_lists.cpp). Each call is guarded by itself.

// Pages of what is at stake come in another order when the player leaves than when he gives up (Lost); both are
// registered as AtStake. The last moment is of screws.
enum class LevelMoment : uint8_t { Strip, Before, During, Won, AtStake, Lost, Revive, Standing };

struct LevelPanelParam : UIViewParam {
  LevelMoment moment = LevelMoment::Won;  // a streak climbs when won, falls when at stake
  LevelStop reason = LevelStop::None;     // at stake, revive
};
// A part of a level's window that belongs to an event.
struct LevelPanel {
  std::string_view event;  // its controller's name, shortened: "Marbles"
  LevelMoment moment;
  bool (*shown)();
  const ViewKind& view;
};
bool RegisterLevelPanel(const LevelPanel& panel);                    // these functions always answer true
const LevelPanel* FindLevelPanel(LevelMoment moment);                // the first that is shown; none
std::vector<const LevelPanel*> FindLevelPanels(LevelMoment moment);  // all that are shown, in order

// What a win brings, or a loss takes: exactly what the lobby will book. A gain of number 0 isn't shown.
using LevelGain = TMatchRewardItemData (*)(bool won);
bool RegisterLevelGain(std::string_view event, LevelGain gain);
// Only: of one event. Gathered: what was found in the level, which has a place among them.
std::vector<TMatchRewardItemData> FindLevelGains(bool won, std::string_view only = {},
                                                 const std::vector<TMatchRewardItemData>& gathered = {});

enum class LevelEnd : uint8_t { Winning, Won, Lost };  // Winning: before the win window, for screws
using LevelStep = bool (*)(LobbyTurn turn);            // true: it shows something
bool RegisterLevelStep(std::string_view event, LevelEnd end, LevelStep open);
engine::Task<> RunLevelSteps(LevelEnd end);
// One after the other, until the last has gone.
engine::Task<> RunSteps(std::reference_wrapper<const PlaceList<LevelStep>> steps);
// Until whatever it opens has closed; at once when it opens nothing.
engine::Task<> Shown(std::string what, std::function<void(LobbyTurn turn)> open);

// Things of events among the toys of a level, from "TMATCH_GAME_CREATE" on.
namespace EventPieces {
engine::Ref<engine::Node> Drop(int32_t itemId, int32_t count);  // the first, for tutorials; counted by the screen
int32_t Count(int32_t itemId, const TMatchLevelData& level);    // that came into the bar
}  // namespace EventPieces
