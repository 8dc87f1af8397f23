#pragma once
#include <functional>
#include <string>
#include <vector>
#include "decoration/actors/path_map.h"
#include "decoration/map/isometric.h"
#include "engine/motion/skeleton.h"
#include "engine/object/task.h"

class DecoArea;
class TownLife;

// Base of everyone who moves on the map. The whole life of each is one task: it appears, goes from place to place, does
// what each place is for, and leaves. It pauses while the map is inactive.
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
  void OnDetached() override;  // OnDestroyed leaves out those that were never shown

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
  virtual bool MovableTest(const Way& way) const = 0;  // whether it may take this way
  virtual void OnReached(PathPoint&) {}

  void Dress(std::string picture);  // the picture of its front; that of its back is "…_back"
  // Adds the layer "…_slot" of the picture on top, in an HTML colour. Does nothing if that isn't a valid colour.
  void Paint(const std::string& picture, const std::string& slot, const std::string& color);
  // Changes to the picture of another posture, with the same painted layers. Does nothing if there is no such picture.
  void Redress(const std::string& picture);
  void PlaceAt(PathPoint& point);
  engine::Task<> Go(Way way);
  // Returns a random way that starts at `from`. With `back`, it may lead back to `except` if there is no other.
  Way Choose(const PathPoint* from, const PathPoint* except, bool back = true) const;
  bool WantsToStay(const PathPoint& point) const;
  void Stand(PathPoint& point);  // occupies the place until Leave()
  void Leave();
  engine::Task<> Fade(float to);
  virtual void Turn(engine::Vec2 ahead);

  engine::Ref<TownLife> life_;
  engine::Ref<engine::Node> body_;
  engine::Ref<engine::SkeletonRenderer> figure_;  // shown instead of pictures
  float speed_ = 1;
  bool living_ = false, moving_ = false, hops_ = true;

 private:
  struct Layer {
    engine::Ref<engine::SpriteRenderer> shown;
    std::string slot;  // the end of its pictures' names
    std::shared_ptr<const engine::Sprite> front, back;
  };
  void Lay(const std::string& picture, std::string slot, engine::Color color);
  void Show(Layer& layer, const std::string& picture);
  std::vector<Layer> layers_;
  float alpha_ = 1;
  PathPoint *standing_ = nullptr, *reserved_ = nullptr;
  engine::Vec2 ahead_;
  float step_ = 0;  // phase of the hop
};

// A toy that lives in an area: it strolls, sits, eats, and goes in and out of houses.
class DecoNpc : public DecoMovable {
 public:
  int32_t ConfigID() const { return config_->id; }
  engine::Ref<DecoArea> Area() const { return area_; }
  bool Waits() const { return waits_; }  // for the bus
  void MoveToBus() { leaves_ = true; }

 protected:
  friend class TownLife;
  Traveller Kind() const override { return Traveller::Walker; }
  engine::Task<> Live() override;
  bool MovableTest(const Way& way) const override;
  void Turn(engine::Vec2 ahead) override;
  void Dress();  // as the figure of its row, if that names animations, or else as its picture
  void Act(const std::string& animation, bool loop);  // only figures do
  engine::Task<> Stop(std::reference_wrapper<PathPoint> at);

  const TableNpc* config_ = nullptr;
  engine::Ref<DecoArea> area_;
  PathPoint* start_ = nullptr;
  double home_ = 0;  // game time from which it may go home
  bool waits_ = false, leaves_ = false;
};

// Drives along the streets in their direction, and slows down behind other cars.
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
 public:
  void OnFrame(float delta) override;

 protected:
  friend class TownLife;
  Traveller Kind() const override { return Traveller::Bike; }
  engine::Task<> Live() override;
  bool MovableTest(const Way& way) const override { return way.reverse == back_; }

  const TableBike* config_ = nullptr;
  PathPoint* start_ = nullptr;
  bool back_ = false;
  float untilDraw_ = 0;  // seconds until it may wave or stop waving
};

// A passer-by: it appears, follows its path to the end and disappears.
class WanderNpc : public DecoMovable {
 protected:
  friend class TownLife;
  Traveller Kind() const override { return Traveller::Wanderer; }
  engine::Task<> Live() override;
  bool MovableTest(const Way& way) const override { return !way.reverse && way.End().unlocked; }
  PathPoint* start_ = nullptr;
};
