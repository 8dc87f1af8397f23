#include "engine/draw/texture.h"

#include <GLES3/gl3.h>

#include <algorithm>

#include "engine/data/text.h"
#include "engine/draw/renderer.h"
#include "engine/object/log.h"

namespace engine {
namespace {
constexpr int kLargest = 8192;

std::vector<uint8_t> Bytes(std::span<const uint32_t> pixels) {
  auto* from = reinterpret_cast<const uint8_t*>(pixels.data());
  return {from, from + pixels.size() * 4};
}
}  // namespace

std::shared_ptr<Texture> Texture::Make(int width, int height, std::span<const uint32_t> pixels) {
  auto texture = std::make_shared<Texture>();
  texture->width_ = std::clamp(width, 1, kLargest);
  texture->height_ = std::clamp(height, 1, kLargest);
  if (!pixels.empty()) texture->SetPixels(0, 0, width, height, pixels);
  return texture;
}
std::shared_ptr<Texture> Texture::MakeSingleChannel(int width, int height) {
  auto texture = Make(width, height);
  texture->single_ = true;
  texture->mipmaps_ = false;
  return texture;
}
std::shared_ptr<Asset> Texture::Decode(std::string bytes, std::string_view) {
  int width = 0, height = 0;
  std::vector<uint32_t> pixels;
  return ReadTexture(bytes, width, height, pixels) ? Make(width, height, pixels) : nullptr;
}
Texture::~Texture() {
  if (name_ && Renderer::IsOpen()) glDeleteTextures(1, &name_);
}
void Texture::SetPixels(int x, int y, int width, int height, std::span<const uint32_t> pixels) {
  if (x < 0 || y < 0 || x + width > width_ || y + height > height_ || pixels.size() < size_t(width) * size_t(height))
    return LogFault("pixels beyond the edge of a texture");
  if (!Renderer::Expected()) return;
  changes_.push_back({x, y, width, height, Bytes(pixels.first(size_t(width) * size_t(height)))});
}
void Texture::SetBytes(int x, int y, int width, int height, std::span<const uint8_t> bytes) {
  if (!Renderer::Expected()) return;
  changes_.push_back({x, y, width, height, {bytes.begin(), bytes.end()}});
}
uint32_t Texture::Upload() const {
  if (name_ && changes_.empty()) return name_;
  if (!name_) {
    glGenTextures(1, &name_);
    glBindTexture(GL_TEXTURE_2D, name_);
    int levels = mipmaps_ ? 3 : 1;  // smaller ones would mix neighbours of an atlas
    glTexStorage2D(GL_TEXTURE_2D, levels, single_ ? GL_R8 : GL_RGBA8, width_, height_);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmaps_ ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  }
  glBindTexture(GL_TEXTURE_2D, name_);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  for (auto& c : changes_)
    glTexSubImage2D(GL_TEXTURE_2D, 0, c.x, c.y, c.width, c.height, single_ ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE,
                    c.bytes.data());
  if (mipmaps_) glGenerateMipmap(GL_TEXTURE_2D);
  changes_.clear();
  changes_.shrink_to_fit();
  return name_;
}

std::shared_ptr<Asset> SpriteAtlas::Decode(std::string bytes, std::string_view) {
  AtlasFile file;
  if (!AtlasFile::Read(bytes, file)) return nullptr;
  auto atlas = std::make_shared<SpriteAtlas>();
  auto texture = Texture::Make(file.width, file.height, file.pixels);
  for (auto& sprite : file.sprites) {
    sprite.texture = texture;
    atlas->sprites_.push_back(std::make_shared<Sprite>(std::move(sprite)));
  }
  std::sort(atlas->sprites_.begin(), atlas->sprites_.end(), [](auto& a, auto& b) { return a->name < b->name; });
  return atlas;
}
std::shared_ptr<const Sprite> SpriteAtlas::Find(std::string_view name) const {
  auto at = std::lower_bound(sprites_.begin(), sprites_.end(), name, [](auto& s, auto n) { return s->name < n; });
  return at != sprites_.end() && (*at)->name == name ? *at : nullptr;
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
  // Who shows a sprite keeps its atlas: else the next sprite would read the whole atlas again.
  return sprite ? std::shared_ptr<const Sprite>(atlas, sprite.get()) : nullptr;
}
bool ParseSetting(std::string_view text, std::shared_ptr<const Sprite>& sprite) {
  bool open = text.empty() || text.ends_with('/');  // "Icons/{icon}" without an icon: code sets it later
  sprite = open ? nullptr : LoadSprite(text);
  return open || sprite;
}
std::shared_ptr<const Sprite> MakeSprite(std::shared_ptr<Texture> texture, float units_per_pixel) {
  auto sprite = std::make_shared<Sprite>();
  sprite->size = Vec2{float(texture->Width()), float(texture->Height())} * units_per_pixel;
  sprite->uv = {0, 0, 1, 1};
  sprite->drawn = {0, 0, sprite->size.x, sprite->size.y};
  sprite->texture = std::move(texture);
  return sprite;
}

}  // namespace engine
