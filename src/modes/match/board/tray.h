#pragma once
#include <vector>
#include "engine/draw/mesh.h"
#include "engine/scene/camera.h"
#include "modes/match/generator/layers.h"

// Where the parts of a board lie on a screen, and the same in the world of its toys. On the screen lengths are units of
// a canvas and count from its middle.
struct BoardPlace {
  BoardPlace() = default;
  // What the screen keeps for itself above and below the board.
  BoardPlace(engine::Vec2 canvas, float above, float below, int32_t slots);
  // One of two boards on a screen, the player's own below or the other's above: boxes of the same size on every device,
  // since they tell each other where toys lie. The other's is only seen smaller.
  static BoardPlace OfTwo(bool own);
  // The same board on a screen that has changed since, seen as large as where a new one would lie.
  BoardPlace Within(const BoardPlace& room) const;

  float unit = 141;            // of the world, on the canvas
  float wall = 2;              // how thick
  engine::Rect tray, bar;      // the frames
  float side = 0;              // the pile's walls: x, to both sides
  float front = 0, back = 0;   // z, at the floor
  float spacing = 0, row = 0;  // between two slots; z of their middle
  int32_t slots = 0;
  const char* hue = "blue";  // of the tray's frame
  float shown = 1;           // how large it is seen, a part of what it is
  engine::Vec2 middle;       // of the canvas: what the camera of the whole board looks at
  float behind = 0;          // so far behind the first board
  bool mirrored = false;     // seen from its far side
  float low = 0, high = 0;   // only between these heights of the canvas its toys are drawn; both 0: anywhere

  engine::Vec3 Slot(int32_t index) const;                   // where a toy in the bar stands
  engine::Vec2 OnCanvas(engine::Vec3 world) const;          // where something is seen
  engine::Vec3 InWorld(engine::Vec2 at, float high) const;  // what is seen there, at that height

 private:
  void Fit();  // the world to the frames
};

// What all boards of a screen share: their light and their gravity. Each has a camera that looks down at a slant.
class Stage : public engine::Component {
 public:
  void Build(float canvas_height, const std::vector<BoardPlace>& places);
  engine::Ref<engine::Camera> AddCamera(const BoardPlace& place);
  static void Aim(engine::Camera& camera, const BoardPlace& place, float canvas_height);
  void OnDestroyed() override;

 private:
  float canvas_height_ = 0;
  bool built_ = false;
  engine::MeshLight light_before_;
};

// The space in which toys fall: walls around the pile. All of it goes with its node.
class Tray : public engine::Component {
 public:
  void Build(const BoardPlace& place, engine::Ref<Stage> stage);
  const BoardPlace& Place() const { return place_; }
  void ShowAt(const BoardPlace& place, float canvas_height);  // its toys stay where they are
  engine::Ref<engine::Camera> GetCamera() const { return camera_; }
  // The far wall over the pile: what lies high seems to lie further up, and would leave the tray's frame.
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
