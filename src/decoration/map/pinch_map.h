#pragma once
#include "engine/object/completion.h"
#include "engine/scene/camera.h"

// Moves the camera over the home world: a finger drags it, two fingers zoom, and whoever wants to show something flies
// it there. A scale of 1 shows 18 units of height on a screen of 1080 × 1920, larger ones show more. The land's edge
// never shows.
class PinchMapComponent : public engine::Component {
 public:
  // Between these the player may zoom, and flights go.
  engine::Setting<float> nearest{0.7f}, farthest{1.9f};
  engine::Setting<float> nearestFlight{0.3f}, farthestFlight{4};

  void SetLand(engine::Rect land) { land_ = land; }
  float CurrentCameraScale() const { return scale_; }
  engine::Vec2 Position() const;

  // Over when the camera is there, and at once when another flight begins or the map goes.
  engine::Task<> FocusPosition(engine::Vec2 to, float scale, float seconds);
  void FocusTargetPosition(engine::Vec2 to, float scale);  // now
  void Film(engine::Vec2 at, float halfHeight);            // as a story wants it, in units of the map
  bool Flying() const { return flight_.seconds > 0; }

  // Of fingers, in pixels.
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
  engine::Vec2 Seen(float scale) const;  // half of it
  engine::Vec2 Inside(engine::Vec2 at, float scale) const;
  void Place(engine::Vec2 at, float scale);
  void EndFlight();

  engine::Rect land_{-50, -50, 100, 100};
  float scale_ = 1;
  engine::Vec2 speed_;  // in units a second
  engine::Vec2 dragged_;
  Flight flight_;
  engine::Completion<bool> arrived_;
};
