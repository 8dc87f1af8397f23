#pragma once
#include <gtest/gtest.h>

#include "engine/ui/canvas.h"
#include "engine/ui/touch.h"
#include "tests/play/player.h"

// Moves a finger over the level's board: one position per frame, in units of the board. With `hasty`, the whole
// movement takes place between two frames.
inline void DrawOnBoard(Player& player, const std::vector<engine::Vec2>& way, bool hasty = false) {
  using namespace engine;
  auto board = player.Find("Board");
  ASSERT_TRUE(board);
  const float unit = Canvas::TopOf(*board)->UnitsPerPixel();
  const Vec2 middle = player.PixelsOf(*board);
  for (size_t i = 0; i < way.size(); ++i) {
    Touches::Feed({0, i ? TouchPhase::Moved : TouchPhase::Began, middle + way[i] / unit});
    if (!hasty) player.Play(1.0 / 60);
  }
  Touches::Feed({0, TouchPhase::Ended, middle + way.back() / unit});
  if (!hasty) player.Play(1.0 / 60);
}
inline engine::Vec2 OnBoard(Player& player, std::string_view what) {
  auto node = player.Find(what);
  EXPECT_TRUE(node) << what;
  return node ? player.Find("Board")->ToLocal(node->WorldPosition()).xy() : engine::Vec2{};
}
// Rubs a node back and forth, up to `far` from its middle.
inline void RubOnBoard(Player& player, std::string_view what, engine::Vec2 far, bool hasty = false) {
  const engine::Vec2 middle = OnBoard(player, what);
  std::vector<engine::Vec2> way;
  for (int line = -4; line <= 4; ++line)
    for (float x : {-far.x, 0.f, far.x})
      way.push_back(middle + engine::Vec2{line % 2 ? -x : x, far.y * float(line) / 4});
  DrawOnBoard(player, way, hasty);
}
inline void CarryOnBoard(Player& player, std::string_view what, std::string_view to) {
  const engine::Vec2 from = OnBoard(player, what), end = OnBoard(player, to);
  DrawOnBoard(player, {from, (from + end) / 2, end});
}
