#include "engine/draw/atlas_file.h"

#include <algorithm>
#include <tuple>

#include "engine/data/bytes.h"
#include "engine/draw/arrange.h"

namespace engine {
namespace {
constexpr uint32_t kAtlasMark = 0x324C5441, kPackedMark = 0x334C5441, kTextureMark = 0x32584554;  // "ATL2" …
constexpr int kLargest = 8192;

void PutRect(ByteWriter& out, const Rect& r) {
  for (float f : {r.x, r.y, r.width, r.height}) out.Put(f);
}
Rect GetRect(ByteReader& in) {
  Rect r;
  for (float* f : {&r.x, &r.y, &r.width, &r.height}) *f = in.Get<float>();
  return r;
}

// Pixels and blocks are written in runs: of new ones, of copies of the one to the left, or of copies of those in the
// row below. Copying them is faster than reading them from the disk.
enum Run : uint32_t { New, Left, Below };  // in the lower two bits; the others hold the length of the run
constexpr size_t kLongest = 0xFFFF >> 2;

template <class Cell>
void PutCells(ByteWriter& out, std::span<const Cell> cells, size_t row) {
  size_t fresh = 0;  // new ones that wait to be written
  auto put = [&](Run run, size_t count) { out.Put(uint16_t(run | count << 2)); };
  auto putFresh = [&](size_t end) {
    while (fresh > 0) {
      size_t count = std::min(fresh, kLongest);
      put(New, count);
      out.PutRaw({reinterpret_cast<const char*>(&cells[end - fresh]), count * sizeof(Cell)});
      fresh -= count;
    }
  };
  auto repeated = [&](size_t at, size_t back) {
    size_t count = 0, most = at < back ? 0 : std::min(cells.size() - at, kLongest);
    while (count < most && cells[at + count] == cells[at + count - back]) ++count;
    return count;
  };
  for (size_t at = 0; at < cells.size();) {
    size_t left = repeated(at, 1), below = repeated(at, row), count = std::max(left, below);
    if (count < 2) {
      ++fresh, ++at;
      continue;
    }
    putFresh(at);
    put(left >= below ? Left : Below, count);
    at += count;
  }
  putFresh(cells.size());
}
template <class Cell>
bool GetCells(ByteReader& in, size_t row, size_t all, std::vector<Cell>& cells) {
  if (all / kLongest > in.Left()) return false;
  cells.resize(all);
  for (size_t at = 0; at < all;) {
    uint32_t head = in.Get<uint16_t>(), run = head & 3;
    size_t count = head >> 2, back = run == Left ? 1 : row;
    if (count == 0 || count > all - at || (run != New && at < back)) return false;
    Cell* to = &cells[at];
    if (run == New) {
      std::string_view fresh = in.GetRaw(count * sizeof(Cell));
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
bool IsSize(int width, int height) { return width > 0 && height > 0 && width <= kLargest && height <= kLargest; }
bool GetPixels(ByteReader& in, int width, int height, std::vector<uint32_t>& pixels) {
  return IsSize(width, height) && GetCells(in, size_t(width), size_t(width) * size_t(height), pixels);
}

constexpr int kGrid = 4 << (kSizes - 1);  // squares of this size have whole blocks in every mipmap level
size_t BlocksOf(int width, int height) {
  size_t all = 0;
  for (int size = 0; size < kSizes; ++size) all += size_t(width >> size) * size_t(height >> size) / 16;
  return all;
}
bool GetBlocks(ByteReader& in, int width, int height, std::vector<Block>& blocks) {
  return IsSize(width, height) && width % kGrid == 0 && height % kGrid == 0 &&
         GetCells(in, size_t(width) / 4, BlocksOf(width, height), blocks);
}

// A part of an atlas that is copied to another one, in pixels. All values are multiples of kGrid.
struct Part {
  int x, y, width, height, toX, toY;
};
// Returns the begin and end of a part along one side, in pixels, with the gap around it.
std::pair<int, int> Around(float begin, float length, int of) {
  auto pixel = [of](float part) { return int(part * float(of) + 0.5f); };
  return {std::max(0, pixel(begin) - kGap) / kGrid * kGrid,
          std::min(of, (pixel(begin + length) + kGap + kGrid - 1) / kGrid * kGrid)};
}
// Returns true if the area lies within the texture. A damaged file may contain anything, even NaN.
bool IsInside(const Rect& uv) {
  return uv.x >= 0 && uv.y >= 0 && uv.width >= 0 && uv.height >= 0 && uv.Right() <= 1 && uv.Top() <= 1;
}
// `from` and `to` hold one cell for each square of `pixels` x `pixels`.
template <class Cell>
void Copy(const Part& part, int pixels, const Cell* from, int fromWidth, Cell* to, int toWidth) {
  for (int line = 0; line < part.height / pixels; ++line)
    std::copy_n(from + (part.y / pixels + line) * (fromWidth / pixels) + part.x / pixels, part.width / pixels,
                to + (part.toY / pixels + line) * (toWidth / pixels) + part.toX / pixels);
}
}  // namespace

std::string WriteTexture(int width, int height, std::span<const uint32_t> pixels) {
  ByteWriter out;
  out.Put(kTextureMark);
  out.Put(int32_t(width));
  out.Put(int32_t(height));
  PutCells<uint32_t>(out, pixels, size_t(width));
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
  out.Put(blocks.empty() ? kAtlasMark : kPackedMark);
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
  if (blocks.empty())
    PutCells<uint32_t>(out, pixels, size_t(width));
  else
    PutCells<Block>(out, blocks, size_t(width) / 4);
  return out.Bytes();
}
bool AtlasFile::Read(std::string_view bytes, AtlasFile& out) {
  ByteReader in(bytes);
  const uint32_t mark = in.Get<uint32_t>();
  if (mark != kAtlasMark && mark != kPackedMark) return false;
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
  return in.Good() && (mark == kAtlasMark ? GetPixels(in, out.width, out.height, out.pixels)
                                          : GetBlocks(in, out.width, out.height, out.blocks));
}

AtlasFile AtlasFile::Only(const std::set<std::string>& names) const {
  AtlasFile only;
  std::vector<Part> parts;
  std::vector<Extent> extents;
  for (auto& sprite : sprites) {
    if (!names.contains(sprite.name) || !IsInside(sprite.uv)) continue;
    const auto [x, right] = Around(sprite.uv.x, sprite.uv.width, width);
    const auto [y, top] = Around(sprite.uv.y, sprite.uv.height, height);
    parts.push_back({x, y, right - x, top - y});
    extents.push_back({right - x, top - y});
    only.sprites.push_back(sprite);
  }
  auto room = Arrange(extents, 0);
  if (!room || parts.empty()) return {};
  only.width = room->width;
  only.height = room->height;
  only.pixels.resize(blocks.empty() ? size_t(only.width * only.height) : 0);
  only.blocks.resize(blocks.empty() ? 0 : BlocksOf(only.width, only.height));
  for (size_t i = 0; i < parts.size(); ++i) {
    Part& part = parts[i];
    std::tie(part.toX, part.toY) = std::tie(room->places[i].x, room->places[i].y);
    Rect& uv = only.sprites[i].uv;
    uv = {(uv.x * float(width) + float(part.toX - part.x)) / float(only.width),
          (uv.y * float(height) + float(part.toY - part.y)) / float(only.height),
          uv.width * float(width) / float(only.width), uv.height * float(height) / float(only.height)};
    if (blocks.empty()) {
      Copy(part, 1, pixels.data(), width, only.pixels.data(), only.width);
      continue;
    }
    const Block* from = blocks.data();
    Block* to = only.blocks.data();
    for (int pixelsEach = 4; pixelsEach <= kGrid; pixelsEach *= 2) {
      Copy(part, pixelsEach, from, width, to, only.width);
      from += (width / pixelsEach) * (height / pixelsEach);
      to += (only.width / pixelsEach) * (only.height / pixelsEach);
    }
  }
  return only;
}

}  // namespace engine
