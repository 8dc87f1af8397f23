#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"

// Colours a button grey ("steel") if its action isn't possible now. A tap on it may explain why.
inline void GreyOutUnless(engine::Node& button, bool possible, const char* hue = "green") {
  const std::string now = possible ? hue : "steel";
  button.Find<engine::Image>("Face")->SetSprite("Common01Atlas/button_" + now);
  if (auto text = button.Find<engine::Label>("Text")) text->SetStyle(*text->font, now);
}
