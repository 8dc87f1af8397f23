#pragma once
#include <algorithm>
#include <string>
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"

// Colours the button that chooses the stake. Pass 0 for a stake that the player can't afford.
inline void ColourStake(engine::Button& button, int32_t style) {  // 1: green, 2: purple, others: grey
  static constexpr const char* kFaces[] = {"green", "purple", "steel"};
  const size_t place = style < 1 ? 2 : std::min<size_t>(size_t(style) - 1, 2);
  button.node()->Find<engine::Image>("Face")->SetSprite(std::string("Common01Atlas/button_") + kFaces[place]);
}
