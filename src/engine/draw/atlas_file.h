#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>
#include "engine/scene/math.h"

namespace engine {

class Texture;

// A part of a texture, with what screens and scenes need to know about it. Sizes are in units of a 1080 x 1920 screen,
// whatever the texture's resolution.
struct Sprite {
  std::string name;
  std::shared_ptr<Texture> texture;
  Vec2 size;
  Rect uv;     // in the texture, 0 to 1
  Rect drawn;  // where that part is drawn, relative to the lower left corner of `size`: shadows reach beyond it
  Vec2 pivot{0.5f, 0.5f};
  float left = 0, bottom = 0, right = 0, top = 0;  // edges that keep their size when it is stretched
  std::vector<std::vector<Vec2>> outlines;         // relative to the middle, for hit tests and bodies
  bool Sliced() const { return left + bottom + right + top > 0; }
};

// The number of mipmap levels of a texture. Each has half the size of the one before; smaller ones would mix neighbours
// in an atlas.
constexpr int kSizes = 3;

// A compressed square of 4 x 4 pixels: ETC2 with alpha. Phones use it as it is, in a quarter of the memory.
using Block = std::array<uint8_t, 16>;

// The file format of an atlas, for the game and for the tool that writes it. Pixels are premultiplied RGBA, the first
// row at the bottom. In the file, areas of a single colour take almost no space.
struct AtlasFile {
  int width = 0, height = 0;
  std::vector<Sprite> sprites;  // without texture
  std::vector<uint32_t> pixels;
  std::vector<Block> blocks;  // instead of pixels, for all mipmap levels; width and height are then multiples of 16
  std::string Write() const;
  static bool Read(std::string_view bytes, AtlasFile& out);
  // Returns an atlas with only these sprites, and no larger than they need.
  AtlasFile Only(const std::set<std::string>& names) const;
};
std::string WriteTexture(int width, int height, std::span<const uint32_t> pixels);
bool ReadTexture(std::string_view bytes, int& width, int& height, std::vector<uint32_t>& pixels);

}  // namespace engine
