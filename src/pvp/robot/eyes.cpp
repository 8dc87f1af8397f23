#include "pvp/robot/eyes.h"

#include <algorithm>
#include <cmath>

#include "engine/data/sort.h"
#include "engine/draw/mesh.h"
#include "engine/scene/mirror_camera.h"

using namespace engine;

namespace {

// Size of the robot's pixels, in pixels of the screen. With a sixteenth of the pixels, it finds the same toys.
constexpr float kPixel = 4;
constexpr size_t kRoughForm = 2;  // level of detail of the meshes

// A toy as the robot sees it: its corners in the robot's pixels, and how near they are.
struct Seen {
  Ref<Toy> toy;
  const MeshShape* shape = nullptr;
  std::vector<Vec3> corners;
  Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  float near = 0;
};

// The visible part that is needed to recognise a toy. Smaller toys need more.
float Threshold(float part) { return part <= 0.01f ? 0.4f : part <= 0.02f ? 0.3f : 0.27f; }

class Picture {
 public:
  Picture(Vec2 low, Vec2 high)
      : x_(int(std::floor(low.x))),
        y_(int(std::floor(low.y))),
        wide_(std::max(int(std::ceil(high.x)) - x_ + 1, 1)),
        depths_(size_t(wide_) * size_t(std::max(int(std::ceil(high.y)) - y_ + 1, 1)), -1e9f) {}
  // Returns which part of the toy is in front. Also draws it if `draws` is true.
  float Show(const Seen& seen, bool draws) {
    int whole = 0, front = 0;
    auto& triangles = seen.shape->triangles;
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
      const Vec3 &a = seen.corners[triangles[i]], &b = seen.corners[triangles[i + 1]],
                 &c = seen.corners[triangles[i + 2]];
      const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
      if (area >= 0) continue;  // the back of a triangle
      const int left = int(std::ceil(std::min({a.x, b.x, c.x}))), right = int(std::floor(std::max({a.x, b.x, c.x})));
      const int under = int(std::ceil(std::min({a.y, b.y, c.y}))), over = int(std::floor(std::max({a.y, b.y, c.y})));
      for (int y = under; y <= over; ++y)
        for (int x = left; x <= right; ++x) {
          const float px = float(x), py = float(y);
          const float u = ((b.x - px) * (c.y - py) - (b.y - py) * (c.x - px)) / area;
          const float v = ((c.x - px) * (a.y - py) - (c.y - py) * (a.x - px)) / area, w = 1 - u - v;
          if (u < 0 || v < 0 || w < 0) continue;
          float& depth = depths_[size_t((y - y_) * wide_ + x - x_)];
          const float near = u * a.z + v * b.z + w * c.z;
          ++whole;
          if (near < depth) continue;
          ++front;
          if (draws) depth = near;
        }
    }
    return whole ? float(front) / float(whole) : 1;
  }

 private:
  int x_, y_, wide_;
  std::vector<float> depths_;
};

}  // namespace

std::vector<Ref<Toy>> LookAt(Board& board) {
  auto camera = board.GetTray().GetCamera();
  Mat4 view = camera->Projection() * camera->View();
  // Undoes the mirroring, because the robot plays from the other side of the board.
  if (camera->node()->Get<MirrorCamera>()) view = Mat4::Placement({}, {}, {1, -1, 1}) * view;
  const Vec2 screen = camera->TargetSize(), size = screen / kPixel;
  std::vector<Seen> all;
  Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (auto& toy : board.Toys()) {
    if (!toy->InPile()) continue;
    Seen seen{toy, &toy->Look()->Level(kRoughForm)};
    const Mat4 place = view * toy->node()->World();
    seen.corners.reserve(seen.shape->corners.size());
    for (auto& corner : seen.shape->corners) {
      const Vec3 at = place.Point(corner.at);
      seen.corners.push_back({(at.x * 0.5f + 0.5f) * size.x, (at.y * 0.5f + 0.5f) * size.y, -at.z});
      const Vec2 pixel = seen.corners.back().xy();
      seen.low = {std::min(seen.low.x, pixel.x), std::min(seen.low.y, pixel.y)};
      seen.high = {std::max(seen.high.x, pixel.x), std::max(seen.high.y, pixel.y)};
    }
    if (seen.low.x < 0 || seen.low.y < 0 || seen.high.x > size.x || seen.high.y > size.y) continue;
    seen.near = -view.Point(toy->node()->WorldPosition()).z;
    low = {std::min(low.x, seen.low.x), std::min(low.y, seen.low.y)};
    high = {std::max(high.x, seen.high.x), std::max(high.y, seen.high.y)};
    all.push_back(std::move(seen));
  }
  if (all.empty()) return {};
  StableSort(all, [](auto& a, auto& b) { return a.near > b.near; });
  Picture picture(low, high);
  for (auto& seen : all) picture.Show(seen, true);
  std::vector<Ref<Toy>> open, any;
  for (auto& seen : all) {
    const Vec2 box = seen.high - seen.low;
    any.push_back(seen.toy);
    if (picture.Show(seen, false) > Threshold(box.x * box.y / (size.x * size.y))) open.push_back(seen.toy);
  }
  return open.empty() ? any : open;
}
