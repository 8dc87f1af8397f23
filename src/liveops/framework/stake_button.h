#pragma once
#include <algorithm>
#include <string>
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"

// The button with how much is at stake has the colour that the event's tables give to each: the higher, the rarer. What
// he can't pay now has none.
inline void ColourStake(engine::Button& button, int32_t style) {  // from 1; others are the last
  static constexpr const char* kFaces[] = {"green", "purple", "steel"};
  const size_t place = style < 1 ? 2 : std::min<size_t>(size_t(style) - 1, 2);
  button.node()->Find<engine::Image>("Face")->SetSprite(std::string("Common01Atlas/button_") + kFaces[place]);
}
