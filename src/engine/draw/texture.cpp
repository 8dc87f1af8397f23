#include "engine/draw/texture.h"

#include <GLES3/gl3.h>

#include <algorithm>

#include "engine/data/bytes.h"
#include "engine/data/text.h"
#include "engine/draw/renderer.h"
#include "engine/object/log.h"

namespace engine {
namespace {
constexpr uint32_t kAtlasMark = 0x314C5441, kTextureMark = 0x31584554;  // "ATL1", "TEX1"
constexpr int kLargest = 8192;

std::vector<uint8_t> Bytes(std::span<const uint32_t> pixels) {
  auto* from = reinterpret_cast<const uint8_t*>(pixels.data());
  return {from, from + pixels.size() * 4};
}
void PutRect(ByteWriter& out, const Rect& r) {
  for (float f : {r.x, r.y, r.width, r.height}) out.Put(f);
}
Rect GetRect(ByteReader& in) {
  Rect r;
  r.x = in.Get<float>(), r.y = in.Get<float>(), r.width = in.Get<float>(), r.height = in.Get<float>();
  return r;
}
bool GetPixels(ByteReader& in, int width, int height, std::vector<uint32_t>& pixels) {
  if (width < 1 || height < 1 || width > kLargest || height > kLargest) return false;
  auto raw = in.GetRaw(size_t(width) * size_t(height) * 4);
  if (!in.Good()) return false;
  pixels.resize(raw.size() / 4);
  std::memcpy(pixels.data(), raw.data(), raw.size());
  return true;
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
  ByteReader in(bytes);
  if (in.Get<uint32_t>() != kTextureMark) return nullptr;
  int width = in.Get<int32_t>(), height = in.Get<int32_t>();
  std::vector<uint32_t> pixels;
  return GetPixels(in, width, height, pixels) ? Make(width, height, pixels) : nullptr;
}
std::string WriteTexture(int width, int height, std::span<const uint32_t> pixels) {
  ByteWriter out;
  out.Put(kTextureMark);
  out.Put(int32_t(width));
  out.Put(int32_t(height));
  out.PutRaw({reinterpret_cast<const char*>(pixels.data()), pixels.size() * 4});
  return out.Bytes();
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

std::string AtlasFile::Write() const {
  ByteWriter out;
  out.Put(kAtlasMark);
  out.Put(int32_t(width));
  out.Put(int32_t(height));
  out.Put(uint32_t(sprites.size()));
  for (auto& s : sprites) {
    out.PutText(s.name);
    for (float f : {s.size.x, s.size.y, s.pivot.x, s.pivot.y, s.left, s.bottom, s.right, s.top}) out.Put(f);
    PutRect(out, s.uv);
    PutRect(out, s.drawn);
    out.Put(uint32_t(s.outlines.size()));
    for (auto& outline : s.outlines) {
      out.Put(uint32_t(outline.size()));
      for (Vec2 p : outline) out.Put(p.x), out.Put(p.y);
    }
  }
  out.PutRaw({reinterpret_cast<const char*>(pixels.data()), pixels.size() * 4});
  return out.Bytes();
}
bool AtlasFile::Read(std::string_view bytes, AtlasFile& out) {
  ByteReader in(bytes);
  if (in.Get<uint32_t>() != kAtlasMark) return false;
  out.width = in.Get<int32_t>();
  out.height = in.Get<int32_t>();
  uint32_t count = in.Get<uint32_t>();
  for (uint32_t i = 0; i < count && in.Good(); ++i) {
    Sprite& s = out.sprites.emplace_back();
    s.name = in.GetText();
    for (float* f : {&s.size.x, &s.size.y, &s.pivot.x, &s.pivot.y, &s.left, &s.bottom, &s.right, &s.top})
      *f = in.Get<float>();
    s.uv = GetRect(in);
    s.drawn = GetRect(in);
    uint32_t outlines = in.Get<uint32_t>();
    for (uint32_t k = 0; k < outlines && in.Good(); ++k) {
      uint32_t points = in.Get<uint32_t>();
      auto& outline = s.outlines.emplace_back();
      for (uint32_t p = 0; p < points && in.Good(); ++p) {
        float x = in.Get<float>();
        outline.push_back({x, in.Get<float>()});
      }
    }
  }
  return in.Good() && GetPixels(in, out.width, out.height, out.pixels);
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
  return sprite;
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
