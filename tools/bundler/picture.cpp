#include "picture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <stdexcept>

#define STB_IMAGE_IMPLEMENTATION
#define STBI_ONLY_PNG
#include <stb/stb_image.h>

#include "engine/data/text.h"
#include "engine/files/files.h"
#include "run.h"

using engine::Format;
using engine::Replace;
using engine::Split;

namespace {

struct Hue {
  std::string light, base, shade, line;
};
std::map<std::string, Hue, std::less<>> palette;

const Hue& FindHue(std::string_view name) {
  auto at = palette.find(name);
  if (at == palette.end()) throw std::runtime_error("no hue is called " + std::string(name));
  return at->second;
}
std::array<float, 3> Rgb(const std::string& hex) {
  auto bits = std::stoul(hex.substr(1), nullptr, 16);
  return {float(bits >> 16 & 255) / 255, float(bits >> 8 & 255) / 255, float(bits & 255) / 255};
}

std::string_view RootOf(std::string_view svg) {
  auto open = svg.find("<svg");
  if (open == svg.npos) throw std::runtime_error("not an SVG");
  return svg.substr(open, svg.find('>', open) - open);
}
std::string Attribute(std::string_view root, std::string_view name) {
  auto at = root.find(Format(" {0}=\"", name));
  if (at == root.npos) return "";
  at += name.size() + 3;
  return std::string(root.substr(at, root.find('"', at) - at));
}
std::vector<float> Numbers(std::string_view text) {
  std::vector<float> numbers;
  for (auto word : Split(text, ' ', false))
    if (float v = 0; engine::ParseNumber(word, v)) numbers.push_back(v);
  return numbers;
}

// $gold.line becomes its colour.
void FillColors(std::string& svg) {
  for (size_t at = 0; (at = svg.find('$', at)) != svg.npos;) {
    size_t dot = svg.find('.', at), end = dot + 1;
    while (end < svg.size() && std::isalpha(uint8_t(svg[end]))) ++end;
    const Hue& hue = FindHue(std::string_view(svg).substr(at + 1, dot - at - 1));
    std::string_view step = std::string_view(svg).substr(dot + 1, end - dot - 1);
    svg.replace(at, end - at,
                step == "light"   ? hue.light
                : step == "base"  ? hue.base
                : step == "shade" ? hue.shade
                                  : hue.line);
  }
}
// url(#gold), #gold-soft, #gold-deep and #gold-ball, as far as the picture uses them.
std::string Gradients(std::string_view svg) {
  std::string defs;
  auto used = [&](const std::string& id) { return svg.find("#" + id + ")") != svg.npos; };
  auto stops = [](std::array<std::pair<const char*, std::string>, 3> all) {
    std::string text;
    for (auto& [offset, color] : all) text += Format("<stop offset=\"{0}\" stop-color=\"{1}\"/>", offset, color);
    return text;
  };
  for (auto& [name, hue] : palette) {
    auto straight = [&](const std::string& id, const std::string& a, const std::string& b, const std::string& c) {
      if (used(id))
        defs += Format("<linearGradient id=\"{0}\" x1=\"0\" y1=\"0\" x2=\"0\" y2=\"1\">{1}</linearGradient>", id,
                       stops({{{"0", a}, {".55", b}, {"1", c}}}));
    };
    straight(name, hue.light, hue.base, hue.shade);
    straight(name + "-soft", hue.light, hue.base, hue.base);
    straight(name + "-deep", hue.base, hue.shade, hue.shade);
    if (used(name + "-ball"))
      defs += Format("<radialGradient id=\"{0}-ball\" cx=\".38\" cy=\".28\" r=\".8\">{1}</radialGradient>", name,
                     stops({{{"0", hue.light}, {".5", hue.base}, {"1", hue.shade}}}));
  }
  return "<defs>" + defs + "</defs>";
}

using Plane = std::vector<float>;

void DistanceLine(const float* f, float* d, int n, int* v, float* z) {
  int k = 0;
  v[0] = 0, z[0] = -1e20f, z[1] = 1e20f;
  auto cut = [&](int q, int r) {
    return (f[q] - f[r] + float(q) * float(q) - float(r) * float(r)) / (2.f * float(q - r));
  };
  for (int q = 1; q < n; ++q) {
    float s = cut(q, v[k]);
    while (s <= z[k] && k > 0) s = cut(q, v[--k]);
    if (s > z[k]) ++k;
    v[k] = q, z[k] = k ? s : -1e20f, z[k + 1] = 1e20f;
  }
  k = 0;
  for (int q = 0; q < n; ++q) {
    while (z[k + 1] < float(q)) ++k;
    d[q] = float(q - v[k]) * float(q - v[k]) + f[v[k]];
  }
}

// The layers of a picture while it is made, four floats a pixel, premultiplied.
class Canvas {
 public:
  Canvas(const uint8_t* rgba, int w, int h) : width(w), height(h) {
    for (auto* p : {&r, &g, &b, &a}) p->resize(size_t(w * h));
    for (size_t i = 0; i < a.size(); ++i) {
      a[i] = float(rgba[i * 4 + 3]) / 255;
      r[i] = float(rgba[i * 4]) / 255 * a[i];
      g[i] = float(rgba[i * 4 + 1]) / 255 * a[i];
      b[i] = float(rgba[i * 4 + 2]) / 255 * a[i];
    }
  }
  // Bright along upper edges, dark along lower ones.
  void Light(float size, float bright, float dark, std::array<float, 3> ink) {
    int reach = std::max(1, int(size));
    Plane above = Shifted(a, 0, reach), below = Shifted(a, 0, -reach);
    Blur(above, size * 0.35f);
    Blur(below, size * 0.35f);
    for (size_t i = 0; i < a.size(); ++i) {
      float low = std::max(0.f, 1 - below[i]) * dark, high = std::max(0.f, 1 - above[i]) * bright * a[i];
      Plane* planes[3] = {&r, &g, &b};
      for (size_t k = 0; k < 3; ++k) {
        float& c = (*planes[k])[i];
        c = c * (1 - low) + ink[k] * low * a[i];
        c += (a[i] - c) * high;
      }
    }
  }
  void Outline(float size, std::array<float, 3> ink) {
    Plane distance = Distance();
    for (size_t i = 0; i < a.size(); ++i) Under(i, std::clamp(size - distance[i] + 0.5f, 0.f, 1.f), ink);
  }
  void Shadow(int dx, int dy, float blur, float strength) {
    Plane shadow = Shifted(a, dx, dy);
    if (blur > 0) Blur(shadow, blur);
    for (size_t i = 0; i < a.size(); ++i) Under(i, shadow[i] * strength, {0.16f, 0.06f, 0.16f});
  }

  const int width, height;
  Plane r, g, b, a;

 private:
  void Under(size_t i, float strength, std::array<float, 3> ink) {
    float k = strength * (1 - a[i]);
    r[i] += ink[0] * k, g[i] += ink[1] * k, b[i] += ink[2] * k, a[i] += k;
  }
  Plane Shifted(const Plane& from, int dx, int dy) const {
    Plane to(from.size(), 0.f);
    for (int y = std::max(0, dy); y < std::min(height, height + dy); ++y)
      for (int x = std::max(0, dx); x < std::min(width, width + dx); ++x)
        to[size_t(y * width + x)] = from[size_t((y - dy) * width + x - dx)];
    return to;
  }
  Plane Distance() const {
    Plane grid(a.size());
    for (size_t i = 0; i < a.size(); ++i) {
      float t = a[i] >= 0.999f ? 0 : a[i] <= 0.001f ? 1e10f : std::max(0.f, 0.5f - a[i]);
      grid[i] = t * t;
    }
    auto n = size_t(std::max(width, height));
    Plane f(n), d(n), z(n + 1);
    std::vector<int> v(n);
    for (int x = 0; x < width; ++x) {
      for (int y = 0; y < height; ++y) f[size_t(y)] = grid[size_t(y * width + x)];
      DistanceLine(f.data(), d.data(), height, v.data(), z.data());
      for (int y = 0; y < height; ++y) grid[size_t(y * width + x)] = d[size_t(y)];
    }
    for (int y = 0; y < height; ++y) {
      DistanceLine(&grid[size_t(y * width)], d.data(), width, v.data(), z.data());
      std::copy_n(d.data(), width, &grid[size_t(y * width)]);
    }
    for (float& x : grid) x = std::sqrt(x);
    return grid;
  }
  // Three passes of a box come close to a bell curve.
  void Blur(Plane& plane, float sigma) const {
    int reach = std::max(1, int(std::lround(sigma * 0.95f)));
    Plane other(plane.size());
    auto pass = [&](const Plane& from, Plane& to, int lines, int count, int line_step, int step) {
      for (int l = 0; l < lines; ++l) {
        float sum = 0;
        const float* in = &from[size_t(l * line_step)];
        float* out = &to[size_t(l * line_step)];
        for (int i = -reach; i < count; ++i) {
          if (i + reach < count) sum += in[(i + reach) * step];
          if (i - reach - 1 >= 0) sum -= in[(i - reach - 1) * step];
          if (i >= 0) out[i * step] = sum / float(2 * reach + 1);
        }
      }
    };
    for (int i = 0; i < 3; ++i) {
      pass(plane, other, height, width, width, 1);
      pass(other, plane, width, height, 1, width);
    }
  }
};

}  // namespace

void LoadPalette(const std::string& path) {
  std::string text;
  if (engine::ReadFile(path, text) != engine::FileResult::Done) throw std::runtime_error("no palette at " + path);
  for (auto line : Split(text, '\n', false)) {
    auto words = Split(line, ' ', false);
    if (words.size() < 5 || words[0].starts_with('#')) continue;
    palette[std::string(words[0])] = {std::string(words[1]), std::string(words[2]), std::string(words[3]),
                                      std::string(words[4])};
  }
}

std::vector<std::pair<std::string, std::string>> SplitHues(const std::string& name, const std::string& svg) {
  std::string hues = Attribute(RootOf(svg), "data-hues");
  if (hues.empty()) return {{name, svg}};
  std::vector<std::pair<std::string, std::string>> all;
  for (auto hue : Split(hues, ' ', false)) {
    std::string text = Replace(svg, "$hue.", Format("${0}.", hue));
    text = Replace(text, "(#hue", Format("(#{0}", hue));
    text = Replace(text, "\"hue ", Format("\"{0} ", hue));
    all.emplace_back(Format("{0}_{1}", name, hue), std::move(text));
  }
  return all;
}

Picture DrawPicture(const std::string& name, std::string svg, float density) {
  std::string root(RootOf(svg));
  auto box = Numbers(Attribute(root, "viewBox")), shadow = Numbers(Attribute(root, "data-shadow"));
  auto light = Numbers(Attribute(root, "data-light")), slice = Numbers(Attribute(root, "data-slice"));
  if (box.size() != 4) throw std::runtime_error("no viewBox");
  shadow.resize(4);
  std::string scale_text = Attribute(root, "data-scale");
  float scale = scale_text.empty() ? 1 : std::stof(scale_text);
  std::string ink_hue = "brown";
  float outline = 0;
  if (auto words = Split(Attribute(root, "data-outline"), ' ', false); words.size() == 2) {
    ink_hue = words[0];
    engine::ParseNumber(words[1], outline);
  }
  Picture picture;
  picture.page = !Attribute(root, "data-page").empty();
  FillColors(svg);
  svg.insert(svg.find('>', svg.find("<svg")) + 1, Gradients(svg));

  // Room for what is added around the picture.
  float room = outline > 0 || shadow[3] > 0
                   ? std::ceil(outline + std::max(std::abs(shadow[0]), std::abs(shadow[1])) + shadow[2] * 2.6f + 2)
                   : 0;
  float wide = box[2] + 2 * room, high = box[3] + 2 * room;
  auto view = svg.find("viewBox=\"");
  svg.replace(
      view, svg.find('"', view + 9) - view + 1,
      Format("viewBox=\"{0} {1} {2} {3}\" width=\"{2}\" height=\"{3}\"", box[0] - room, box[1] - room, wide, high));
  // Drawn at twice the size and halved at the end: everything added has smooth edges, too.
  const float pixels = scale * density * (picture.page ? 1 : 2);
  std::string png = Run({"rsvg-convert", "--unlimited", "-w", std::to_string(std::lround(wide * pixels)), "-h",
                         std::to_string(std::lround(high * pixels))},
                        svg);
  int w = 0, h = 0, channels = 0;
  uint8_t* raw =
      stbi_load_from_memory(reinterpret_cast<const uint8_t*>(png.data()), int(png.size()), &w, &h, &channels, 4);
  if (!raw) throw std::runtime_error("not drawn");
  Canvas canvas(raw, w, h);
  stbi_image_free(raw);

  auto ink = Rgb(FindHue(ink_hue).line);
  if (light.size() >= 3) canvas.Light(light[0] * pixels, light[1], light[2], ink);
  if (outline > 0) canvas.Outline(outline * pixels, ink);
  if (shadow[3] > 0)
    canvas.Shadow(int(std::lround(shadow[0] * pixels)), int(std::lround(shadow[1] * pixels)), shadow[2] * pixels,
                  shadow[3]);

  int step = picture.page ? 1 : 2, out_w = w / step, out_h = h / step;
  std::vector<uint32_t> whole(size_t(out_w * out_h));
  int left = out_w, right = 0, bottom = out_h, top = 0;
  for (int y = 0; y < out_h; ++y)
    for (int x = 0; x < out_w; ++x) {
      uint32_t packed = 0;
      int shift = 0;
      for (const Plane* plane : {&canvas.r, &canvas.g, &canvas.b, &canvas.a}) {
        float sum = 0;
        for (int j = 0; j < step; ++j)
          for (int i = 0; i < step; ++i) sum += (*plane)[size_t((y * step + j) * w + x * step + i)];
        packed |= uint32_t(std::clamp(sum / float(step * step), 0.f, 1.f) * 255 + 0.5f) << shift;
        shift += 8;
      }
      int row = out_h - 1 - y;
      whole[size_t(row * out_w + x)] = packed;
      if (packed >> 24)
        left = std::min(left, x), right = std::max(right, x + 1), bottom = std::min(bottom, row),
        top = std::max(top, row + 1);
    }
  if (right <= left) throw std::runtime_error("the picture is empty");
  if (picture.page) left = bottom = 0, right = out_w, top = out_h;

  picture.width = right - left, picture.height = top - bottom;
  for (int y = bottom; y < top; ++y)
    picture.pixels.insert(picture.pixels.end(), &whole[size_t(y * out_w + left)],
                          &whole[size_t(y * out_w + left)] + picture.width);
  engine::Sprite& s = picture.sprite;
  float units = 1 / density;
  s.name = name;
  s.size = {box[2] * scale, box[3] * scale};
  s.drawn = {float(left) * units - room * scale, float(bottom) * units - room * scale, float(picture.width) * units,
             float(picture.height) * units};
  if (slice.size() == 4)
    s.left = slice[0] * scale, s.top = slice[1] * scale, s.right = slice[2] * scale, s.bottom = slice[3] * scale;
  return picture;
}
