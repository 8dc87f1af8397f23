#pragma once
#include "engine/object/completion.h"
#include "engine/scene/camera.h"

// Moves the camera over the home world: one finger drags it, two fingers zoom, and code can let it fly to a place. A
// scale of 1 shows 18 units of height on a screen of 1080 × 1920; larger scales show more. The edge of the land is
// never visible.
class PinchMapComponent : public engine::Component {
 public:
  // The limits of the scale for the player's zoom, and for flights.
  engine::Setting<float> nearest{0.7f}, farthest{1.9f};
  engine::Setting<float> nearestFlight{0.3f}, farthestFlight{4};

  void SetLand(engine::Rect land) { land_ = land; }
  float CurrentCameraScale() const { return scale_; }
  engine::Vec2 Position() const;

  // Flies to a place. The task ends when the camera has arrived, when another flight begins or when the map is
  // disabled.
  engine::Task<> FocusPosition(engine::Vec2 to, float scale, float seconds);
  void FocusTargetPosition(engine::Vec2 to, float scale);  // immediately
  void Film(engine::Vec2 at, float halfHeight);            // for stories, in map units
  bool Flying() const { return flight_.seconds > 0; }

  // Input from fingers, in pixels.
  void Grab() { speed_ = {}; }
  void Drag(engine::Vec2 from, engine::Vec2 to);
  void Zoom(float part);  // 2: everything looks twice as large

  engine::Vec2 ToWorld(engine::Vec2 pixels) const;
  engine::Vec2 ToPixels(engine::Vec2 world) const;

  void OnEnabled() override;
  void OnFrame(float delta) override;
  void OnDisabled() override;

 private:
  struct Flight {
    engine::Vec2 from, to;
    float fromScale = 1, toScale = 1, seconds = 0, since = 0;
  };
  engine::Vec2 Seen(float scale) const;  // half the size of the view
  engine::Vec2 Inside(engine::Vec2 at, float scale) const;
  void Place(engine::Vec2 at, float scale);
  void EndFlight();

  engine::Rect land_{-50, -50, 100, 100};
  float scale_ = 1;
  engine::Vec2 speed_;  // units per second
  engine::Vec2 dragged_;
  Flight flight_;
  engine::Completion<bool> arrived_;
};
