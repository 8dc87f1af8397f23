#include <gtest/gtest.h>

#include "decoration/map/deco_map.h"
#include "decoration/map/pinch_map.h"
#include "storage/currency.h"
#include "tests/decoration/purse.h"

using namespace engine;

namespace {

// What a player sees of his town. Without GAME_PICTURES it only has to work.
TEST(HomeLook, FromTheFirstStarOn) {
  Player player;
  Purse purse;
  purse.stars = 100;
  auto map = DecoMap::Make(*DecoManager::Instance()->CurrentWorld());
  map->ShowBubbles(true);
  player.Play(0.5);
  player.Picture("home_fresh");
  DecoManager::Instance()->Select(101001);
  player.Play(0.8);
  player.Picture("home_panel");
  player.Tap("SureSelectButton");
  player.Play(0.5);
  player.Picture("home_building");
  player.Play(1.5);
  player.Picture("home_swept");
  DecoManager::Instance()->Select(101002, 1010022);
  player.Play(0.8);
  player.Picture("home_choice");
  player.Tap("SureSelectButton");
  player.Play(2);
  map->PinchMap().FocusTargetPosition({6, 8}, 1.9f);
  player.Play(0.2);
  player.Picture("home_far");
}

TEST(HomeLook, Whole) {
  Player player;
  Purse purse;
  purse.stars = 10000;
  auto& home = *DecoManager::Instance();
  while (auto next = home.CurrentWorld()->GetNormalSuggestNode())
    if (next->Area().Id() > 102 || !home.Build(next->Id(), 0)) break;
  auto map = DecoMap::Make(*home.CurrentWorld());
  for (auto& area : home.CurrentWorld()->Areas()) area->RemoveMask();
  map->PinchMap().FocusTargetPosition(map->PlaceOf(*home.FindArea(101)), 1);
  player.Play(0.3);
  player.Picture("area_101");
  map->PinchMap().FocusTargetPosition(map->PlaceOf(*home.FindArea(102)), 1);
  player.Play(0.3);
  player.Picture("area_102");
  map->PinchMap().FocusTargetPosition({-2, 4}, 1.9f);
  player.Play(0.3);
  player.Picture("town");
}

}  // namespace
