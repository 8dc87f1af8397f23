#pragma once
#include <optional>
#include <vector>

namespace engine {

constexpr int kGap = 4;  // so that neither smoothing nor smaller copies reach a neighbour

struct Extent {
  int width, height;
};
struct Arrangement {
  struct Place {
    int x, y;
  };
  int width = 0, height = 0;
  std::vector<Place> places;  // one for each picture, apart from its neighbours and the edges
};
// Finds room for all on the smallest sheet, whose sides are multiples of 16. None: they don't fit on any that every
// device can take.
std::optional<Arrangement> Arrange(const std::vector<Extent>& pictures, int gap = kGap);

}  // namespace engine
