#pragma once
#include <optional>
#include <vector>

namespace engine {

constexpr int kGap = 4;  // pixels between pictures, so that neither smoothing nor mipmaps mix them

struct Extent {
  int width, height;
};
struct Arrangement {
  struct Place {
    int x, y;
  };
  int width = 0, height = 0;
  std::vector<Place> places;  // one for each picture, with the gap to its neighbours and the edges
};
// Places all pictures on the smallest sheet that it can find for them. Its sides are multiples of 16. Returns nullopt
// if they don't fit on a sheet of 2048 x 4096 pixels.
std::optional<Arrangement> Arrange(const std::vector<Extent>& pictures, int gap = kGap);

}  // namespace engine
