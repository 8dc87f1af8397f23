#include <algorithm>
#include <cmath>
#include <pugixml.hpp>
#include <set>
#include <stdexcept>

#include "canvas.h"
#include "engine/data/text.h"
#include "engine/draw/solid.h"
#include "engine/scene/setting.h"
#include "outline.h"

using namespace engine;

namespace {

constexpr float kSize = 192, kMargin = 13;  // in screen units
constexpr float kThinOutline = 2;
constexpr float kWorldUnit = 100;  // screen units for one unit of the home world
constexpr float kTouched = 5;      // tolerance of outlines for touches, in screen units
constexpr float kSeam = 1e-3f;     // how far neighbours overlap, so that no pixel falls between them
constexpr int kFine = 4;           // drawn this many times larger, because nothing else smooths the edges
constexpr int kReach = 2;          // how many of those pixels a layer extends over its neighbours

struct Corner {
  Vec3 at, normal;  // in pixels; z towards the viewer
  float hue;
};

// Draws triangles with a depth buffer. At the end, only what is visible gets a colour.
class Paper {
 public:
  Paper(int width, int height)
      : width_(width), height_(height), pixels_(size_t(width * height)), depth_(size_t(width * height), -1e9f) {}
  const std::vector<uint32_t>& Pixels() const { return pixels_; }

  void Add(const Corner& a, const Corner& b, const Corner& c, bool back) {
    const float area = Side(a.at, b.at, c.at);
    if (std::abs(area) < 1e-6f || (area < 0) != back) return;
    const Face face{a, b, c, area, back};
    faces_.push_back(face);
    auto [left, right] = Span(a.at.x, b.at.x, c.at.x, width_);
    auto [top, bottom] = Span(a.at.y, b.at.y, c.at.y, height_);
    for (int y = top; y < bottom; ++y) {
      auto [from, to] = Crossed(face, y, left, right);
      for (int x = from; x < to; ++x) {
        const Vec3 part = face.Parts(x, y);
        if (part.x < -kSeam || part.y < -kSeam || part.z < -kSeam) continue;
        const float z = a.at.z * part.x + b.at.z * part.y + c.at.z * part.z;
        auto i = size_t(y * width_ + x);
        if (z <= depth_[i]) continue;
        depth_[i] = z;
        pixels_[i] = uint32_t(faces_.size());
      }
    }
  }
  // Colours what is visible: `color` gets the hue, the normal, and whether it is the back of a triangle.
  template <class F>
  void Paint(F color) {
    for (int y = 0; y < height_; ++y)
      for (int x = 0; x < width_; ++x)
        if (uint32_t& pixel = pixels_[size_t(y * width_ + x)]) {
          const Face& face = faces_[pixel - 1];
          const Vec3 part = face.Parts(x, y);
          pixel =
              color(face.a.hue, face.a.normal * part.x + face.b.normal * part.y + face.c.normal * part.z, face.back);
        }
  }
  // Extends the visible part over the transparent pixels beside it, but not beyond the edge of the thing itself.
  void Spread() {
    const auto before = pixels_;
    for (size_t i = 0; i < depth_.size(); ++i) {
      if (before[i] >> 24 || depth_[i] < -1e8f) continue;
      for (size_t from : {i - 1, i + 1, i - size_t(width_), i + size_t(width_)})
        if (from < depth_.size() && before[from] >> 24) pixels_[i] = before[from];
    }
  }

 private:
  struct Face {
    Corner a, b, c;
    float area;
    bool back;
    // Returns the weight of each corner at the centre of a pixel.
    Vec3 Parts(int x, int y) const {
      const Vec3 p{float(x) + 0.5f, float(y) + 0.5f, 0};
      const float u = Side(b.at, c.at, p) / area, v = Side(c.at, a.at, p) / area;
      return {u, v, 1 - u - v};
    }
  };

  static float Side(Vec3 a, Vec3 b, Vec3 p) { return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x); }
  static std::pair<int, int> Span(float a, float b, float c, int end) {
    return {std::clamp(int(std::min({a, b, c})), 0, end), std::clamp(int(std::max({a, b, c}) + 1), 0, end)};
  }
  // Returns the pixels of a row that the triangle may cover: those between its sides, and a few more.
  static std::pair<int, int> Crossed(const Face& face, int y, int left, int right) {
    const Vec3 start{float(left), float(y) + 0.5f, 0};
    float from = 0, to = float(right - left);
    for (auto [a, b] : {std::pair(face.b.at, face.c.at), {face.c.at, face.a.at}, {face.a.at, face.b.at}}) {
      const float each = a.y - b.y, cut = -(Side(a, b, start) + 2 * kSeam * face.area) / each;
      if (each * face.area > 0) from = std::max(from, cut);
      if (each * face.area < 0) to = std::min(to, cut);
    }
    return from < to ? std::pair(left + int(from + 0.5f), left + int(to + 0.5f)) : std::pair(0, 0);
  }
  int width_, height_;
  std::vector<uint32_t> pixels_;  // the number of the visible face, until Paint replaces it by a colour
  std::vector<float> depth_;
  std::vector<Face> faces_;
};

float Smooth(float from, float to, float x) {
  x = std::clamp((x - from) / (to - from), 0.f, 1.f);
  return x * x * (3 - 2 * x);
}

// A thing as it is seen from its view: the corners are in its own units, y downwards, z towards the viewer.
struct Seen {
  MeshShape shape;
  std::vector<Corner> corners;
  std::vector<Vec3> ways;  // for each corner, where the outline lies from it
  Vec3 low{1e9f, 1e9f, 0}, high{-1e9f, -1e9f, 0};
  int layer = 0;  // if it is only a layer of a picture: how many pixels it extends over its neighbours

  explicit Seen(const std::string& xml) {
    pugi::xml_document document;
    if (!document.load_string(xml.c_str()) || !BuildSolid(xml, shape, 3)) throw std::runtime_error("not a valid solid");
    layer = document.document_element().attribute("layer").as_int();
    Vec3 view{-28, 203, 0};
    if (auto turned = document.document_element().attribute("view")) ParseSetting(turned.value(), view);
    Quat turn = Quat::Euler({view.x, 0, 0}) * Quat::Euler({0, view.y, view.z});
    // Only things of the home world have a size and a foot.
    const float size = document.document_element().attribute("size").as_float(1);
    const Vec3 foot{0, document.document_element().attribute("foot").as_float(), 0};
    for (auto& c : shape.corners) {
      Vec3 at = turn * ((c.at + foot) * size), normal = turn * c.normal;
      corners.push_back({{at.x, -at.y, -at.z}, normal, c.hue});
      ways.push_back(normal);
      low = {std::min(low.x, at.x), std::min(low.y, -at.y), 0};
      high = {std::max(high.x, at.x), std::max(high.y, -at.y), 0};
    }
    for (auto& [corner, way] : shape.sharp) ways[corner] = turn * way;
  }

  // Draws the thing on a new canvas, with `scale` pixels for one of its units and its origin at `origin`.
  Canvas Draw(int width, int height, Vec2 origin, float scale, float outline, float thinOutline) {
    for (auto& c : corners) c.at = c.at * scale + Vec3{origin.x, origin.y, 0};
    const std::vector<uint32_t> palette = PalettePixels();
    auto color = [&](float hue, float light, float more) {
      const uint32_t c = palette[size_t(int(hue) * kHueSteps) + size_t(std::clamp(light, 0.f, 1.f) * (kHueSteps - 1))];
      if (more <= 0) return c;
      uint32_t out = uint32_t(float(c >> 24) * (layer ? 1 - more : 1)) << 24;
      for (int k = 0; k < 24; k += 8) out |= uint32_t(std::min(255.f, float(c >> k & 255) + more * 255)) << k;
      return out;
    };
    const Vec3 sun = Normalized(Vec3{-0.35f, 1, -0.55f}), half = Normalized(sun + Vec3{0, 0, -1});
    Paper paper{width, height};
    for (size_t i = 0; i + 2 < shape.triangles.size(); i += 3) {
      Corner t[3];
      for (size_t k = 0; k < 3; ++k) t[k] = corners[shape.triangles[i + k]];
      paper.Add(t[0], t[1], t[2], false);
      // The outline is the back of a slightly larger copy of the thing.
      float more = t[0].hue - std::floor(t[0].hue) > 0.25f ? thinOutline : outline;
      for (size_t k = 0; k < 3; ++k) {
        const Vec3 way = ways[shape.triangles[i + k]];
        t[k].at += Vec3{way.x, -way.y, -way.z} * more;
      }
      paper.Add(t[0], t[1], t[2], true);
    }
    paper.Paint([&](float hue, Vec3 normal, bool outlines) {
      if (outlines) return color(hue, 0.02f, 0);
      normal = Normalized(normal);
      float facing = Dot(normal, sun) * 0.5f + 0.5f;
      float glance = Dot(normal, half);  // at larger angles nothing shines
      float shine = glance < 0.97f ? 0 : Smooth(0.35f, 0.8f, std::pow(glance, 48.f)) * 0.55f;
      return color(hue, 0.27f + 0.53f * Smooth(0.15f, 1, facing), shine);
    });
    // Extends the layer over its neighbours, or the picture below would show through where two soft edges meet.
    for (int i = 0; i < layer; ++i) paper.Spread();
    return Canvas(paper.Pixels(), width, height);
  }
};

// Returns the outlines of what is drawn, in screen units from the middle of the picture.
std::vector<std::vector<Vec2>> Outlines(const Canvas& canvas, float pixels, Vec2 size) {
  auto outlines = TraceOutlines(canvas.Alpha(), canvas.Width(), canvas.Height(), kTouched * pixels);
  for (auto& outline : outlines)
    for (auto& p : outline) p = Vec2{p.x / pixels - size.x / 2, size.y / 2 - p.y / pixels};
  return outlines;
}

template <class F>
void RemoveParts(pugi::xml_node root, F unwanted) {
  for (pugi::xml_node part = root.first_child(), next; part; part = next) {
    next = part.next_sibling();
    if (unwanted(part)) root.remove_child(part);
  }
}

}  // namespace

Picture DrawSolid(const std::string& name, const std::string& xml, float density) {
  Seen seen(xml);
  const float pixels = density * float(kFine);
  const int size = int(kSize * pixels);
  float room = (kSize - 2 * kMargin) * pixels;
  float scale = room / std::max(seen.high.x - seen.low.x, seen.high.y - seen.low.y);
  Vec3 middle = (seen.low + seen.high) / 2 * scale;
  Vec2 origin{kSize * pixels / 2 - middle.x, kSize * pixels / 2 - middle.y};
  Canvas canvas = seen.Draw(size, size, origin, scale, 5 * pixels, kThinOutline * pixels);
  auto outlines = Outlines(canvas, pixels, {kSize, kSize});
  canvas.Shadow(0, int(7 * pixels), 4 * pixels, 0.28f);
  Picture picture = canvas.Finish(name, {kSize, kSize}, 0, density, kFine, true);
  picture.sprite.outlines = std::move(outlines);
  return picture;
}

Picture DrawScenery(const std::string& name, const std::string& xml, float density) {
  Seen seen(xml);
  const float pixels = density * float(kFine);
  Vec3 reach = (seen.high - seen.low) * kWorldUnit;
  // Even, so that half the density has whole pixels, too.
  auto even = [](float v) { return std::ceil(v / 2) * 2; };
  const Vec2 size{even(reach.x + 2 * kMargin), even(reach.y + 2 * kMargin)};
  CheckSize(size);
  const Vec2 origin{kMargin - seen.low.x * kWorldUnit, kMargin - seen.low.y * kWorldUnit};  // from the upper left
  Canvas canvas = seen.Draw(int(size.x * pixels), int(size.y * pixels), origin * pixels, kWorldUnit * pixels,
                            4 * pixels, kThinOutline * pixels);
  auto outlines = Outlines(canvas, pixels, size);
  if (!seen.layer) canvas.Shadow(int(6 * pixels), int(4 * pixels), 4 * pixels, 0.25f);
  Picture picture = canvas.Finish(name, size, 0, density, kFine, false);
  picture.sprite.pivot = {origin.x / size.x, 1 - origin.y / size.y};
  picture.sprite.outlines = std::move(outlines);
  return picture;
}

std::vector<std::pair<std::string, std::string>> SplitLooks(const std::string& name, const std::string& xml) {
  pugi::xml_document document;
  if (!document.load_string(xml.c_str())) throw std::runtime_error("not a valid solid");
  std::vector<std::pair<std::string, std::string>> all;
  auto add = [&](const std::string& as, pugi::xml_node root) {
    struct Text : pugi::xml_writer {
      std::string text;
      void write(const void* data, size_t size) override { text.append(static_cast<const char*>(data), size); }
    } out;
    root.print(out, "", pugi::format_raw);
    all.emplace_back(as, std::move(out.text));
  };
  // The layers contain the painted parts, cut off where something else hides them.
  auto addSide = [&](const std::string& as, pugi::xml_node root, bool layers, const std::string& side) {
    add(as + side, root);
    std::set<std::string> slots;
    for (auto part : root.children())
      if (auto slot = part.attribute("paint"); slot && layers) slots.insert(slot.value());
    for (auto& slot : slots) {
      pugi::xml_document one;
      pugi::xml_node layer = one.append_copy(root);
      layer.append_attribute("layer").set_value(kReach);
      for (auto part : layer.children())
        part.attribute("hue").set_value(part.attribute("paint").value() == slot ? "paint" : "clear");
      add(Format("{0}_{1}{2}", name, slot, side), layer);
    }
  };
  auto addSides = [&](const std::string& as, pugi::xml_node root, bool layers) {
    addSide(as, root, layers, "");
    auto back = root.attribute("back");
    if (!back) return;
    auto view = root.attribute("view");
    (view ? view : root.append_attribute("view")).set_value(back.value());
    RemoveParts(root, [](pugi::xml_node part) { return part.attribute("front").as_bool(); });
    addSide(as, root, layers, "_back");
  };
  pugi::xml_node root = document.document_element();
  const auto hues = Split(root.attribute("looks").value(), ' ', false);
  const auto trims = Split(root.attribute("trims").value(), ' ', false);
  if (hues.empty()) return addSides(name, root, true), all;
  for (size_t i = 0; i < hues.size(); ++i) {
    pugi::xml_document one;
    one.reset(document);
    pugi::xml_node parts = one.document_element();
    RemoveParts(parts, [&](pugi::xml_node part) {
      auto own = Split(part.attribute("look").value(), ' ', false);
      return !own.empty() && std::find(own.begin(), own.end(), std::to_string(i + 1)) == own.end();
    });
    for (auto part : parts.children()) {
      auto hue = part.attribute("hue");
      std::string_view wanted = hue.value();
      if (wanted == "look") hue.set_value(std::string(hues[i]).c_str());
      if (wanted == "trim" && !trims.empty()) hue.set_value(std::string(trims[std::min(i, trims.size() - 1)]).c_str());
    }
    addSides(Format("{0}_{1}", name, i + 1), parts, i == 0);
  }
  return all;
}
