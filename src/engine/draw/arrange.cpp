#include "engine/draw/arrange.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

#include "engine/data/sort.h"

namespace engine {
namespace {

constexpr int kWidest = 2048, kHighest = 4096, kStep = 16;

// Places the pictures in this order, each as low as possible above the earlier ones, with its left side where one of
// them ends. Returns nullopt if the sheet gets higher than `highest`.
std::optional<Arrangement> Stack(const std::vector<Extent>& pictures, const std::vector<size_t>& order, int gap,
                                 int width, int highest) {
  Arrangement found{width, 0, std::vector<Arrangement::Place>(pictures.size())};
  std::vector<int> filled(size_t(width), gap);  // how high each column is filled
  std::vector<int> ends{gap};
  for (size_t i : order) {
    const int wide = pictures[i].width + gap, high = pictures[i].height + gap;
    Arrangement::Place best{0, std::numeric_limits<int>::max()};
    for (int x : ends) {
      if (x + wide > width) continue;
      int y = *std::max_element(filled.begin() + x, filled.begin() + x + wide);
      if (y < best.y) best = {x, y};
    }
    found.places[i] = best;
    std::fill_n(filled.begin() + best.x, wide, best.y + high);
    ends.push_back(best.x + wide);
    found.height = std::max(found.height, best.y + high);
    if (found.height > highest) return {};
  }
  return found;
}

}  // namespace

std::optional<Arrangement> Arrange(const std::vector<Extent>& pictures, int gap) {
  int widest = kStep;
  for (auto& p : pictures) widest = std::max(widest, p.width + 2 * gap);
  std::vector<size_t> order(pictures.size());
  std::optional<Arrangement> best;
  for (auto size : {+[](const Extent& p) { return p.height; }, +[](const Extent& p) { return p.width; },
                    +[](const Extent& p) { return p.width * p.height; }}) {
    std::iota(order.begin(), order.end(), size_t(0));
    StableSort(order, [&](size_t a, size_t b) { return size(pictures[a]) > size(pictures[b]); });
    for (int width = kWidest; width >= widest; width -= kStep) {
      const int highest = best ? std::min(kHighest, (best->width * best->height - 1) / width) : kHighest;
      if (auto found = Stack(pictures, order, gap, width, highest)) best = std::move(found);
    }
  }
  if (best) best->height = (best->height + kStep - 1) / kStep * kStep;
  return best;
}

}  // namespace engine
