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
  // Without pixels it starts clear.
  static std::shared_ptr<Texture> Make(int width, int height, std::vector<uint32_t> pixels = {});
  static std::shared_ptr<Texture> Make(AtlasFile&);  // takes its pixels or blocks
  // A stack of sheets with one byte a pixel, for distances and masks. What nobody has set or cleared may be anything.
  static std::shared_ptr<Texture> MakeSheets(int width, int height, int sheets);
  ~Texture() override;

  int Width() const { return width_; }
  int Height() const { return height_; }
  void SetPixels(int x, int y, int width, int height, std::vector<uint32_t> pixels);
  void SetBytes(int sheet, int x, int y, int width, int height, std::span<const uint8_t> bytes);
  void ClearSheet(int sheet);

  // The renderer's own: bound to the active unit; made and filled when it is first drawn. Answers its name there.
  uint32_t Bind() const;
  void Smooth(bool mipmaps) { mipmaps_ = mipmaps; }
  void KeepPixels() { pixels_ = true; }  // enlarged, each keeps its edges

 private:
  friend class RenderTarget;
  struct Change {
    int sheet = 0, x = 0, y = 0, width = 0, height = 0;  // no width: the whole sheet becomes clear
    std::vector<uint32_t> pixels = {};
    std::string bytes = {};  // of a sheet
  };
  void Create() const;
  void FillPacked() const;
  int width_ = 0, height_ = 0, sheets_ = 0;  // no sheets: a picture in colours
  bool mipmaps_ = true, pixels_ = false;
  mutable uint32_t name_ = 0;
  mutable std::vector<Change> changes_;  // not yet with the renderer
  bool packed_ = false;                  // in blocks, which no change reaches
  mutable std::vector<Block> blocks_;    // not yet with the renderer
};

// Many pictures on one texture. Each of its sprites keeps the whole.
class SpriteAtlas : public Asset, public std::enable_shared_from_this<SpriteAtlas> {
 public:
  static constexpr const char* kKind = "atlas";
  static constexpr bool kDecodesAnywhere = true;
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  std::shared_ptr<const Sprite> Find(std::string_view name) const;  // none when it has no such sprite
  const std::vector<Sprite>& All() const { return sprites_; }       // by name

 private:
  std::vector<Sprite> sprites_;
};

// "Atlas/sprite", the atlas by its address. A missing one is a line in the log and none.
std::shared_ptr<const Sprite> LoadSprite(std::string_view atlas_and_name);
// The same for those who show it at once: something clear in place of a missing one.
std::shared_ptr<const Sprite> LoadShownSprite(std::string_view atlas_and_name);
bool ParseSetting(std::string_view text, std::shared_ptr<const Sprite>& sprite);
// A whole texture as a sprite of that many units a pixel.
std::shared_ptr<const Sprite> MakeSprite(std::shared_ptr<Texture> texture, float units_per_pixel = 1);

}  // namespace engine
