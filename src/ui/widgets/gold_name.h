#pragma once
#include <cstdint>
#include "engine/ui/label.h"

// Shows a golden name with a sweep of light if a player has an active name effect. If a label "Name" has a sibling
// "Name_gold", that one is shown instead.
namespace CommonUtils {

// endTime: the server time in ms at which the effect ends; 0: there is none, and nothing changes. Reused cells of lists
// must set tableViewModel, so that 0 restores the plain name. checkGold: whether to look for the golden sibling.
void TryToAddGoldNameEffect(engine::Ref<engine::Label> label, uint64_t endTime, bool checkGold = true,
                            bool tableViewModel = false);
void TryToAddMyGoldNameEffect(engine::Ref<engine::Label> label, bool checkGold = true, bool tableViewModel = false);
void AddShinyEffect(engine::Ref<engine::Node> object);

}  // namespace CommonUtils
