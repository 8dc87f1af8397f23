#include "atlas.h"

#include <algorithm>
#include <stdexcept>

#include "blocks.h"

#include "engine/data/text.h"
#include "engine/draw/arrange.h"

std::string PackAtlas(const std::vector<const Picture*>& pictures) {
  std::vector<engine::Extent> extents;
  for (auto* p : pictures) extents.push_back({p->width, p->height});
  auto room = engine::Arrange(extents);
  if (!room) {
    const Picture& largest = **std::ranges::max_element(pictures, {}, [](auto* p) { return p->width * p->height; });
    throw std::runtime_error(engine::Format(
        "the pictures don't fit into one atlas: move some to another. The largest is {0}, {1} x {2} pixels",
        largest.sprite.name, largest.width, largest.height));
  }
  const int width = room->width, height = room->height;

  engine::AtlasFile file;
  file.width = width;
  file.height = height;
  file.pixels.resize(size_t(width * height));
  for (size_t i = 0; i < pictures.size(); ++i) {
    const Picture& p = *pictures[i];
    auto [left, bottom] = room->places[i];
    for (int line = 0; line < p.height; ++line)
      std::copy_n(&p.pixels[size_t(line * p.width)], p.width, &file.pixels[size_t((bottom + line) * width + left)]);
    engine::Sprite sprite = p.sprite;
    sprite.uv = {float(left) / float(width), float(bottom) / float(height), float(p.width) / float(width),
                 float(p.height) / float(height)};
    file.sprites.push_back(std::move(sprite));
  }
  std::sort(file.sprites.begin(), file.sprites.end(), [](auto& a, auto& b) { return a.name < b.name; });
  // Blocks lose a little quality, which would be visible in stretched pictures.
  if (std::ranges::none_of(file.sprites, &engine::Sprite::Sliced)) PackPixels(file);
  return file.Write();
}
