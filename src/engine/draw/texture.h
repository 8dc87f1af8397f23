#pragma once
#include <span>
#include <vector>
#include "engine/draw/atlas_file.h"
#include "engine/scene/asset.h"

namespace engine {

// A picture for the renderer: premultiplied RGBA, the first row at the bottom. Without a renderer, it only has a size.
class Texture : public Asset {
 public:
  static constexpr const char* kKind = "texture";
  static constexpr bool kDecodesAnywhere = true;
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  // Without pixels, it starts transparent.
  static std::shared_ptr<Texture> Make(int width, int height, std::vector<uint32_t> pixels = {});
  static std::shared_ptr<Texture> Make(AtlasFile&);  // moves the pixels or blocks out of the file
  // Several sheets with one byte per pixel, for the distance fields of letters. Their content is undefined until it is
  // set or cleared.
  static std::shared_ptr<Texture> MakeSheets(int width, int height, int sheets);
  ~Texture() override;

  int Width() const { return width_; }
  int Height() const { return height_; }
  void SetPixels(int x, int y, int width, int height, std::vector<uint32_t> pixels);
  void SetBytes(int sheet, int x, int y, int width, int height, std::span<const uint8_t> bytes);
  void ClearSheet(int sheet);

  // For the renderer only. Binds the texture to the active unit and returns its OpenGL name. Creates it at the first
  // call, and uploads all changes.
  uint32_t Bind() const;
  void Smooth(bool mipmaps) { mipmaps_ = mipmaps; }
  void KeepPixels() { pixels_ = true; }  // keeps the edges of pixels sharp when it is enlarged

 private:
  friend class RenderTarget;
  struct Change {
    int sheet = 0, x = 0, y = 0, width = 0, height = 0;  // width 0: clears the whole sheet
    std::vector<uint32_t> pixels = {};
    std::string bytes = {};  // of a sheet
  };
  void Create() const;
  void FillPacked() const;
  int width_ = 0, height_ = 0, sheets_ = 0;  // sheets_ = 0: a picture in colours
  bool mipmaps_ = true, pixels_ = false;
  mutable uint32_t name_ = 0;
  mutable std::vector<Change> changes_;  // not uploaded yet
  bool packed_ = false;                  // in compressed blocks, which can't be changed
  mutable std::vector<Block> blocks_;    // not uploaded yet
};

// Many sprites on one texture. A sprite that is in use keeps the whole atlas in memory.
class SpriteAtlas : public Asset, public std::enable_shared_from_this<SpriteAtlas> {
 public:
  static constexpr const char* kKind = "atlas";
  static constexpr bool kDecodesAnywhere = true;
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  std::shared_ptr<const Sprite> Find(std::string_view name) const;  // null: no such sprite
  const std::vector<Sprite>& All() const { return sprites_; }       // sorted by name

 private:
  std::vector<Sprite> sprites_;
};

// Loads a sprite by the address of its atlas and its name: "Atlas/sprite". Returns null, with a line in the log, if it
// is missing.
std::shared_ptr<const Sprite> LoadSprite(std::string_view atlasAndName);
// Loads a sprite to show it: a missing one is replaced by a transparent one. Null only for an empty address.
std::shared_ptr<const Sprite> LoadShownSprite(std::string_view atlasAndName);
bool ParseSetting(std::string_view text, std::shared_ptr<const Sprite>& sprite);
std::shared_ptr<const Sprite> MakeSprite(std::shared_ptr<Texture> texture, float unitsPerPixel = 1);

}  // namespace engine
