#pragma once
#include <gtest/gtest.h>

#include "engine/ui/canvas.h"
#include "engine/ui/touch.h"
#include "tests/play/player.h"

// A finger goes over the level's board, in its units, a frame for each place.
inline void DrawOnBoard(Player& player, const std::vector<engine::Vec2>& way) {
  using namespace engine;
  auto board = player.Find("Board");
  ASSERT_TRUE(board);
  const float unit = Canvas::TopOf(*board)->UnitsPerPixel();
  const Vec2 middle = player.PixelsOf(*board);
  for (size_t i = 0; i < way.size(); ++i) {
    Touches::Feed({0, i ? TouchPhase::Moved : TouchPhase::Began, middle + way[i] / unit});
    player.Play(1.0 / 60);
  }
  Touches::Feed({0, TouchPhase::Ended, middle + way.back() / unit});
  player.Play(1.0 / 60);
}
