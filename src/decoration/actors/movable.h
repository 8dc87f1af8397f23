#pragma once
#include <functional>
#include <string>
#include <vector>
#include "decoration/actors/path_map.h"
#include "decoration/map/isometric.h"
#include "engine/object/task.h"

class DecoArea;
class TownLife;

// Whoever moves on the map. His life is one task: he comes, goes from place to place, does there what the place is
// for, and leaves. He sleeps with the map.
class DecoMovable : public IsometricMoving {
 public:
  bool IsLiving() const { return living_; }
  engine::Vec2 Position() const { return node()->Position().xy(); }
  void Jump();  // for joy
  bool IsAhead(engine::Vec2 to) const { return to.x * ahead_.x + to.y * ahead_.y > 0; }

  float Alpha() const { return alpha_; }
  void SetAlpha(float alpha);

  void OnAttached() override;
  void OnFrame(float delta) override;
  void OnDestroyed() override;

 protected:
  friend class TownLife;
  struct Way {
    const PathSegment* segment = nullptr;
    bool reverse = false;
    PathPoint& Begin() const { return reverse ? *segment->p2 : *segment->p1; }
    PathPoint& End() const { return reverse ? *segment->p1 : *segment->p2; }
    explicit operator bool() const { return segment; }
  };
  virtual Traveller Kind() const = 0;
  virtual engine::Task<> Live() = 0;
  virtual bool MovableTest(const Way& way) const = 0;  // may he take it?
  virtual void OnReached(PathPoint&) {}

  void Dress(std::string picture);  // its front; the back is "…_back"
  // Lays the picture's layer "…_slot" over it, in an HTML colour. One that isn't sound leaves the thing as it is drawn.
  void Paint(const std::string& picture, const std::string& slot, const std::string& color);
  void PlaceAt(PathPoint& point);
  engine::Task<> Go(Way way);
  // One of the ways that lead on, the way back only when there is no other.
  Way Choose(const PathPoint* from, const PathPoint* except, bool back = true) const;
  bool WantsToStay(const PathPoint& point) const;
  void Stand(PathPoint& point);  // until he leaves it
  void Leave();
  engine::Task<> Fade(float to);
  void Turn(engine::Vec2 ahead);

  engine::Ref<TownLife> life_;
  engine::Ref<engine::Node> body_;
  float speed_ = 1;
  bool living_ = false, moving_ = false, hops_ = true;

 private:
  struct Layer {
    engine::Ref<engine::SpriteRenderer> shown;
    std::shared_ptr<const engine::Sprite> front, back;
  };
  void Lay(const std::string& picture, engine::Color color);
  std::vector<Layer> layers_;
  float alpha_ = 1;
  PathPoint *standing_ = nullptr, *ordered_ = nullptr;
  engine::Vec2 ahead_;
  float step_ = 0;  // of the hop
};

// A toy that lives in an area: strolls, sits, eats, goes in and out.
class DecoNpc : public DecoMovable {
 public:
  int32_t ConfigID() const { return config_->id; }
  engine::Ref<DecoArea> Area() const { return area_; }
  bool Waits() const { return waits_; }  // for the bus
  void MoveToBus() { called_ = true; }

 protected:
  friend class TownLife;
  Traveller Kind() const override { return Traveller::Walker; }
  engine::Task<> Live() override;
  bool MovableTest(const Way& way) const override;
  engine::Task<bool> Stop(std::reference_wrapper<PathPoint> at);  // true: he has gone for good

  const TableNpc* config_ = nullptr;
  engine::Ref<DecoArea> area_;
  PathPoint* start_ = nullptr;
  double home_ = 0;  // game time from which he may go in
  bool waits_ = false, called_ = false;
};

// Drives along the streets as they are drawn, and keeps behind whoever is slower.
class DecoCar : public DecoMovable {
 public:
  bool IsBus() const { return config_->type == 1; }
  void OnFrame(float delta) override;

 protected:
  friend class TownLife;
  Traveller Kind() const override { return Traveller::Car; }
  engine::Task<> Live() override;
  bool MovableTest(const Way& way) const override;
  engine::Task<> ServeStop(std::reference_wrapper<PathPoint> at);

  const TableCar* config_ = nullptr;
  PathPoint* start_ = nullptr;
  float checked_ = 0;
};

// Rides out, rests where the path ends, and rides back.
class DecoBike : public DecoMovable {
 protected:
  friend class TownLife;
  Traveller Kind() const override { return Traveller::Bike; }
  engine::Task<> Live() override;
  bool MovableTest(const Way& way) const override { return way.reverse == back_; }

  const TableBike* config_ = nullptr;
  PathPoint* start_ = nullptr;
  bool back_ = false;
};

// A doll from elsewhere: comes by, follows its path to the end, and is gone.
class WanderNpc : public DecoMovable {
 protected:
  friend class TownLife;
  Traveller Kind() const override { return Traveller::Wanderer; }
  engine::Task<> Live() override;
  bool MovableTest(const Way& way) const override { return !way.reverse && way.End().unlocked; }
  PathPoint* start_ = nullptr;
};
