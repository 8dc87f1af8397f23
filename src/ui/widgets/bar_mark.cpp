#include "ui/widgets/bar_mark.h"

#include "engine/ui/ui_rect.h"

using namespace engine;

GAME_COMPONENT(Mark);

void Mark::PlaceAt(float at) {
  place = at;
  UIRect& rect = RectOf(node());
  rect.SetAnchors({at, rect.AnchorMin().y}, {at, rect.AnchorMax().y});
}
