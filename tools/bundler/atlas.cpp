#include "atlas.h"

#include <algorithm>
#include <stdexcept>

#include "engine/data/sort.h"

namespace {
constexpr int kGap = 4;  // so that neither smoothing nor smaller copies reach a neighbour
constexpr int kWidest = 2048, kHighest = 4096;
}  // namespace

std::string PackAtlas(std::vector<const Picture*> pictures) {
  engine::StableSort(pictures, [](auto* a, auto* b) { return a->height > b->height; });
  int area = 0, widest = 0;
  for (auto* p : pictures) {
    area += (p->width + kGap) * (p->height + kGap);
    widest = std::max(widest, p->width + 2 * kGap);
  }
  int width = 256;
  while (width < kWidest && (width < widest || width * width < area)) width *= 2;
  struct Place {
    int x, y;
  };
  std::vector<Place> places;
  int x = kGap, y = kGap, row = 0;
  for (auto* p : pictures) {
    if (p->width + 2 * kGap > kWidest) throw std::runtime_error(p->sprite.name + " is too wide for an atlas");
    if (x + p->width + kGap > width) x = kGap, y += row + kGap, row = 0;
    places.push_back({x, y});
    x += p->width + kGap;
    row = std::max(row, p->height);
  }
  int height = (y + row + kGap + 3) & ~3;
  if (height > kHighest) throw std::runtime_error("the atlas is full: share its pictures out");

  engine::AtlasFile file;
  file.width = width;
  file.height = height;
  file.pixels.resize(size_t(width * height));
  for (size_t i = 0; i < pictures.size(); ++i) {
    const Picture& p = *pictures[i];
    auto [left, bottom] = places[i];
    for (int line = 0; line < p.height; ++line)
      std::copy_n(&p.pixels[size_t(line * p.width)], p.width, &file.pixels[size_t((bottom + line) * width + left)]);
    engine::Sprite sprite = p.sprite;
    sprite.uv = {float(left) / float(width), float(bottom) / float(height), float(p.width) / float(width),
                 float(p.height) / float(height)};
    file.sprites.push_back(std::move(sprite));
  }
  std::sort(file.sprites.begin(), file.sprites.end(), [](auto& a, auto& b) { return a.name < b.name; });
  return file.Write();
}
