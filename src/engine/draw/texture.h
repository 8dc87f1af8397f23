#pragma once
#include <span>
#include <vector>
#include "engine/scene/asset.h"
#include "engine/scene/math.h"

namespace engine {

// A picture the renderer can draw: premultiplied RGBA, the first row at the bottom. Works without a graphics context,
// then only its size and pixels are there.
class Texture : public Asset {
 public:
  static constexpr const char* kKind = "texture";
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  static std::shared_ptr<Texture> Make(int width, int height, std::span<const uint32_t> pixels = {});
  ~Texture() override;

  int Width() const { return width_; }
  int Height() const { return height_; }
  uint32_t Id() const { return id_; }  // never used again
  void SetPixels(int x, int y, int width, int height, std::span<const uint32_t> pixels);

  // The renderer's own.
  struct Backing;
  Backing* backing = nullptr;

 private:
  int width_ = 0, height_ = 0;
  uint32_t id_ = 0;
};

// A part of a texture with what screens and scenes need to know of it.
struct Sprite {
  std::string name;
  std::shared_ptr<Texture> texture;
  Rect uv;    // in the texture, 0 to 1
  Vec2 size;  // in units of a 1080 x 1920 screen, whatever the texture's resolution
  Vec2 pivot{0.5f, 0.5f};
  float left = 0, bottom = 0, right = 0, top = 0;  // edges that keep their size when it is stretched
  float overhang = 0;                              // outline and shadow reach so far beyond the size, on each side
  std::vector<std::vector<Vec2>> outlines;         // in units from the pivot, for hit tests and bodies
};

class SpriteAtlas : public Asset {
 public:
  static constexpr const char* kKind = "atlas";
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  std::shared_ptr<const Sprite> Find(std::string_view name) const;  // none when it has no such sprite
  const std::vector<std::shared_ptr<const Sprite>>& All() const { return sprites_; }

 private:
  std::vector<std::shared_ptr<const Sprite>> sprites_;
};

// "Atlas/sprite", the atlas by its address. A missing one is a line in the log and none.
std::shared_ptr<const Sprite> LoadSprite(std::string_view atlas_and_name);

}  // namespace engine
