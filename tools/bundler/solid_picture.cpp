#include <algorithm>
#include <cmath>
#include <pugixml.hpp>
#include <stdexcept>

#include "canvas.h"
#include "engine/draw/solid.h"
#include "engine/scene/setting.h"

using namespace engine;

namespace {

constexpr float kSize = 192, kMargin = 13;  // in units of the screen
constexpr float kOutline = 5, kThinOutline = 2;
constexpr float kSeam = 1e-3f;  // neighbours overlap by so much, so that no pixel falls between them
constexpr int kFine = 4;        // drawn so much larger each way: nothing else smooths the edges

struct Corner {
  Vec3 at, normal;  // in pixels; z towards the viewer
  float hue;
};

// Draws triangles over each other by depth.
class Paper {
 public:
  explicit Paper(int size) : size_(size), rgba_(size_t(size * size * 4)), depth_(size_t(size * size), -1e9f) {}
  const std::vector<uint8_t>& Rgba() const { return rgba_; }

  // The color is asked for at every pixel, with the normal there.
  template <class F>
  void Triangle(const Corner& a, const Corner& b, const Corner& c, bool back, F color) {
    float area = Side(a.at, b.at, c.at);
    if (std::abs(area) < 1e-6f || (area < 0) != back) return;
    int left = Clamp(std::min({a.at.x, b.at.x, c.at.x})), right = Clamp(std::max({a.at.x, b.at.x, c.at.x}) + 1);
    int top = Clamp(std::min({a.at.y, b.at.y, c.at.y})), bottom = Clamp(std::max({a.at.y, b.at.y, c.at.y}) + 1);
    for (int y = top; y < bottom; ++y)
      for (int x = left; x < right; ++x) {
        Vec3 p{float(x) + 0.5f, float(y) + 0.5f, 0};
        float u = Side(b.at, c.at, p) / area, v = Side(c.at, a.at, p) / area, w = 1 - u - v;
        if (u < -kSeam || v < -kSeam || w < -kSeam) continue;
        float z = a.at.z * u + b.at.z * v + c.at.z * w;
        auto i = size_t(y * size_ + x);
        if (z <= depth_[i]) continue;
        depth_[i] = z;
        uint32_t packed = color(a.normal * u + b.normal * v + c.normal * w);
        for (size_t k = 0; k < 4; ++k) rgba_[i * 4 + k] = uint8_t(packed >> 8 * k);
      }
  }

 private:
  static float Side(Vec3 a, Vec3 b, Vec3 p) { return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x); }
  int Clamp(float v) const { return std::clamp(int(v), 0, size_); }
  int size_;
  std::vector<uint8_t> rgba_;
  std::vector<float> depth_;
};

float Smooth(float from, float to, float x) {
  x = std::clamp((x - from) / (to - from), 0.f, 1.f);
  return x * x * (3 - 2 * x);
}

}  // namespace

Picture DrawSolid(const std::string& name, const std::string& xml, float density) {
  MeshShape shape;
  pugi::xml_document document;
  if (!document.load_string(xml.c_str()) || !BuildSolid(xml, shape, 3)) throw std::runtime_error("not a solid thing");
  Vec3 view{-28, 203, 0};
  if (auto turned = document.document_element().attribute("view")) ParseSetting(turned.value(), view);

  // Turned into sight and fitted to the picture.
  Quat turn = Quat::Euler({view.x, 0, 0}) * Quat::Euler({0, view.y, view.z});
  std::vector<Corner> corners;
  Vec3 low{1e9f, 1e9f, 0}, high{-1e9f, -1e9f, 0};
  for (auto& c : shape.corners) {
    Vec3 at = turn * c.at, normal = turn * c.normal;
    corners.push_back({{at.x, -at.y, -at.z}, normal, c.hue});
    low = {std::min(low.x, at.x), std::min(low.y, -at.y), 0};
    high = {std::max(high.x, at.x), std::max(high.y, -at.y), 0};
  }
  const float pixels = density * float(kFine);
  float room = (kSize - 2 * kMargin) * pixels, scale = room / std::max(high.x - low.x, high.y - low.y);
  Vec3 middle = (low + high) / 2;
  for (auto& c : corners) {
    c.at = (c.at - middle) * scale;
    c.at += Vec3{kSize * pixels / 2, kSize * pixels / 2, 0};
  }

  const std::vector<uint32_t> palette = PalettePixels();
  auto color = [&](float hue, float light, float more) {
    uint32_t c = palette[size_t(int(hue) * kHueSteps) + size_t(std::clamp(light, 0.f, 1.f) * (kHueSteps - 1))],
             out = 0xFF000000;
    for (int k = 0; k < 24; k += 8) out |= uint32_t(std::min(255.f, float(c >> k & 255) + more * 255)) << k;
    return out;
  };
  const Vec3 sun = Normalized(Vec3{-0.35f, 1, -0.55f}), half = Normalized(sun + Vec3{0, 0, -1});
  Paper paper{int(kSize * pixels)};
  for (size_t i = 0; i + 2 < shape.triangles.size(); i += 3) {
    Corner t[3];
    for (size_t k = 0; k < 3; ++k) t[k] = corners[shape.triangles[i + k]];
    float hue = t[0].hue;
    paper.Triangle(t[0], t[1], t[2], false, [&](Vec3 normal) {
      normal = Normalized(normal);
      float facing = Dot(normal, sun) * 0.5f + 0.5f;
      float shine = Smooth(0.35f, 0.8f, std::pow(std::max(Dot(normal, half), 0.f), 48.f)) * 0.55f;
      return color(hue, 0.27f + 0.53f * Smooth(0.15f, 1, facing), shine);
    });
    // The outline is the far side of a slightly larger thing.
    float outline = (hue - std::floor(hue) > 0.25f ? kThinOutline : kOutline) * pixels;
    for (auto& c : t) c.at += Vec3{c.normal.x, -c.normal.y, -c.normal.z} * outline;
    paper.Triangle(t[0], t[1], t[2], true, [&](Vec3) { return color(hue, 0.02f, 0); });
  }
  Canvas canvas(paper.Rgba().data(), int(kSize * pixels), int(kSize * pixels));
  canvas.Shadow(0, int(7 * pixels), 4 * pixels, 0.28f);
  return canvas.Finish(name, {kSize, kSize}, 0, density, kFine, true);
}
