#pragma once
#include <cstdint>
#include "engine/ui/label.h"

// The golden name of players whose name effect runs: light sweeps over it. A label "Name" may have a golden twin
// beside it, "Name_gold", which then shows in its place.
namespace CommonUtils {

// Until that server time. Cells of lists are used again, and say so with tableViewModel: there a time of 0 brings the
// plain name back, elsewhere it changes nothing. Without check_gold no twin is looked for.
void TryToAddGoldNameEffect(engine::Ref<engine::Label> label, uint64_t endTime, bool check_gold = true,
                            bool tableViewModel = false);
void TryToAddMyGoldNameEffect(engine::Ref<engine::Label> label, bool check_gold = true, bool tableViewModel = false);
void AddShinyEffect(engine::Ref<engine::Node> object);

}  // namespace CommonUtils
