#pragma once
#include <vector>
#include "engine/draw/mesh.h"
#include "engine/scene/camera.h"
#include "modes/match/generator/layers.h"

// Where the parts of a board are on the screen, and in the world of its toys. Positions on the screen are in canvas
// units, from the middle of the canvas.
struct BoardPlace {
  BoardPlace() = default;
  // above, below: the heights that the screen needs for itself there.
  BoardPlace(engine::Vec2 canvas, float above, float below, int32_t slots);
  // One of two boards on a screen: the player's own below, or the other player's above. They have the same size on
  // every device, because the devices tell each other where toys lie. The other player's only looks smaller.
  static BoardPlace OfTwo(bool own);
  // The same board after the screen has changed its size, scaled to fit into `room`.
  BoardPlace Within(const BoardPlace& room) const;

  float unit = 141;            // canvas units in one unit of the world
  engine::Rect tray, bar;      // their frames on the canvas
  float side = 0;              // the pile's walls: x, to both sides
  float front = 0, back = 0;   // z, at the floor
  float spacing = 0, row = 0;  // distance between two slots; z of their middle
  int32_t slots = 0;
  const char* hue = "blue";  // colour of the tray's frame
  float shown = 1;           // scale at which it is seen
  engine::Vec2 middle;       // where on the canvas the camera of the whole board looks
  float behind = 0;          // distance behind the first board
  bool mirrored = false;     // seen from its far side
  float low = 0, high = 0;   // its toys are only drawn between these heights of the canvas; both 0: anywhere

  engine::Vec3 Slot(int32_t index) const;                   // where a toy in the bar stands
  engine::Vec2 OnCanvas(engine::Vec3 world) const;          // where the player sees this point
  engine::Vec3 InWorld(engine::Vec2 at, float high) const;  // the point at height `high` that is seen there

 private:
  void Fit();  // computes the sizes in the world from the frames
};

// What all boards of a screen share: their light and their gravity. Each board has a camera that looks down at a slant.
class Stage : public engine::Component {
 public:
  void Build(float canvasHeight, const std::vector<BoardPlace>& places);
  engine::Ref<engine::Camera> AddCamera(const BoardPlace& place);
  static void Aim(engine::Camera& camera, const BoardPlace& place, float canvasHeight);
  void OnDestroyed() override;

 private:
  float canvasHeight_ = 0;
  bool built_ = false;
  engine::MeshLight lightBefore_;
};

// The space in which toys fall: walls around the pile. They are destroyed with its node.
class Tray : public engine::Component {
 public:
  void Build(const BoardPlace& place, engine::Ref<Stage> stage);
  const BoardPlace& Place() const { return place_; }
  void ShowAt(const BoardPlace& place, float canvasHeight);  // its toys stay where they are in the world
  engine::Ref<engine::Camera> GetCamera() const { return camera_; }
  // Tilts the far wall over the pile. Otherwise toys that lie high would appear outside the tray's frame, because they
  // are seen further up.
  void Lean(float degrees);

  struct Box {
    engine::Vec3 low, high;
    bool Contains(engine::Vec3 at) const;
    engine::Vec3 Clamped(engine::Vec3 at) const;
  };
  Box Bounds() const;  // where toys may lie
  Box Drop() const;    // where they begin to fall
  PileSpace Space() const;

 private:
  engine::Ref<engine::Node> Wall(engine::Ref<engine::Node> parent, engine::Vec3 at, engine::Vec3 size);
  BoardPlace place_;
  engine::Ref<engine::Camera> camera_;
  engine::Ref<engine::Node> far_;
};
