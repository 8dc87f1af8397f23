#pragma once
#include "config/rows/collect_card.h"
#include "engine/scene/node.h"

// Shows a card on a node made from the template UICollectCard/Card. The card stays face down, as in the template.
void ShowCard(engine::Ref<engine::Node> on, const Card& card);
// Returns where a card flies after the player has seen it: its group if the album is open, otherwise the album's button
// in the lobby, which is scrolled into view. Returns null if neither is on the screen.
engine::Ref<engine::Node> AlbumPlaceOf(const Card& card);
