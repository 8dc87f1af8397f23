#include "engine/draw/atlas_file.h"

#include <algorithm>

#include "engine/data/bytes.h"

namespace engine {
namespace {
constexpr uint32_t kAtlasMark = 0x324C5441, kTextureMark = 0x32584554;  // "ATL2", "TEX2"
constexpr int kLargest = 8192;

void PutRect(ByteWriter& out, const Rect& r) {
  for (float f : {r.x, r.y, r.width, r.height}) out.Put(f);
}
Rect GetRect(ByteReader& in) {
  Rect r;
  for (float* f : {&r.x, &r.y, &r.width, &r.height}) *f = in.Get<float>();
  return r;
}

// Pixels are written in runs: new ones, and those that repeat the pixel to their left or the one below. That is undone
// faster than the same pixels would be read from the disk.
enum Run : uint32_t { New, Left, Below };  // the lower two bits; above them stands how many
constexpr size_t kLongest = 0xFFFF >> 2;

void PutPixels(ByteWriter& out, std::span<const uint32_t> pixels, int width) {
  size_t fresh = 0;  // new ones that wait to be written
  auto put = [&](Run run, size_t count) { out.Put(uint16_t(run | count << 2)); };
  auto put_fresh = [&](size_t end) {
    while (fresh > 0) {
      size_t count = std::min(fresh, kLongest);
      put(New, count);
      out.PutRaw({reinterpret_cast<const char*>(&pixels[end - fresh]), count * 4});
      fresh -= count;
    }
  };
  auto repeated = [&](size_t at, size_t back) {
    size_t count = 0, most = at < back ? 0 : std::min(pixels.size() - at, kLongest);
    while (count < most && pixels[at + count] == pixels[at + count - back]) ++count;
    return count;
  };
  for (size_t at = 0; at < pixels.size();) {
    size_t left = repeated(at, 1), below = repeated(at, size_t(width)), count = std::max(left, below);
    if (count < 2) {
      ++fresh, ++at;
      continue;
    }
    put_fresh(at);
    put(left >= below ? Left : Below, count);
    at += count;
  }
  put_fresh(pixels.size());
}
bool GetPixels(ByteReader& in, int width, int height, std::vector<uint32_t>& pixels) {
  if (width < 1 || height < 1 || width > kLargest || height > kLargest) return false;
  const size_t row = size_t(width), all = row * size_t(height);
  if (all / kLongest > in.Left()) return false;
  pixels.resize(all);
  for (size_t at = 0; at < all;) {
    uint32_t head = in.Get<uint16_t>(), run = head & 3;
    size_t count = head >> 2, back = run == Left ? 1 : row;
    if (count == 0 || count > all - at || (run != New && at < back)) return false;
    uint32_t* to = &pixels[at];
    if (run == New) {
      std::string_view fresh = in.GetRaw(count * 4);
      if (!in.Good()) return false;
      std::memcpy(to, fresh.data(), fresh.size());
    } else if (run == Left) {
      std::fill_n(to, count, to[-1]);
    } else {
      for (size_t done = 0; done < count; done += row)
        std::copy_n(to + done - row, std::min(row, count - done), to + done);
    }
    at += count;
  }
  return true;
}
}  // namespace

std::string WriteTexture(int width, int height, std::span<const uint32_t> pixels) {
  ByteWriter out;
  out.Put(kTextureMark);
  out.Put(int32_t(width));
  out.Put(int32_t(height));
  PutPixels(out, pixels, width);
  return out.Bytes();
}
bool ReadTexture(std::string_view bytes, int& width, int& height, std::vector<uint32_t>& pixels) {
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
  PutPixels(out, pixels, width);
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

}  // namespace engine
