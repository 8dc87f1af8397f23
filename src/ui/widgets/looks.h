#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"

// One look each for what can't be had yet.

// What isn't open keeps its own hue, only lighter. Its padlock stands at the corner.
inline void ShowOpen(engine::Image& picture, bool open) { picture.SetAlpha(open ? 1 : 0.5f); }

// A button that nothing would come of now is steel; a tap on it may say why.
inline void ShowPossible(engine::Node& button, bool possible, const char* hue = "green") {
  const std::string now = possible ? hue : "steel";
  button.Find<engine::Image>("Face")->SetSprite("Common01Atlas/button_" + now);
  if (auto text = button.Find<engine::Label>("Text")) text->SetStyle(*text->font, now);
}
