#include "engine/draw/solid.h"

#include <algorithm>
#include <array>
#include <numbers>
#include <tuple>

#include "engine/data/numbers.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/scene/xml_settings.h"

namespace engine {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;

// Details smaller than this have a thin outline.
constexpr float kDetail = 0.4f;
constexpr float kWide = 0.84f;  // from this radius on, round things need more corners to look round

class Builder {
 public:
  Builder(MeshShape& mesh, float fineness) : mesh_(mesh), fine_(fineness) {}

  void Add(pugi::xml_node part) {
    std::string_view kind = part.name();
    part_ = part;
    hue_ = float(HueRow(part.attribute("hue").value()));
    at_ = Read3("at", {});
    turn_ = Quat::Euler(Read3("turn", {}));
    if (kind == "Puff") return Puff(Read3("size", {1, 1, 1}), part.attribute("shape").value(), {});
    if (kind == "Lathe") return Lathe();
    if (kind == "Tube") return part.attribute("ring") ? Ring() : Tube(Points("line"), ReadNumber(part, "r", 0.1f), 8);
    if (kind == "Box") return Box(Read3("size", {1, 1, 1}), ReadNumber(part, "round", 0.1f));
    if (kind == "Dots") return Dots();
    if (kind == "Strands") return Strands();
    if (kind == "Arms") return Arms();
    if (kind == "Mesh") return Triangles();
    Log(Format("no part of solids is called {0}", kind));
    valid_ = false;
  }
  bool IsValid() const { return valid_; }
  void FindSharpEdges() {
    auto& all = mesh_.corners;
    std::ranges::sort(modelled_, {}, [&](uint16_t i) { return std::tuple(all[i].at.x, all[i].at.y, all[i].at.z); });
    for (auto from = modelled_.begin(), to = from; from != modelled_.end(); from = to) {
      Vec3 sum;
      for (; to != modelled_.end() && all[*to].at == all[*from].at; ++to) sum += all[*to].normal;
      // Longer at sharper edges, so that the outline is equally far from each side.
      const auto count = float(to - from);
      const Vec3 way = sum * (count / std::max(Dot(sum, sum), count * count / 4));
      if (count > 1) std::for_each(from, to, [&](uint16_t i) { mesh_.sharp.emplace_back(i, way); });
    }
  }

 private:
  std::vector<float> Numbers(const char* name) const {
    std::vector<float> numbers;
    for (auto word : Split(part_.attribute(name).value(), ' ', false))
      if (float v = 0; ParseNumber(word, v)) numbers.push_back(v);
    return numbers;
  }
  Vec3 Read3(const char* name, Vec3 otherwise) const {
    ReadAttribute(part_, name, otherwise);
    return otherwise;
  }
  std::vector<Vec3> Points(const char* name) const {
    auto n = Numbers(name);
    std::vector<Vec3> points;
    for (size_t i = 0; i + 2 < n.size(); i += 3) points.push_back({n[i], n[i + 1], n[i + 2]});
    return points;
  }
  static int Count(double wanted) { return std::clamp(ToInteger<int>(wanted), 0, 100); }
  int Count() const { return Count(double(ReadNumber(part_, "count"))); }
  int Fine(int steps, int least) const { return std::max(int(std::lround(float(steps) * fine_)), least); }
  Vec3 Place(Vec3 p) const { return turn_ * p + at_; }

  // Adds a grid of corners. Each row is a ring; if `closed` is set, the last row is also joined to the first. Normals
  // are averaged, so that outlines have no gaps.
  template <class F>
  void Net(int rows, int columns, bool closed, bool detail, F corner) {
    size_t first = mesh_.corners.size(), firstTriangle = mesh_.triangles.size();
    if (first + size_t(rows * columns) > 65000) return Log("a solid has too many corners");
    for (int r = 0; r < rows; ++r)
      for (int c = 0; c < columns; ++c) mesh_.corners.push_back({corner(r, c), {}, hue_ + (detail ? 0.5f : 0)});
    Vec3 middle;
    for (size_t i = first; i < mesh_.corners.size(); ++i) middle += mesh_.corners[i].at / float(rows * columns);
    auto index = [&](int r, int c) { return uint16_t(first + size_t(r % rows * columns + c % columns)); };
    for (int r = 0; r < (closed ? rows : rows - 1); ++r)
      for (int c = 0; c < columns; ++c)
        for (uint16_t i :
             {index(r, c), index(r + 1, c + 1), index(r, c + 1), index(r, c), index(r + 1, c), index(r + 1, c + 1)})
          mesh_.triangles.push_back(i);
    auto at = [&](size_t i) { return mesh_.corners[mesh_.triangles[i]].at; };
    float volume = 0;
    for (size_t i = firstTriangle; i < mesh_.triangles.size(); i += 3)
      volume += Dot(at(i) - middle, Cross(at(i + 1) - middle, at(i + 2) - middle));
    for (size_t i = firstTriangle; i < mesh_.triangles.size(); i += 3) {
      if (volume < 0) std::swap(mesh_.triangles[i + 1], mesh_.triangles[i + 2]);
      Vec3 normal = Cross(at(i + 1) - at(i), at(i + 2) - at(i));
      for (size_t k = 0; k < 3; ++k) mesh_.corners[mesh_.triangles[i + k]].normal += normal;
    }
    DropFlat(firstTriangle);
    if (!closed)
      for (int r : {0, rows - 1}) ShareNormals(index(r, 0), columns);
    for (size_t i = first; i < mesh_.corners.size(); ++i) mesh_.corners[i].normal = Normalized(mesh_.corners[i].normal);
  }
  // Drops triangles without an area. Where a row shrinks to a point, every second one is like that.
  void DropFlat(size_t from) {
    auto& all = mesh_.triangles;
    size_t kept = from;
    for (size_t i = from; i < all.size(); i += 3) {
      auto at = [&](size_t k) { return mesh_.corners[all[i + k]].at; };
      if (at(0) == at(1) || at(1) == at(2) || at(2) == at(0)) continue;
      for (size_t k = 0; k < 3; ++k) all[kept + k] = all[i + k];
      kept += 3;
    }
    all.resize(kept);
  }
  // Gives all corners of an end row the same normal if they lie at one point.
  void ShareNormals(size_t first, int columns) {
    auto begin = mesh_.corners.begin() + ptrdiff_t(first), end = begin + columns;
    if ((begin->at - (begin + columns / 2)->at).Length() > 0.003f) return;
    Vec3 sum;
    for (auto c = begin; c != end; ++c) sum += c->normal;
    for (auto c = begin; c != end; ++c) c->normal = sum;
  }

  static float Points(std::string_view shape) {  // how many points a star or flower has
    float count = 5;
    auto digits = shape.find_first_of("0123456789");
    if (digits != shape.npos) ParseNumber(shape.substr(digits), count);
    return count;
  }
  // In rough forms, each point of a star gets the same number of columns, so that all look alike.
  int ShapeColumns(std::string_view shape, int columns) const {
    if (fine_ >= 1 || shape == "heart") return Fine(columns, 12);
    int points = std::clamp(ToInteger<int>(double(Points(shape))), 1, 20);
    return points * (points < 6 ? 4 : fine_ > 0.6f ? 3 : 2);
  }
  static float Rim(std::string_view shape, float angle) {  // the radius by angle
    float count = Points(shape);
    if (shape.starts_with("star")) return 0.66f + 0.34f * std::pow(0.5f + 0.5f * std::cos(count * angle), 1.3f);
    if (shape.starts_with("flower")) return 0.82f + 0.18f * std::pow(std::abs(std::cos(count * angle / 2)), 0.7f);
    if (shape == "heart")
      return 0.84f - 0.08f * std::cos(2 * angle) + 0.125f * std::cos(3 * angle) + 0.045f * std::cos(5 * angle);
    return 1;
  }
  void Puff(Vec3 size, std::string_view shape, Vec3 offset) {
    float big = std::max({size.x, size.y, size.z});
    struct {
      int columns, rows;
    } net{24, 13};
    if (!shape.empty())
      net = big < kDetail ? decltype(net){20, 5} : decltype(net){30, 7};
    else if (big < 0.1f)
      net = {5, 4};
    else if (big < 0.35f)
      net = {10, 6};
    else if (big < 0.6f)
      net = {14, 8};
    else if (big < 0.75f)
      net = {20, 12};
    net = {shape.empty() ? Fine(net.columns, 4) : ShapeColumns(shape, net.columns), Fine(net.rows - 1, 2) + 1};
    Net(net.rows, net.columns, false, big < kDetail, [&](int r, int c) {
      float up = (float(r) / float(net.rows - 1) - 0.5f) * kPi, around = float(c) * 2 * kPi / float(net.columns);
      float rim = Rim(shape, around) * std::cos(up);
      return Place(Vec3{size.x * rim * std::sin(around), size.y * std::sin(up), size.z * rim * std::cos(around)} +
                   offset);
    });
  }
  // A smooth curve through all points, which reaches the point i at t = i.
  static Vec3 Along(const std::vector<Vec3>& p, float t) {
    int last = int(p.size()) - 1, i = std::min(int(t), last - 1);
    auto at = [&](int k) { return p[size_t(std::clamp(k, 0, last))]; };
    return CatmullRom(at(i - 1), at(i), at(i + 1), at(i + 2), t - float(i));
  }
  void Lathe() {
    auto n = Numbers("points");
    std::vector<Vec3> profile;
    for (size_t i = 0; i + 1 < n.size(); i += 2) profile.push_back({n[i], n[i + 1], 0});
    if (profile.size() < 2) return;
    std::string_view shape = part_.attribute("shape").value();
    float widest = 0;
    for (Vec3 p : profile) widest = std::max(widest, p.x);
    const int columns = shape.empty() ? Fine(widest < kWide ? 20 : 28, 8) : ShapeColumns(shape, 24), steps = Fine(2, 1),
              rows = int(profile.size() - 1) * steps + 1;
    Net(rows, columns, false, false, [&](int r, int c) {
      Vec3 p = Along(profile, float(r) / float(steps));
      float radius = r == 0 || r == rows - 1 ? 0 : std::max(p.x, 0.f), around = float(c) * 2 * kPi / float(columns);
      radius *= Rim(shape, around);
      return Place({radius * std::sin(around), p.y, radius * std::cos(around)});
    });
  }
  void Tube(const std::vector<Vec3>& line, float radius, int columns) {
    if (line.size() < 2) return;
    columns = Fine(columns, radius < 0.08f ? 4 : 5);
    const int round = radius < 0.08f ? 1 : radius < 0.18f ? 2 : 3;  // steps of each round end
    const int pieces = line.size() == 2 ? 1 : int(line.size() - 1) * Fine(3, 2), cap = Fine(round, 1),
              rows = pieces + 1 + 2 * cap;
    float end = float(line.size() - 1);
    Net(rows, columns, false, radius < 0.12f, [&](int r, int c) {
      float t = std::clamp(float(r - cap) / float(pieces), 0.f, 1.f) * end, width = radius, beyond = 0;
      if (int into = r < cap ? cap - r : r > pieces + cap ? r - pieces - cap : 0) {
        float bend = float(into) * kPi / 2 / float(cap);
        width = radius * std::cos(bend);
        beyond = radius * std::sin(bend) * (r < cap ? -1.f : 1.f);
      }
      Vec3 ahead = Normalized(Along(line, std::min(t + 0.05f, end)) - Along(line, std::max(0.f, t - 0.05f)));
      Vec3 side = Normalized(Cross(ahead, std::abs(ahead.z) < 0.9f ? Vec3{0, 0, 1} : Vec3{1, 0, 0}));
      Vec3 up = Cross(side, ahead);
      float around = float(c) * 2 * kPi / float(columns);
      return Place(Along(line, t) + ahead * beyond + side * (width * std::cos(around)) +
                   up * (width * std::sin(around)));
    });
  }
  void Ring() {
    const float ring = ReadNumber(part_, "ring"), radius = ReadNumber(part_, "r", 0.2f);
    const float flat = ReadNumber(part_, "flat", 1);
    auto wave = Numbers("wave");
    const int columns = radius < 0.12f ? Fine(5, 4) : Fine(9, 6), rows = Fine(ring < 0.36f   ? 14
                                                                              : ring < 0.6f  ? 24
                                                                              : ring < kWide ? 30
                                                                                             : 38,
                                                                              8);
    Net(rows, columns, true, false, [&](int r, int c) {
      float along = float(-r) * 2 * kPi / float(rows), around = float(c) * 2 * kPi / float(columns), thick = radius;
      if (wave.size() == 2)
        thick += (std::sin(around) < 0.3f ? 1.f : 0.2f) * wave[0] * std::sin(wave[1] * along) -
                 (std::sin(around) < -0.5f ? 0.2f : 0);
      float out = ring + thick * std::cos(around);
      return Place({out * std::sin(along), thick * flat * std::sin(around), out * std::cos(along)});
    });
  }
  // A box with rounded edges: a ball whose quarters are pulled apart.
  void Box(Vec3 size, float round) {
    Vec3 half = size / 2;
    round = std::min({round, half.x, half.y, half.z});
    // levels: rows of a rounded edge, above and below; quarter: columns of a rounded corner.
    const int levels = fine_ < 0.6f ? 2 : 3, quarter = fine_ < 1 ? Fine(4, 2) : 4;
    const int rows = 2 * levels + 2, columns = 4 * quarter;
    auto normal = [&](int r, int c) -> Vec3 {
      if (r == 0 || r == rows - 1) return {0, r ? 1.f : -1.f, 0};
      const int level = r - 1;  // the first `levels` are at the bottom, as many at the top
      float up = float(level < levels ? level - levels + 1 : level - levels) * kPi / 2 / float(levels - 1);
      float around = (float(c / quarter) + float(c % quarter) / float(quarter - 1)) * kPi / 2;
      return {std::cos(up) * std::sin(around), std::sin(up), std::cos(up) * std::cos(around)};
    };
    size_t first = mesh_.corners.size();
    Net(rows, columns, false, std::max({half.x, half.y, half.z}) < kDetail / 2, [&](int r, int c) {
      if (r == 0 || r == rows - 1) return Place({0, r ? half.y : -half.y, 0});
      const int side = c / quarter;
      Vec3 p = normal(r, c) * round;
      p.x += (half.x - round) * (side < 2 ? 1.f : -1.f);
      p.z += (half.z - round) * (side == 0 || side == 3 ? 1.f : -1.f);
      p.y += (half.y - round) * (r < rows / 2 ? -1.f : 1.f);
      return Place(p);
    });
    // Averaged normals would make the triangles of its flat sides visible.
    for (size_t i = first; i < mesh_.corners.size(); ++i)
      mesh_.corners[i].normal = turn_ * normal(int(i - first) / columns, int(i - first) % columns);
  }
  void Dots() {
    auto ring = Numbers("ring");
    if (ring.size() < 3) return;
    Vec3 size = Read3("size", {0.06f, 0.06f, 0.06f});
    for (int i = 0; i < Count(ring[2]); ++i) {
      float around = (float(i) + 0.5f) * 2 * kPi / ring[2];
      Puff(size, "", {ring[0] * std::sin(around), ring[1], ring[0] * std::cos(around)});
    }
  }
  void Strands() {
    std::vector<float> hues;
    for (auto name : Split(part_.attribute("hues").value(), ' ', false)) hues.push_back(float(HueRow(name)));
    const float ring = ReadNumber(part_, "ring"), height = ReadNumber(part_, "y");
    for (int i = 0; i < Count() && !hues.empty(); ++i) {
      hue_ = hues[size_t(i) % hues.size()];
      auto k = float(i);
      float around = k * 2.42f, out = ring + 0.2f * std::sin(k * 4.1f), lean = k * 1.7f;
      Vec3 at{out * std::sin(around), height - 1.1f * (out - ring) * (out - ring), out * std::cos(around)};
      Vec3 half{0.07f * std::cos(lean), 0, 0.07f * std::sin(lean)};
      Tube({at - half, at + half}, 0.05f, 5);
    }
  }
  void Arms() {
    int count = Count();
    const float radius = ReadNumber(part_, "r", 0.2f);
    for (int i = 0; i < count; ++i) {
      float around = (float(i) + 0.5f) * 2 * kPi / float(count), x = std::sin(around), z = std::cos(around);
      Tube({{x * 0.36f, -0.1f, z * 0.36f}, {x * 0.66f, -0.5f, z * 0.66f}, {x * 1.04f, -0.56f, z * 1.04f}}, radius, 10);
    }
  }
  void Triangles() {
    const auto corners = Points("corners");  // places and normals in turn
    float width = 0;
    for (size_t i = 0; i < corners.size(); i += 2) width = std::max(width, (corners[i] - corners[0]).Length());
    const auto level = std::ranges::count_if(kRougher, [this](float fineness) { return fine_ <= fineness; });
    std::vector<int> added(corners.size() / 2, -1);
    for (float corner : Numbers(Format("faces{0}", level).c_str())) {
      const auto i = size_t(std::max(corner, 0.f));
      if (i >= added.size() || mesh_.corners.size() > 65000) return Log("a solid's mesh is damaged or too large");
      if (added[i] < 0) {
        added[i] = int(mesh_.corners.size());
        modelled_.push_back(uint16_t(added[i]));
        mesh_.corners.push_back(
            {Place(corners[2 * i]), turn_ * corners[2 * i + 1], hue_ + (width < kDetail ? 0.5f : 0)});
      }
      mesh_.triangles.push_back(uint16_t(added[i]));
    }
  }

  MeshShape& mesh_;
  const float fine_;
  pugi::xml_node part_;
  float hue_ = 0;
  bool valid_ = true;
  Vec3 at_;
  Quat turn_;
  std::vector<uint16_t> modelled_;  // the corners of meshes
};

}  // namespace

int HueRow(std::string_view name) {
  auto at = std::find(kHues.begin(), kHues.end(), name);
  return at == kHues.end() ? 0 : int(at - kHues.begin());
}

std::vector<uint32_t> PalettePixels() {
  std::vector<uint32_t> pixels(size_t(kHueSteps * kHueRows), 0xFFFFFFFF);
  constexpr std::array<float, 5> kStops{0, 0.30f, 0.66f, 0.94f, 1.01f};
  for (size_t h = 0; h < kHues.size(); ++h) {
    std::array<Color, 5> colors;
    constexpr std::array<std::string_view, 5> kSteps{".line", ".shade", "", ".light", ".light"};
    for (size_t i = 0; i < colors.size(); ++i) ParseSetting(std::string(kHues[h]).append(kSteps[i]), colors[i]);
    // The light of "paint" is translucent, so that the white of the picture below shows through.
    if (kHues[h] == "paint")
      colors = {Color::Hex(0x6E5A66), Color::Hex(0xC9B8BE), Color::Hex(0xFFFFFF), Color::Hex(0xFFFFFF).WithAlpha(0.5f),
                Color::Hex(0xFFFFFF).WithAlpha(0.5f)};
    if (kHues[h] == "clear") colors.fill({0, 0, 0, 0});
    if (kHues[h] == "ink")
      colors = {Color::Hex(0x1C0A28), Color::Hex(0x2A1038), Color::Hex(0x3A1B4E), Color::Hex(0x8A6AA8),
                Color::Hex(0x8A6AA8)};
    if (kHues[h] == "floor")
      colors = {Color::Hex(0xB08A66), Color::Hex(0xD8B58A), Color::Hex(0xFFF2D9), Color::Hex(0xFFFEF8),
                Color::Hex(0xFFFEF8)};
    for (int i = 0; i < kHueSteps; ++i) {
      float t = float(i) / (kHueSteps - 1);
      size_t k = 0;
      while (t > kStops[k + 1]) ++k;
      pixels[h * kHueSteps + size_t(i)] =
          PackColor(Lerp(colors[k], colors[k + 1], (t - kStops[k]) / (kStops[k + 1] - kStops[k])));
    }
  }
  return pixels;
}

bool BuildSolid(std::string_view xml, MeshShape& mesh, float fineness) {
  pugi::xml_document document;
  if (!document.load_buffer(xml.data(), xml.size())) return false;
  Builder builder(mesh, fineness);
  for (auto part : document.document_element().children())
    if (part.type() == pugi::node_element) builder.Add(part);
  builder.FindSharpEdges();
  mesh.Measure();
  return builder.IsValid() && !mesh.triangles.empty();
}

}  // namespace engine
