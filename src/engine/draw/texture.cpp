#include "engine/draw/texture.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <bit>
#include <unordered_map>

#include "engine/data/text.h"
#include "engine/draw/renderer.h"
#include "engine/draw/texture_use.h"
#include "engine/object/log.h"

namespace engine {

namespace {
constexpr int kLargest = 8192;

// Notes how many bytes of graphics memory a texture takes from now on.
void Count(uint32_t name, size_t bytes) {
  static auto* sizes = new std::unordered_map<uint32_t, size_t>;
  size_t& known = (*sizes)[name];
  Textures().bytes += bytes - known;
  known = bytes;
}
// Clears a texture on the graphics chip, which is faster than uploading zeros.
void Clear(uint32_t texture, int sheet = -1) {  // -1: the texture has no sheets
  constexpr float kNothing[4] = {};
  GLint before = 0;
  GLuint target = 0;
  const GLboolean clipped = glIsEnabled(GL_SCISSOR_TEST);
  glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &before);
  glGenFramebuffers(1, &target);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
  if (sheet < 0)
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
  else
    glFramebufferTextureLayer(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, 0, sheet);
  glDisable(GL_SCISSOR_TEST);
  glClearBufferfv(GL_COLOR, 0, kNothing);
  if (clipped) glEnable(GL_SCISSOR_TEST);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, GLuint(before));
  glDeleteFramebuffers(1, &target);
}
}  // namespace

TextureUse& Textures() {
  static TextureUse use;
  return use;
}

std::shared_ptr<Texture> Texture::Make(int width, int height, std::vector<uint32_t> pixels) {
  auto texture = std::make_shared<Texture>();
  texture->width_ = std::clamp(width, 1, kLargest);
  texture->height_ = std::clamp(height, 1, kLargest);
  if (!pixels.empty()) texture->SetPixels(0, 0, width, height, std::move(pixels));
  return texture;
}
std::shared_ptr<Texture> Texture::Make(AtlasFile& file) {
  if (file.blocks.empty()) return Make(file.width, file.height, std::move(file.pixels));
  auto texture = Make(file.width, file.height);
  texture->packed_ = true;
  ++Textures().changes;
  if (Renderer::Expected()) texture->blocks_ = std::move(file.blocks);
  return texture;
}
std::shared_ptr<Texture> Texture::MakeSheets(int width, int height, int sheets) {
  auto texture = Make(width, height);
  texture->sheets_ = sheets;
  texture->mipmaps_ = false;
  return texture;
}
std::shared_ptr<Asset> Texture::Decode(std::string bytes, std::string_view) {
  int width = 0, height = 0;
  std::vector<uint32_t> pixels;
  return ReadTexture(bytes, width, height, pixels) ? Make(width, height, std::move(pixels)) : nullptr;
}
Texture::~Texture() {
  if (!name_) return;
  Count(name_, 0);
  if (Renderer::IsOpen()) glDeleteTextures(1, &name_);
}
void Texture::SetPixels(int x, int y, int width, int height, std::vector<uint32_t> pixels) {
  if (packed_ || x < 0 || y < 0 || width < 1 || height < 1 || x > width_ - width || y > height_ - height ||
      pixels.size() < size_t(width) * size_t(height))
    return LogFault("pixels beyond the edge of a texture");
  ++Textures().changes;
  if (Renderer::Expected()) changes_.push_back({0, x, y, width, height, std::move(pixels)});
}
void Texture::SetBytes(int sheet, int x, int y, int width, int height, std::span<const uint8_t> bytes) {
  ++Textures().changes;
  if (Renderer::Expected()) changes_.push_back({sheet, x, y, width, height, {}, {bytes.begin(), bytes.end()}});
}
void Texture::ClearSheet(int sheet) {
  ++Textures().changes;
  if (Renderer::Expected()) changes_.push_back({.sheet = sheet});
}

void Texture::Create() const {
  GLenum kind = sheets_ ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D;
  glGenTextures(1, &name_);
  const size_t pixels = size_t(width_) * size_t(height_);
  const size_t bytes = sheets_ ? pixels * size_t(sheets_) : packed_ ? pixels : pixels * 4;
  Count(name_, mipmaps_ ? bytes * 21 / 16 : bytes);
  glBindTexture(kind, name_);
  if (sheets_)
    glTexStorage3D(kind, 1, GL_R8, width_, height_, sheets_);
  else
    glTexStorage2D(kind, mipmaps_ ? std::min(kSizes, int(std::bit_width(unsigned(std::max(width_, height_))))) : 1,
                   packed_ ? GL_COMPRESSED_RGBA8_ETC2_EAC : GL_RGBA8, width_, height_);
  glTexParameteri(kind, GL_TEXTURE_MIN_FILTER, mipmaps_ ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, pixels_ ? GL_NEAREST : GL_LINEAR);
  glTexParameteri(kind, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(kind, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  if (packed_) return FillPacked();
  bool whole = !changes_.empty() && changes_[0].width == width_ && changes_[0].height == height_;
  if (!sheets_ && !whole) Clear(name_);
}
void Texture::FillPacked() const {
  const Block* from = blocks_.data();
  for (int size = 0; size < kSizes; ++size) {
    const int width = width_ >> size, height = height_ >> size, count = width * height / 16;
    glCompressedTexSubImage2D(GL_TEXTURE_2D, size, 0, 0, width, height, GL_COMPRESSED_RGBA8_ETC2_EAC,
                              count * int(sizeof(Block)), from);
    from += count;
  }
  blocks_ = {};
}
uint32_t Texture::Bind() const {
  if (!name_)
    Create();
  else
    glBindTexture(sheets_ ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D, name_);
  if (changes_.empty()) return name_;
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  for (auto& c : changes_)
    if (c.width == 0)
      Clear(name_, c.sheet);
    else if (sheets_)
      glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, c.x, c.y, c.sheet, c.width, c.height, 1, GL_RED, GL_UNSIGNED_BYTE,
                      c.bytes.data());
    else
      glTexSubImage2D(GL_TEXTURE_2D, 0, c.x, c.y, c.width, c.height, GL_RGBA, GL_UNSIGNED_BYTE, c.pixels.data());
  if (mipmaps_) glGenerateMipmap(GL_TEXTURE_2D);
  changes_ = {};
  return name_;
}

std::shared_ptr<Asset> SpriteAtlas::Decode(std::string bytes, std::string_view) {
  AtlasFile file;
  if (!AtlasFile::Read(bytes, file)) return nullptr;
  auto atlas = std::make_shared<SpriteAtlas>();
  auto texture = Texture::Make(file);
  atlas->sprites_ = std::move(file.sprites);
  for (Sprite& sprite : atlas->sprites_) sprite.texture = texture;
  std::sort(atlas->sprites_.begin(), atlas->sprites_.end(), [](auto& a, auto& b) { return a.name < b.name; });
  return atlas;
}
std::shared_ptr<const Sprite> SpriteAtlas::Find(std::string_view name) const {
  auto at = std::lower_bound(sprites_.begin(), sprites_.end(), name, [](auto& s, auto n) { return s.name < n; });
  if (at == sprites_.end() || at->name != name) return nullptr;
  return {shared_from_this(), &*at};
}

std::shared_ptr<const Sprite> LoadSprite(std::string_view address) {
  auto slash = address.rfind('/');
  if (slash == address.npos) {
    Log(Format("no atlas in the sprite's address {0}", address));
    return nullptr;
  }
  auto atlas = LoadAsset<SpriteAtlas>(address.substr(0, slash));
  auto sprite = atlas ? atlas->Find(address.substr(slash + 1)) : nullptr;
  if (atlas && !sprite) Log(Format("no sprite {0}", address));
  return sprite;
}
std::shared_ptr<const Sprite> LoadShownSprite(std::string_view address) {
  std::shared_ptr<const Sprite> sprite;
  ParseSetting(address, sprite);
  return sprite;
}
bool ParseSetting(std::string_view text, std::shared_ptr<const Sprite>& sprite) {
  static auto* clear = new auto(MakeSprite(Texture::Make(1, 1)));
  bool later = text.ends_with('/');  // from "Icons/{icon}" without an icon: code sets the sprite later
  sprite = text.empty() || later ? nullptr : LoadSprite(text);
  if (text.empty() || sprite) return true;
  sprite = *clear;
  return later;
}
std::shared_ptr<const Sprite> MakeSprite(std::shared_ptr<Texture> texture, float unitsPerPixel) {
  auto sprite = std::make_shared<Sprite>();
  sprite->size = Vec2{float(texture->Width()), float(texture->Height())} * unitsPerPixel;
  sprite->uv = {0, 0, 1, 1};
  sprite->drawn = {0, 0, sprite->size.x, sprite->size.y};
  sprite->texture = std::move(texture);
  return sprite;
}

}  // namespace engine
