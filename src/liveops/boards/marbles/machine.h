#pragma once
#include <array>
#include <cstdint>

// Dimensions of the marble machine, in units of its template, from the lower left corner. After a change, the paths
// have to be recorded again: tools/marbles.
namespace machine {

struct Place {
  float x, y;
};
inline constexpr float kWidth = 900, kHeight = 1100;
inline constexpr float kLane = 820;  // the marble is shot up to the right of this x
inline constexpr float kMarble = 20, kPillar = 40, kGravity = 1500;
inline constexpr float kFloor = 70;  // y of a marble that has landed
inline constexpr Place kStart{860, 364};
inline constexpr float kSpringWay = 220;  // how far the spring can be pulled down
inline constexpr std::array<int32_t, 7> kSlots{1, 3, 1, 10, 1, 3, 1};

// Rows of four and three pillars in turn.
inline constexpr auto kPillars = [] {
  std::array<Place, 18> places{};
  size_t at = 0;
  for (int row = 0; row < 5; ++row)
    for (int i = 0; i < 4 - row % 2; ++i)
      places[at++] = {float(122 + 192 * i + (row % 2 ? 96 : 0)), float(310 + 128 * row)};
  return places;
}();

// The flight from one bounce to the next.
struct Flight {
  int32_t x, y, vx, vy;  // position and speed at its start
  int32_t ms;
  int32_t pillar;  // number of the pillar that ends it, from 1; 0: something else
};
inline constexpr size_t kNumbers = sizeof(Flight) / sizeof(int32_t);
inline constexpr Place At(const Flight& flight, float seconds) {
  return {float(flight.x) + float(flight.vx) * seconds,
          float(flight.y) + (float(flight.vy) - kGravity * seconds / 2) * seconds};
}

// The pillars' factor in a shot's result: 1 for each hit; the last hit that counts doubles the sum.
inline constexpr int32_t PillarPart(int32_t hits, int32_t counted) { return hits < counted ? hits : 2 * (counted - 1); }

}  // namespace machine
