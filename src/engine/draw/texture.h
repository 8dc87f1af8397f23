#pragma once
#include <span>
#include <vector>
#include "engine/draw/atlas_file.h"
#include "engine/scene/asset.h"

namespace engine {

// A picture the renderer can draw: premultiplied RGBA, the first row at the bottom. Works without a graphics context,
// then only its size is there.
class Texture : public Asset {
 public:
  static constexpr const char* kKind = "texture";
  static constexpr bool kDecodesAnywhere = true;
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  // Without pixels it starts clear. One channel is for masks and distances.
  static std::shared_ptr<Texture> Make(int width, int height, std::span<const uint32_t> pixels = {});
  static std::shared_ptr<Texture> MakeSingleChannel(int width, int height);
  ~Texture() override;

  int Width() const { return width_; }
  int Height() const { return height_; }
  void SetPixels(int x, int y, int width, int height, std::span<const uint32_t> pixels);
  void SetBytes(int x, int y, int width, int height, std::span<const uint8_t> bytes);  // of a single channel

  // The renderer's own: the texture's name there, made and filled when it is first drawn.
  uint32_t Upload() const;
  void Smooth(bool mipmaps) { mipmaps_ = mipmaps; }

 private:
  friend class RenderTarget;
  struct Change {
    int x, y, width, height;
    std::vector<uint8_t> bytes;
  };
  int width_ = 0, height_ = 0;
  bool single_ = false, mipmaps_ = true;
  mutable uint32_t name_ = 0;
  mutable std::vector<Change> changes_;  // not yet with the renderer
};

class SpriteAtlas : public Asset {
 public:
  static constexpr const char* kKind = "atlas";
  static constexpr bool kDecodesAnywhere = true;
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  std::shared_ptr<const Sprite> Find(std::string_view name) const;                    // none when it has no such sprite
  const std::vector<std::shared_ptr<const Sprite>>& All() const { return sprites_; }  // by name

 private:
  std::vector<std::shared_ptr<const Sprite>> sprites_;
};

// "Atlas/sprite", the atlas by its address. A missing one is a line in the log and none.
std::shared_ptr<const Sprite> LoadSprite(std::string_view atlas_and_name);
bool ParseSetting(std::string_view text, std::shared_ptr<const Sprite>& sprite);
// A whole texture as a sprite of that many units a pixel.
std::shared_ptr<const Sprite> MakeSprite(std::shared_ptr<Texture> texture, float units_per_pixel = 1);

}  // namespace engine
