/*
 * Redraws the sprites of a node's renderers into shared textures and points the renderers at the
 * copies. Replace sorts usable sprites into the sharp or the smooth atlas of a pair. There AddTest
 * queues renderers whose picture is known, while AddToAtlas records new pictures and closes a
 * batch that grows too large. GenerateLast draws the pictures that have no copy yet through a
 * temporary camera, then swaps the sprites of the queued renderers. It has to follow the last
 * Replace to close the final batch, and ClearTemp has to come later, because it drops the queue.
 */
#include "assets/helpers/reserved/runtime_atlas.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <set>

#include "core/debug_util.h"
#include "core/settings/settings.h"
#include "engine/data/sort.h"
#include "engine/draw/render_target.h"
#include "engine/draw/renderer.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"
#include "engine/scene/layers.h"
#include "ui/quality_mgr.h"

using namespace engine;

namespace {

constexpr int32_t kMost = 2147483647, kPadding = 2;
constexpr std::string_view kLeftAlone[] = {"shadow", "42", "102_5-2_05_15", "SummerDay_1020265_23"};
constexpr std::string_view kShortOfMemory[] = {"Redmi S2",
                                               "Redmi Y2",
                                               "Redmi 8A",
                                               "Redmi 7A",
                                               "moto g(5)",
                                               "Moto G (5S)",
                                               "Moto G (5) Plus",
                                               "moto g(6)",
                                               "Moto Z Play Droid",
                                               "moto g(7)",
                                               "Moto Z (2) Play",
                                               "Moto Z Play",
                                               "REVVLRY",
                                               "XT1799-2",
                                               "moto e5 plus",
                                               "Moto G (5th Gen)",
                                               "SM-J610FN",
                                               "Galaxy J4",
                                               "Galaxy A6+",
                                               "Galaxy J8",
                                               "LG Stylo 4",
                                               "LG Q7+",
                                               "L-03K",
                                               "Q8",
                                               "QStylus",
                                               "LG Q6",
                                               "DM-01K",
                                               "LG Stylus2 Plus",
                                               "HUAWEI MAR-LX2",
                                               "HUAWEI STK-L22",
                                               "vsmart",
                                               "VIBE K6 Power",
                                               "Aquaris V",
                                               "honor 6A Pro",
                                               "Y7"};

struct PointFilterNames {
  std::vector<std::string> PointFilterSprites;
};
// Copies the names from the settings on the first call and keeps them for the rest of the run, so
// later changes of the settings have no effect here.
bool StaysSharp(const std::string& name) {
  static const std::set<std::string> names = [] {
    auto& list = SettingsOf<PointFilterNames>("RuntimeAtlasManager").PointFilterSprites;
    return std::set<std::string>(list.begin(), list.end());
  }();
  return names.contains(name);
}

Vec2 PixelsOf(const Sprite& sprite) {
  return {std::round(sprite.uv.width * float(sprite.texture->Width())),
          std::round(sprite.uv.height * float(sprite.texture->Height()))};
}
// Places the areas side by side in rows, the highest first. Returns false if they don't fit.
bool Pack(std::vector<Rect>& areas, float width, float height) {
  // Sorts indices instead of the areas themselves, because areas[i] has to stay with pictures[i]
  // in Draw and Sheet.
  std::vector<size_t> order(areas.size());
  std::iota(order.begin(), order.end(), size_t(0));
  StableSort(order, [&](size_t a, size_t b) { return areas[a].height > areas[b].height; });
  float x = 0, y = 0, row = 0;
  // Areas of 40x30, 30x20 and 20x10 in a width of 64: the first goes to (0, 0). The second would
  // end at 72, so a new row starts at y = 30 + 2, and the third follows at (32, 32).
  for (size_t i : order) {
    Rect& area = areas[i];
    if (x + area.width > width) x = 0, y += row + kPadding, row = 0;
    if (area.width > width || y + area.height > height) return false;
    area.x = x, area.y = y;
    x += area.width + kPadding;
    row = std::max(row, area.height);
  }
  return true;
}

struct Sheet : Drawable {
  const std::vector<std::shared_ptr<const Sprite>>* pictures = nullptr;
  const std::vector<Rect>* areas = nullptr;
  void Paint(Painter& painter) override {
    for (size_t i = 0; i < areas->size(); ++i) {
      const Sprite& sprite = *(*pictures)[i];
      const Rect &to = (*areas)[i], &uv = sprite.uv;
      DrawState state;
      state.texture = sprite.texture.get();
      painter.Quad(state, {{{to.x, to.y, 0}, {uv.x, uv.y}},
                           {{to.x, to.Top(), 0}, {uv.x, uv.Top()}},
                           {{to.Right(), to.Top(), 0}, {uv.Right(), uv.Top()}},
                           {{to.Right(), to.y, 0}, {uv.Right(), uv.y}}});
    }
  }
};

}  // namespace

bool DeviceCheck::GraphicMemeryLeak() {
  return std::any_of(std::begin(kShortOfMemory), std::end(kShortOfMemory),
                     [](auto model) { return Platform::Get().model.find(model) != std::string::npos; });
}

// {4096, 2} becomes {2048, 1}; a limit of 2048 and a single texture stay as they are.
void RuntimeAtlas::RuntimeTextureSetting::HalfSelf() {
  if (maxSize != 2048) maxSize /= 2;
  if (textureCount > 1) --textureCount;
}
RuntimeAtlas::RuntimeAtlas(bool usePointFilter, int32_t totalSize, int32_t maxSize, int32_t maxCount)
    : usePointFilter_(usePointFilter), totalSize_(totalSize) {
  constexpr RuntimeTextureSetting kByLevel[] = {{2048, 2}, {4096, 1}, {4096, 2}, {8192, 1}, {8192, 1}};
  setting_ = kByLevel[size_t(QualityMgr::Level)];
  // The stricter limit wins: at level 0 a request for 512 and one texture turns {2048, 2} into
  // {512, 1}.
  setting_ = {std::min(setting_.maxSize, maxSize), std::min(setting_.textureCount, maxCount)};
  if (DeviceCheck::GraphicMemeryLeak()) setting_.HalfSelf();
}

// A picture counts as known as soon as AddToAtlas has recorded it, even before its copy exists, so
// a picture shared by many renderers takes up space only once.
bool RuntimeAtlas::AddTest(Ref<SpriteRenderer> render) {
  if (!known_.contains(*render->sprite)) return true;
  pending_.push_back(render);
  return false;
}
// With a totalSize of 68'054'533 and two textures, the first batch is closed when the next picture
// would bring it to 34'027'266 pixels or more. With one texture no batch is closed here.
void RuntimeAtlas::AddToAtlas(Ref<SpriteRenderer> render, bool needPhysicsShape) {
  Vec2 size = PixelsOf(**render->sprite);
  auto area = int64_t(size.x * size.y);
  // The last texture takes everything that is left.
  if (area + pendingSize_ >= totalSize_ / setting_.textureCount && textureIndex_ < setting_.textureCount - 1)
    GenerateLast();
  // Recorded only after the full batch is closed; otherwise GenerateLast would draw this picture
  // into that batch too.
  known_[*render->sprite].shape = needPhysicsShape;
  pending_.push_back(render);
  pendingSize_ += area;
}
void RuntimeAtlas::GenerateLast() {
  std::vector<Picture> fresh;
  for (auto& [picture, known] : known_)
    if (!known.copy) fresh.push_back(picture);
  if (!fresh.empty()) Draw(fresh);
  // Each renderer is looked up by the sprite it shows now. If it is null, shows a sprite that
  // isn't known, or Draw made no copy, it is left as it is.
  for (auto& render : pending_)
    if (auto known = render ? known_.find(*render->sprite) : known_.end(); known != known_.end() && known->second.copy)
      render->sprite = known->second.copy;
  pending_.clear();
  pendingSize_ = 0;
  ++textureIndex_;
}
// The textures stay in TextureList, and sprites already swapped aren't touched. Renderers still
// waiting are dropped and keep their original sprites.
void RuntimeAtlas::ClearTemp() {
  known_.clear();
  pending_.clear();
  pendingSize_ = 0;
  textureIndex_ = 0;
}

void RuntimeAtlas::Draw(const std::vector<Picture>& pictures) {
  // Without a copy the pictures still count as undrawn in known_, so the next GenerateLast tries
  // them again.
  if (!Renderer::IsOpen()) return;
  // Use the smallest square texture that holds all pictures. If even the largest is too small, shrink the pictures.
  const float most = float(setting_.maxSize);
  float side = std::min(64.f, most), scale = 1;
  std::vector<Rect> areas(pictures.size());
  auto fits = [&] {
    for (size_t i = 0; i < pictures.size(); ++i) {
      Vec2 size = PixelsOf(*pictures[i]) * scale;
      areas[i] = {0, 0, std::max(std::floor(size.x), 1.f), std::max(std::floor(size.y), 1.f)};
    }
    return Pack(areas, side, side);
  };
  // Each try packs all pictures anew. The side doubles from 64 up to the limit, then the scale
  // falls to 0.9, 0.81 and so on; below 0.01 Draw gives up and no copies are made.
  while (!fits())
    if (side < most)
      side = std::min(side * 2, most);
    else if ((scale *= 0.9f) < 0.01f)
      return DebugUtil::LogError("the pictures don't fit into an atlas: using the default picture");

  auto target = RenderTarget::Make(int(side), int(side), false);
  if (usePointFilter_) target->Picture()->KeepPixels();
  auto place = Node::Make("RuntimeAtlas");
  place->SetLayer(kPictureLayer);
  // With half the side as half_height, one unit is one pixel, and from the centre the camera sees
  // exactly 0 to side, the range that Pack uses.
  place->SetPosition({side / 2, side / 2, -10});
  auto camera = place->Add<Camera>();
  camera->layers = int32_t(1u << kPictureLayer);
  camera->half_height = side / 2;
  camera->background = Color{0, 0, 0, 0};
  camera->target = target;
  auto sheet = place->Add<Sheet>();
  sheet->pictures = &pictures;
  sheet->areas = &areas;
  Renderer::DrawCamera(*camera);
  // Destroyed at once and not at the end of the frame, because the sheet points to areas, which
  // ends with this call.
  DestroyNow(place);

  TextureList.push_back(target);
  for (size_t i = 0; i < pictures.size(); ++i) {
    auto copy = std::make_shared<Sprite>(*pictures[i]);
    copy->name = "RT_" + copy->name;
    copy->texture = target->Picture();
    // Back from pixels to fractions: an area at x = 256 with a width of 128 on a side of 1024 gets
    // 0.25 and 0.125.
    copy->uv = {areas[i].x / side, areas[i].y / side, areas[i].width / side, areas[i].height / side};
    if (!known_[pictures[i]].shape) copy->outlines.clear();
    known_[pictures[i]].copy = copy;
  }
}

RuntimeAtlasManager::Pair* RuntimeAtlasManager::Find(bool useOneAtlas, int32_t worldId) {
  auto found = atlases_.find(useOneAtlas ? ONE_SINGLE_ATLAS_ID : worldId);
  return found == atlases_.end() ? nullptr : &found->second;
}
void RuntimeAtlasManager::Replace(bool useOneAtlas, int32_t worldId, Ref<Node> obj, bool needPhysicsShape) {
  if (!obj) return;
  constexpr int32_t kSharpSides[] = {512, 512, 1024, 2048, 8192};  // by QualityMgr::Level
  // An existing pair is kept as it is, so the quality level at the first Replace for an id sets
  // its limits for good.
  Pair& pair =
      atlases_
          .try_emplace(useOneAtlas ? ONE_SINGLE_ATLAS_ID : worldId,
                       Pair{{true, kMost, kSharpSides[size_t(QualityMgr::Level)], 1}, {false, 68'054'533, 8192, kMost}})
          .first->second;
  std::vector<Ref<SpriteRenderer>> renderers;
  obj->CollectBelow(renderers);
  for (auto& render : renderers) {
    auto& sprite = *render->sprite;
    // PixelsOf and Sheet need the texture.
    if (!sprite || !sprite->texture) continue;
    if (std::find(std::begin(kLeftAlone), std::end(kLeftAlone), sprite->name) != std::end(kLeftAlone)) continue;
    auto& atlas = StaysSharp(sprite->name) ? pair.pointFilter : pair.bilinear;
    if (atlas.AddTest(render)) atlas.AddToAtlas(render, needPhysicsShape);
  }
}
void RuntimeAtlasManager::GenerateLast(bool useOneAtlas, int32_t worldId) {
  if (auto pair = Find(useOneAtlas, worldId)) pair->pointFilter.GenerateLast(), pair->bilinear.GenerateLast();
}
void RuntimeAtlasManager::ClearTemp(bool useOneAtlas, int32_t worldId) {
  if (auto pair = Find(useOneAtlas, worldId)) pair->pointFilter.ClearTemp(), pair->bilinear.ClearTemp();
}
void RuntimeAtlasManager::ReleaseRuntimeTexture() {
  for (auto& [world, pair] : atlases_) pair.bilinear.ReleaseRuntimeTexture(), pair.pointFilter.ReleaseRuntimeTexture();
}
