#pragma once
#include "config/rows/collect_card.h"
#include "engine/scene/node.h"

// Shows a card on a node made of UICollectCard/Card, face down as it is there.
void ShowCard(engine::Ref<engine::Node> on, const Card& card);
// Where a card goes that the player has seen: its group in the open album, else the lobby's button, brought into view.
// None while neither is on the screen.
engine::Ref<engine::Node> AlbumPlaceOf(const Card& card);
