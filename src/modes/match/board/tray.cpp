#include "modes/match/board/tray.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/physics.h"
#include "engine/scene/layers.h"
#include "engine/scene/mirror_camera.h"

using namespace engine;

namespace {
// The camera, and sizes that depend on it.
constexpr float kHalfHeight = 6.8f, kTilt = 70;
constexpr Vec3 kEye{0, 14.79f, -6.25f};
constexpr float kSine = 0.9396926f, kCosine = 0.3420201f;  // of the tilt

constexpr float kBarWidth = 6.65f, kBarHeight = 1.34f, kBarGap = 0.05f;
constexpr float kSlotHeight = 0.5f;
constexpr float kFrame = 30;     // thickness of the frame in the tray's picture
constexpr float kMargin = 10;    // beside the tray
constexpr float kWidest = 3.9f;  // half a pile's width at most; otherwise piles on tablets would be a fifth shallower
constexpr float kCeiling = 10.5f, kWallHeight = 20;
constexpr float kLean = 10, kUnderLean = 1.8f;  // kUnderLean: how far the top of the far wall reaches inwards
constexpr float kGravity = -30, kEarthly = -9.81f;
}  // namespace

BoardPlace::BoardPlace(Vec2 canvas, float above, float below, int32_t slots) : slots(slots) {
  unit = canvas.y / (2 * kHalfHeight);
  spacing = slots > 7 ? 0.74f : 0.825f;
  const float wide = std::min(kBarWidth * unit, canvas.x - 8), high = kBarHeight * unit;
  spacing = std::min(spacing, (wide - 2.5f * kFrame) / unit / float(slots));  // narrow phones
  bar = {-wide / 2, below - canvas.y / 2, wide, high};
  const float low = bar.Top() + kBarGap * unit, top = canvas.y / 2 - above;
  const float half = std::min(canvas.x / 2 - kMargin, kWidest * unit + kFrame);
  tray = {-half, low, 2 * half, top - low};
  Fit();
}
void BoardPlace::Fit() {
  side = (tray.width / 2 - kFrame) / unit;
  front = InWorld({0, tray.y + kFrame + 4}, 0).z;
  back = InWorld({0, tray.Top() - kFrame - 14}, 0).z;
  row = InWorld(bar.Center() + Vec2{0, 4}, kSlotHeight).z;
}
BoardPlace BoardPlace::OfTwo(bool own) {
  constexpr float kOther = 0.36f, kApart = 3.2f, kFlights = 10;
  constexpr Vec2 kOtherAt{0, 424};  // lower end of the other player's board
  BoardPlace place;
  place.unit = 178;
  place.slots = 7;
  place.spacing = 0.62f;
  place.bar = {-430, -796, 860, 140};
  place.tray = {-425, place.bar.Top() + 6, 850, 940};
  place.Fit();
  place.hue = "green";
  place.low = -1e4f;
  place.high = place.tray.Top() + kFlights;
  if (own) return place;
  auto seen = [&](Rect& part) {
    const Vec2 at = place.middle + Vec2{part.x, -part.Top()} * kOther;
    part = {at.x, at.y, part.width * kOther, part.height * kOther};
  };
  place.behind = (place.tray.Top() - place.bar.y) / place.unit / kSine + kApart;
  for (float* z : {&place.front, &place.back, &place.row}) *z += place.behind;
  place.middle = kOtherAt + Vec2{0, place.tray.Top()} * kOther;
  seen(place.bar), seen(place.tray);
  place.unit *= kOther;
  place.shown = kOther;
  place.mirrored = true;
  place.hue = "red";
  place.low = kOtherAt.y - kFlights;
  place.high = place.bar.Top() + kFlights;
  return place;
}
BoardPlace BoardPlace::Within(const BoardPlace& room) const {
  const auto high = [](auto& place) { return place.tray.Top() - place.bar.y; };
  const float part = std::min(room.tray.width / tray.width, high(room) / high(*this));
  const Vec2 aside{0, room.bar.y - bar.y * part};
  BoardPlace place = *this;
  for (Rect* frame : {&place.tray, &place.bar}) {
    const Vec2 at = Vec2{frame->x, frame->y} * part + aside;
    *frame = {at.x, at.y, frame->width * part, frame->height * part};
  }
  place.middle = middle * part + aside;
  place.unit *= part;
  place.shown *= part;
  return place;
}
Vec3 BoardPlace::Slot(int32_t index) const {
  return {spacing * (float(index) - float(slots - 1) / 2), kSlotHeight, row};
}
Vec2 BoardPlace::OnCanvas(Vec3 world) const {
  const float up = (world.y - kEye.y) * kCosine + (world.z - behind - kEye.z) * kSine;
  return middle + Vec2{world.x, mirrored ? -up : up} * unit;
}
Vec3 BoardPlace::InWorld(Vec2 at, float high) const {
  const Vec2 from = (at - middle) / unit;
  return {from.x, high, ((mirrored ? -from.y : from.y) - (high - kEye.y) * kCosine) / kSine + kEye.z + behind};
}

GAME_COMPONENT(Stage);

void Stage::Build(float canvasHeight, const std::vector<BoardPlace>& places) {
  built_ = true;
  canvasHeight_ = canvasHeight;
  float side = 0, low = 1e9f, high = -1e9f;
  for (auto& place : places) {
    side = std::max(side, place.side);
    low = std::min(low, place.row);
    high = std::max(high, place.back);
  }
  lightBefore_ = SolidLight();
  SolidLight().floor = 0;
  SolidLight().low = {-side, low - 1};  // no shadows on the frames
  SolidLight().high = {side, high + 0.1f};
  SolidLight().center = {0, 0, (high + low) / 2};
  SolidLight().reach = 9;
  PhysicsWorld::Main().SetGravity({0, kGravity, 0});
}
Ref<Camera> Stage::AddCamera(const BoardPlace& place) {
  auto camera = Node::Make("Main Camera", node())->Add<Camera>();
  camera->nearest = 0.5f;
  camera->farthest = 20;
  camera->clears = false;
  camera->layers = int32_t(LayerBit(kToyLayer));
  if (place.mirrored) camera->node()->Add<MirrorCamera>();
  camera->node()->SetAngles({kTilt, 0, 0});
  Aim(*camera, place, canvasHeight_);
  return camera;
}
void Stage::Aim(Camera& camera, const BoardPlace& place, float canvasHeight) {
  const float half = canvasHeight / 2;
  const bool whole = place.low == place.high;
  const float low = whole ? -half : std::max(place.low, -half), high = whole ? half : std::min(place.high, half);
  camera.viewport = {0, (low + half) / canvasHeight, 1, (high - low) / canvasHeight};
  camera.half_height = (high - low) / 2 / place.unit;
  const Vec2 aside = (Vec2{0, (low + high) / 2} - place.middle) / place.unit;
  const float up = place.mirrored ? -aside.y : aside.y;
  camera.node()->SetPosition(kEye + Vec3{aside.x, up * kCosine, up * kSine + place.behind});
}
void Stage::OnDestroyed() {
  if (!built_) return;
  SolidLight() = lightBefore_;
  PhysicsWorld::Main().SetGravity({0, kEarthly, 0});
}

GAME_COMPONENT(Tray);

void Tray::Build(const BoardPlace& place, Ref<Stage> stage) {
  place_ = place;
  camera_ = stage->AddCamera(place);
  constexpr float kWide = 30;
  constexpr float thick = 2;  // so that no step is long enough to press a thrown toy through
  Wall(node(), {0, -thick / 2, 0}, {kWide, thick, kWide});
  Wall(node(), {0, kCeiling + thick / 2, 0}, {kWide, thick, kWide});
  for (float way : {-1.f, 1.f}) Wall(node(), {way * (place_.side + thick / 2), 5, 0}, {thick, kWallHeight, kWide});
  Wall(node(), {0, 5, place_.front - thick / 2}, {kWide, kWallHeight, thick});
  far_ = Node::Make("Far", node());
  far_->SetPosition({0, 0, place_.back});
  Wall(far_, {0, 5, thick / 2}, {kWide, kWallHeight, thick});
  Lean(kLean);
}
Ref<Node> Tray::Wall(Ref<Node> parent, Vec3 at, Vec3 size) {
  auto wall = Node::Make("Wall", parent);
  wall->SetActive(false);
  wall->SetPosition(at);
  wall->Add<Shape>()->size = size;
  wall->Add<Body>()->kind = BodyKind::Static;
  wall->SetActive(true);
  return wall;
}
void Tray::ShowAt(const BoardPlace& place, float canvasHeight) {
  place_ = place;
  Stage::Aim(*camera_, place, canvasHeight);
}
void Tray::Lean(float degrees) { far_->SetAngles({-degrees, 0, 0}); }

bool Tray::Box::Contains(Vec3 at) const { return Clamped(at) == at; }
Vec3 Tray::Box::Clamped(Vec3 at) const {
  return {std::clamp(at.x, low.x, high.x), std::clamp(at.y, low.y, high.y), std::clamp(at.z, low.z, high.z)};
}
Tray::Box Tray::Bounds() const { return {{-place_.side, -0.2f, place_.front}, {place_.side, kCeiling, place_.back}}; }
Tray::Box Tray::Drop() const {
  return {{0.6f - place_.side, 0.75f, place_.front + 0.6f},
          {place_.side - 0.6f, kCeiling - 0.25f, place_.back - kUnderLean}};
}

PileSpace Tray::Space() const {
  return {place_.side, place_.front, place_.back, std::tan(kLean / kDegrees), 0.125f, kCeiling};
}
