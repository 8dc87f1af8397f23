#include "engine/draw/atlas_file.h"

#include "engine/data/bytes.h"

namespace engine {
namespace {
constexpr uint32_t kAtlasMark = 0x314C5441, kTextureMark = 0x31584554;  // "ATL1", "TEX1"
constexpr int kLargest = 8192;

void PutRect(ByteWriter& out, const Rect& r) {
  for (float f : {r.x, r.y, r.width, r.height}) out.Put(f);
}
Rect GetRect(ByteReader& in) {
  Rect r;
  for (float* f : {&r.x, &r.y, &r.width, &r.height}) *f = in.Get<float>();
  return r;
}
bool GetPixels(ByteReader& in, int width, int height, std::string_view& pixels) {
  if (width < 1 || height < 1 || width > kLargest || height > kLargest) return false;
  pixels = in.GetRaw(size_t(width) * size_t(height) * 4);
  return in.Good();
}
}  // namespace

std::string WriteTexture(int width, int height, std::span<const uint32_t> pixels) {
  ByteWriter out;
  out.Put(kTextureMark);
  out.Put(int32_t(width));
  out.Put(int32_t(height));
  out.PutRaw({reinterpret_cast<const char*>(pixels.data()), pixels.size() * 4});
  return out.Bytes();
}
bool ReadTexture(std::string_view bytes, int& width, int& height, std::string_view& pixels) {
  ByteReader in(bytes);
  if (in.Get<uint32_t>() != kTextureMark) return false;
  width = in.Get<int32_t>();
  height = in.Get<int32_t>();
  return GetPixels(in, width, height, pixels);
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
  std::string_view raw;
  if (!ReadSprites(bytes, out, raw)) return false;
  out.pixels.resize(raw.size() / 4);
  std::memcpy(out.pixels.data(), raw.data(), raw.size());
  return true;
}
bool AtlasFile::ReadSprites(std::string_view bytes, AtlasFile& out, std::string_view& pixels) {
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
  return in.Good() && GetPixels(in, out.width, out.height, pixels);
}

}  // namespace engine
