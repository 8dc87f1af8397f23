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

// A part of a texture with what screens and scenes need to know of it. Measures are units of a 1080 x 1920 screen,
// whatever the texture's resolution.
struct Sprite {
  std::string name;
  std::shared_ptr<Texture> texture;
  Vec2 size;
  Rect uv;     // in the texture, 0 to 1
  Rect drawn;  // where that part lies, from the size's lower left corner: outlines and shadows reach beyond the size
  Vec2 pivot{0.5f, 0.5f};
  float left = 0, bottom = 0, right = 0, top = 0;  // edges that keep their size when it is stretched
  std::vector<std::vector<Vec2>> outlines;         // from the middle, for hit tests and bodies
  bool Sliced() const { return left + bottom + right + top > 0; }
};

// Each texture is kept in so many sizes, every one half the last; smaller ones would mix an atlas's neighbours.
constexpr int kSizes = 3;

// A square of 4 x 4 pixels as graphics chips keep it, in a quarter of the memory: ETC2 with alpha.
using Block = std::array<uint8_t, 16>;

// The file of an atlas, shared with the tool that writes it. Pixels are premultiplied RGBA, the first row at the
// bottom; in the file, flat parts of the picture take next to no room.
struct AtlasFile {
  int width = 0, height = 0;
  std::vector<Sprite> sprites;  // without texture
  std::vector<uint32_t> pixels;
  std::vector<Block> blocks;  // in place of pixels, in all sizes; width and height are multiples of 16 then
  std::string Write() const;
  static bool Read(std::string_view bytes, AtlasFile& out);
  // The same with these sprites only, and no larger than they need.
  AtlasFile Only(const std::set<std::string>& names) const;
};
// The file of a single texture.
std::string WriteTexture(int width, int height, std::span<const uint32_t> pixels);
bool ReadTexture(std::string_view bytes, int& width, int& height, std::vector<uint32_t>& pixels);

}  // namespace engine
