#include "decoration/map/ground.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/data/random.h"
#include "engine/draw/mesh.h"
#include "ui/quality_mgr.h"

using namespace engine;

GAME_COMPONENT(MapGround);

namespace {

constexpr Color kGrassFar = Color::Hex(0xA9DE55), kGrassNear = Color::Hex(0x7CC63A), kMeadow = Color::Hex(0xC3EC6C);
constexpr Color kStreet = Color::Hex(0xB7B3D6), kStreetNear = Color::Hex(0xA39ECB), kKerb = Color::Hex(0xFFF2D9);
constexpr Color kSide = Color::Hex(0xC79A66), kSideNear = Color::Hex(0xA9764A), kEdge = Color::Hex(0x7A5230);
constexpr Color kBeach = Color::Hex(0xF3DFA6), kShallow = Color::Hex(0x7FE0EA), kDeep = Color::Hex(0x35A8FA);
constexpr Color kFoam{1, 1, 1, 0.75f};
constexpr float kHigh = 0.26f;  // height of the terraces above the streets

Color Mix(Color a, Color b, float part) { return a * (1 - part) + b * part; }

}  // namespace

bool MapGround::OnTerrace(Vec2 p) { return std::abs(p.x) / kTerrace.x + std::abs(p.y) / kTerrace.y <= 1; }
bool MapGround::OnIsland(Vec2 p) { return Vec2{p.x / kTerrace.x, p.y / kTerrace.y}.Length() <= 1; }

MapGround::Outline MapGround::Lozenge(Vec2 middle, Vec2 half, float round) {
  constexpr int kSteps = 6;
  const Vec2 corners[4]{{half.x, 0}, {0, half.y}, {-half.x, 0}, {0, -half.y}};
  Outline outline;
  for (int i = 0; i < 4; ++i) {
    Vec2 at = corners[i], before = corners[(i + 3) % 4], after = corners[(i + 1) % 4];
    Vec2 from = at + (before - at) * round, to = at + (after - at) * round;
    for (int k = 0; k <= kSteps; ++k) {
      float t = float(k) / kSteps, u = 1 - t;
      outline.push_back(middle + from * (u * u) + at * (2 * u * t) + to * (t * t));
    }
  }
  return outline;
}

MapGround::Outline MapGround::Spot(Vec2 middle, float size) {
  Outline spot;
  for (int k = 0; k < 16; ++k) {
    float around = float(k) * 2 * std::numbers::pi_v<float> / 16;
    spot.push_back(middle + Vec2{std::cos(around), std::sin(around) * 0.52f} * size);
  }
  return spot;
}

MapGround::Outline MapGround::Shore(Vec2 middle, Vec2 half) {
  Outline shore;
  for (int k = 0; k < 48; ++k) {
    float around = float(k) * 2 * std::numbers::pi_v<float> / 48;
    float out = 1 + 0.025f * std::sin(around * 5 + 1) + 0.018f * std::sin(around * 9);
    shore.push_back(middle + Vec2{std::cos(around) * half.x, std::sin(around) * half.y} * out);
  }
  return shore;
}

void MapGround::Fill(const Outline& outline, Color top, Color bottom, float feather) {
  const size_t count = outline.size();
  const bool solid = top.a >= 1 && bottom.a >= 1;
  Vec2 middle;
  float low = 1e9f, high = -1e9f;
  for (Vec2 p : outline) middle += p / float(count), low = std::min(low, p.y), high = std::max(high, p.y);
  auto add = [&](Vec2 at, float alpha) {
    float part = high > low ? std::clamp((high - at.y) / (high - low), 0.f, 1.f) : 0;
    Color color = Mix(top, bottom, part);
    return mesh_.Corner(at, color.WithAlpha(color.a * alpha));
  };
  mesh_.NextLayer();
  const uint32_t first = add(middle, 1);
  for (Vec2 p : outline) {
    Vec2 out = p - middle;
    float length = std::max(out.Length(), 0.001f);
    add(p - out * std::min(feather / length, 1.f), 1);
    add(p + out * (feather / length), 0);
  }
  for (uint32_t i = 0; i < count; ++i) {
    const uint32_t inner = first + 1 + i * 2, next = first + 1 + (i + 1) % uint32_t(count) * 2;
    mesh_.Triangle(first, inner, next, solid);
    mesh_.Triangle(inner, inner + 1, next + 1, false);
    mesh_.Triangle(inner, next + 1, next, false);
  }
}

void MapGround::Line(Vec2 from, Vec2 to, float width, Color color) {
  Vec2 along = to - from;
  Vec2 side = Vec2{-along.y, along.x} * (width / 2 / std::max(along.Length(), 0.001f));
  constexpr float kSoft = 0.012f;
  const float soft = 1 + kSoft / (width / 2);
  mesh_.NextLayer();
  uint32_t last = 0;
  for (Vec2 end : {from, to})
    for (auto [part, alpha] : {std::pair(-soft, 0.f), {-1 / soft, color.a}, {1 / soft, color.a}, {soft, 0}})
      last = mesh_.Corner(end + side * part, color.WithAlpha(alpha));
  for (uint32_t i = last - 7; i < last - 4; ++i) {
    mesh_.Triangle(i, i + 1, i + 5, false);
    mesh_.Triangle(i, i + 5, i + 4, false);
  }
}

// Draws the streets between the terraces, with dashes in the middle.
void MapGround::Streets(const std::vector<Terrace>& terraces) {
  for (auto& t : terraces) Fill(Lozenge(t.middle, kLand * 1.11f, 0.06f), kKerb, kKerb);
  for (auto& t : terraces) Fill(Lozenge(t.middle, kLand * 1.085f, 0.06f), kStreet, kStreetNear);
  for (auto& t : terraces)
    for (auto [x, y] : {std::pair(1.f, 1.f), {-1.f, 1.f}, {1.f, -1.f}, {-1.f, -1.f}}) {
      constexpr int kDashes = 9;
      Vec2 from = t.middle + Vec2{kLand.x * x, -kHigh / 2}, to = t.middle + Vec2{0, kLand.y * y - kHigh / 2};
      for (int i = 1; i < kDashes - 1; ++i)
        Line(from + (to - from) * ((float(i) + 0.25f) / kDashes), from + (to - from) * ((float(i) + 0.75f) / kDashes),
             0.07f, kKerb.WithAlpha(0.9f));
    }
}

void MapGround::Build(const Terrace& t) {
  const Vec2 down{0, -kHigh};
  Fill(Lozenge(t.middle + down * 1.7f, kTerrace * 1.01f, 0.07f), kEdge.WithAlpha(0.28f), kEdge.WithAlpha(0.28f), 0.12f);
  Fill(Lozenge(t.middle + down, kTerrace * 1.008f, 0.07f), kEdge, kEdge);
  Fill(Lozenge(t.middle + down, kTerrace, 0.07f), kSide, kSideNear);
  Fill(Lozenge(t.middle, kTerrace * 1.004f, 0.07f), kEdge, kEdge);
  Fill(Lozenge(t.middle, kTerrace * 0.996f, 0.07f), Mix(t.color, kSide, 0.42f), Mix(t.color, kSide, 0.3f));
  Fill(Lozenge(t.middle, kTerrace * 0.965f, 0.07f), kGrassFar, kGrassNear);
  if (!t.open) return;
  // The paving, which leaves a lawn along the edge.
  const Vec2 inner = kTerrace * 0.87f;
  Fill(Lozenge(t.middle, inner * 1.022f, 0.08f), Mix(t.color, kSide, 0.5f), Mix(t.color, kSide, 0.5f));
  Fill(Lozenge(t.middle, inner, 0.08f), Mix(t.color, {1, 1, 1}, 0.2f), t.color);
  // The joints between the slabs: lines parallel to the edges that end a little before them.
  constexpr int kSlabs = 10;
  const Color joint = Mix(t.color, kSide, 0.4f).WithAlpha(0.55f);
  for (int i = 1; i < kSlabs; ++i) {
    float k = float(i) / kSlabs, end = 0.985f;
    for (float side : {1.f, -1.f}) {
      Vec2 from{-inner.x * (1 - k) * side, -inner.y * k}, to{inner.x * k * side, inner.y * (1 - k)};
      Vec2 middle = (from + to) / 2;
      Line(t.middle + middle + (from - middle) * end, t.middle + middle + (to - middle) * end, 0.035f, joint);
    }
  }
}

void MapGround::Flood(const Terrace& island) {
  const Vec2 at = island.middle, down{0, -0.18f};
  Fill(Shore(at, kLake), kBeach, Mix(kBeach, kSide, 0.25f), 0.12f);
  Fill(Shore(at, kLake * 0.95f), kDeep, Mix(kDeep, kShallow, 0.35f), 0.2f);
  const Vec2 ground = kTerrace * 0.9f;
  Fill(Shore(at + down, ground * 1.2f), kShallow, kShallow, 0.7f);
  Fill(Shore(at + down, ground * 1.055f), kFoam, kFoam, 0.1f);
  Fill(Shore(at + down, ground * 1.02f), Mix(island.color, kSide, 0.45f), Mix(island.color, kSide, 0.6f));
  Fill(Shore(at, ground), Mix(island.color, {1, 1, 1}, 0.45f), island.color);
  if (QualityMgr::Level >= QualityMgr::QualityLevel::Medium) return;  // those devices show moving water
  Random chance(uint64_t(at.x * 10 + at.y * 100 + 5000));
  for (int i = 0; i < 16; ++i) {  // waves
    float around = chance.Range(0.f, 6.28f);
    Vec2 wave = at + Vec2{std::cos(around) * kLake.x, std::sin(around) * kLake.y} * chance.Range(0.84f, 0.9f);
    float half = chance.Range(0.2f, 0.45f);
    Line(wave - Vec2{half, 0}, wave + Vec2{half, 0}, 0.05f, kFoam.WithAlpha(0.6f));
  }
}

void MapGround::Draw(Rect land, const std::vector<Terrace>& terraces, const std::vector<Terrace>& islands) {
  land_ = land;
  mesh_.Clear();
  const Vec2 low{land.x, land.y}, high{land.x + land.width, land.y + land.height};
  Fill({low, {high.x, low.y}, high, {low.x, high.y}}, kGrassFar, kGrassNear, 0);
  Random chance(7);
  for (int i = 0; i < 90; ++i) {  // lighter spots in the meadow
    Vec2 at{low.x + land.width * chance.Range(0.f, 1.f), low.y + land.height * chance.Range(0.f, 1.f)};
    float size = chance.Range(0.8f, 3.f);
    Fill(Spot(at, size), kMeadow.WithAlpha(0.32f), kMeadow.WithAlpha(0.22f), size * 0.45f);
  }
  for (auto& island : islands) Flood(island);
  Streets(terraces);
  for (auto& terrace : terraces) Build(terrace);
}

Bounds MapGround::WorldBounds() const {
  return {{land_.x + land_.width / 2, land_.y + land_.height / 2, 0}, {land_.width / 2, land_.height / 2, 0}};
}
void MapGround::AddMeshes(MeshPass& pass) { pass.Add(mesh_); }
