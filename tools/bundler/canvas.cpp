/*
 * Holds a picture as four planes of floats, with the colours multiplied by alpha, and adds effects
 * before Finish packs it into a Picture. Light recolours the shape, while Outline and Shadow paint
 * behind it through Under and so can enlarge it. Each effect starts from the current alpha, so the
 * order of calls matters: an outline added after a shadow also follows the shadow.
 */
#include "canvas.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace {

constexpr float kFar = 1e20f;  // squared distance where nothing is near

// One line of a distance transform. d[i] becomes the minimum of f[k] + (i - k)² over all k; v and z are scratch space.
void DistanceLine(const float* f, float* d, int n, int* v, float* z) {
  // Gives the place where the parabolas rooted at q and r meet; to the right of it, q's is the
  // lower one. Needs q > r. With f = 0 at both 4 and 0 it gives 16 / 8 = 2.
  auto cut = [&](int q, int r) {
    return (f[q] - f[r] + float(q) * float(q) - float(r) * float(r)) / (2.f * float(q - r));
  };
  int k = -1;
  for (int q = 0; q < n; ++q) {
    if (f[q] >= kFar) continue;  // nothing here that could be nearest
    // The first parabola keeps this value, as its range has no left end. Later ones drop those
    // before them that are now nowhere the lowest.
    float s = -1e20f;
    while (k >= 0 && (s = cut(q, v[k])) <= z[k]) --k;
    v[++k] = q, z[k] = s, z[k + 1] = 1e20f;
  }
  if (k < 0) {
    std::fill_n(d, n, kFar);
    return;
  }
  k = 0;
  for (int q = 0; q < n; ++q) {
    while (z[k + 1] < float(q)) ++k;
    d[q] = float(q - v[k]) * float(q - v[k]) + f[v[k]];
  }
}

}  // namespace

// Red is in the lowest byte and alpha in the highest. Multiplying by alpha keeps the hidden colour
// of transparent pixels out of blurs and averages.
Canvas::Canvas(const std::vector<uint32_t>& pixels, int width, int height) : width_(width), height_(height) {
  for (auto* p : {&r_, &g_, &b_, &a_}) p->resize(pixels.size());
  for (size_t i = 0; i < a_.size(); ++i) {
    a_[i] = float(pixels[i] >> 24) / 255;
    r_[i] = float(pixels[i] & 255) / 255 * a_[i];
    g_[i] = float(pixels[i] >> 8 & 255) / 255 * a_[i];
    b_[i] = float(pixels[i] >> 16 & 255) / 255 * a_[i];
  }
}

void Canvas::Light(float size, float bright, float dark, Ink ink) {
  int reach = std::max(1, int(size));
  // `above` is the alpha `reach` rows higher and `below` that lower down, so emptiness above marks
  // an upper edge and emptiness below a lower one.
  Plane above = Shifted(a_, 0, reach), below = Shifted(a_, 0, -reach);
  Blur(above, size * 0.35f);
  Blur(below, size * 0.35f);
  for (size_t i = 0; i < a_.size(); ++i) {
    float low = std::max(0.f, 1 - below[i]) * dark, high = std::max(0.f, 1 - above[i]) * bright * a_[i];
    Plane* planes[3] = {&r_, &g_, &b_};
    for (size_t k = 0; k < 3; ++k) {
      float& c = (*planes[k])[i];
      c = c * (1 - low) + ink[k] * low * a_[i];
      c += (a_[i] - c) * high;
    }
  }
}
void Canvas::Outline(float size, Ink ink) {
  Plane distance = Distance();
  // Fades over one pixel: at size 3, distance 2.5 gives 1, 2.8 gives 0.7 and 3.5 gives 0.
  for (size_t i = 0; i < a_.size(); ++i) Under(i, std::clamp(size - distance[i] + 0.5f, 0.f, 1.f), ink);
}
void Canvas::Shadow(int dx, int dy, float blur, float strength) {
  Plane shadow = Shifted(a_, dx, dy);
  // Blur spreads by at least one pixel even for 0, so a sharp shadow must skip it.
  if (blur > 0) Blur(shadow, blur);
  for (size_t i = 0; i < a_.size(); ++i) Under(i, shadow[i] * strength, {0.16f, 0.06f, 0.16f});
}
// Fills only what the pixel leaves uncovered: alpha 0.5 and strength 1 add 0.5.
void Canvas::Under(size_t i, float strength, Ink ink) {
  float k = strength * (1 - a_[i]);
  r_[i] += ink[0] * k, g_[i] += ink[1] * k, b_[i] += ink[2] * k, a_[i] += k;
}
void Canvas::Blur(Plane& plane, float sigma) const {
  const int reach = std::max(1, int(std::lround(sigma * 0.95f)));
  const auto window = float(2 * reach + 1);
  const auto width = size_t(width_);
  Plane other(plane.size()), sums(width);
  // Three passes of a plain average come close to a Gaussian blur. Running sums make the cost per
  // pixel independent of `reach`, and places outside the canvas count as 0.
  for (int i = 0; i < 3; ++i) {
    for (int y = 0; y < height_; ++y) {
      float sum = 0;
      const float* in = &plane[size_t(y) * width];
      float* out = &other[size_t(y) * width];
      for (int x = -reach; x < width_; ++x) {
        if (x + reach < width_) sum += in[x + reach];
        if (x - reach - 1 >= 0) sum -= in[x - reach - 1];
        if (x >= 0) out[x] = sum / window;
      }
    }
    // The vertical pass handles all columns at once.
    std::ranges::fill(sums, 0.f);
    for (int y = -reach; y < height_; ++y) {
      if (y + reach < height_)
        for (size_t x = 0; x < width; ++x) sums[x] += other[size_t(y + reach) * width + x];
      if (y - reach - 1 >= 0)
        for (size_t x = 0; x < width; ++x) sums[x] -= other[size_t(y - reach - 1) * width + x];
      if (y >= 0)
        for (size_t x = 0; x < width; ++x) plane[size_t(y) * width + x] = sums[x] / window;
    }
  }
}
Canvas::Plane Canvas::Shifted(const Plane& from, int dx, int dy) const {
  Plane to(from.size(), 0.f);
  for (int y = std::max(0, dy); y < std::min(height_, height_ + dy); ++y)
    for (int x = std::max(0, dx); x < std::min(width_, width_ + dx); ++x)
      to[size_t(y * width_ + x)] = from[size_t((y - dy) * width_ + x - dx)];
  return to;
}
Canvas::Plane Canvas::Distance() const {
  Plane grid(a_.size());
  for (size_t i = 0; i < a_.size(); ++i) {
    // Pixels less than half covered start with a small distance to the edge: alpha 0.2 gives 0.3.
    float t = a_[i] >= 0.999f ? 0 : std::max(0.f, 0.5f - a_[i]);
    grid[i] = a_[i] <= 0.001f ? kFar : t * t;
  }
  auto n = size_t(std::max(width_, height_));
  Plane f(n), d(n), z(n + 1);
  std::vector<int> v(n);
  // Squared distances add up by axis: 4 rows give 16, and 3 columns in the second pass make it 25,
  // so the root is 5.
  for (int x = 0; x < width_; ++x) {
    for (int y = 0; y < height_; ++y) f[size_t(y)] = grid[size_t(y * width_ + x)];
    DistanceLine(f.data(), d.data(), height_, v.data(), z.data());
    for (int y = 0; y < height_; ++y) grid[size_t(y * width_ + x)] = d[size_t(y)];
  }
  for (int y = 0; y < height_; ++y) {
    DistanceLine(&grid[size_t(y * width_)], d.data(), width_, v.data(), z.data());
    std::copy_n(d.data(), width_, &grid[size_t(y * width_)]);
  }
  for (float& x : grid) x = std::sqrt(x);
  return grid;
}

Picture Canvas::Finish(const std::string& name, engine::Vec2 size, float room, float density, int step,
                       bool page) const {
  const int wide = width_ / step, high = height_ / step;
  std::vector<uint32_t> whole(size_t(wide * high));
  int left = wide, right = 0, bottom = high, top = 0;
  for (int y = 0; y < high; ++y)
    for (int x = 0; x < wide; ++x) {
      uint32_t packed = 0;
      int shift = 0;
      for (const Plane* plane : {&r_, &g_, &b_, &a_}) {
        float sum = 0;
        for (int j = 0; j < step; ++j)
          for (int i = 0; i < step; ++i) sum += (*plane)[size_t((y * step + j) * width_ + x * step + i)];
        packed |= uint32_t(std::clamp(sum / float(step * step), 0.f, 1.f) * 255 + 0.5f) << shift;
        shift += 8;
      }
      // Turns the rows over: the canvas starts at the top, the picture at the bottom.
      int row = high - 1 - y;
      whole[size_t(row * wide + x)] = packed;
      if (packed >> 24)
        left = std::min(left, x), right = std::max(right, x + 1), bottom = std::min(bottom, row),
        top = std::max(top, row + 1);
    }
  if (right <= left) throw std::runtime_error("the picture is empty or only one pixel thin");
  if (page) left = bottom = 0, right = wide, top = high;

  Picture picture;
  picture.width = right - left, picture.height = top - bottom;
  for (int y = bottom; y < top; ++y)
    picture.pixels.insert(picture.pixels.end(), &whole[size_t(y * wide + left)],
                          &whole[size_t(y * wide + left)] + picture.width);
  float units = 1 / density;
  picture.sprite.name = name;
  picture.sprite.size = size;
  // Tells where the trimmed part lies, in screen units and without the margin: left = 10, density
  // = 0.5 and room = 8 give 12.
  picture.sprite.drawn = {float(left) * units - room, float(bottom) * units - room, float(picture.width) * units,
                          float(picture.height) * units};
  return picture;
}
