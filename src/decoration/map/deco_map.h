#pragma once
#include <map>
#include <vector>
#include "engine/draw/sprite_renderer.h"
#include "engine/object/guard.h"
#include "engine/object/task.h"

class DecoArea;
class DecoNode;
class DecoPoint;
class DecoWorld;
class MapGround;
class MapTouch;
class MapOverlays;
class PinchMapComponent;
class Sea;
class TownLife;
enum class Visit : uint8_t;
struct GuideStartEvent;

// The home world as the player sees it: land, scenery and buildings. Events of DecoManager tell it what has changed.
class DecoMap : public engine::Component {
 public:
  static engine::Ref<DecoMap> Instance();  // null before the first visit
  static engine::Ref<DecoMap> Make(DecoWorld& world);

  engine::Ref<DecoWorld> World() const { return world_; }
  PinchMapComponent& PinchMap() const { return *camera_; }
  engine::Ref<DecoPoint> Point(int32_t node) const;
  engine::Vec2 PlaceOf(const DecoArea& area) const;
  engine::Vec3 FindAreaBaseAnchor(int32_t area) const;  // the origin of its depths; (0, 0, 0) if there is no such area
  // Shows this island and hides the others, because they share one place. Clouds cover it if the player hasn't visited
  // it yet.
  void ShowIsland(int32_t area);
  int32_t Island() const { return island_; }  // the visible one
  engine::Task<> LiftClouds();
  engine::Vec2 EndOfTown() const;  // beyond its last area
  TownLife& Town() const { return *life_; }

  engine::Task<> LookAtSuggestNode(float seconds);  // 0: at once
  engine::Task<> FocusNode(int32_t node);           // zooms in to build there
  // Opens the panel of a point where nothing has been built yet, the first time after its story.
  engine::Task<> OpenPlot(int32_t node, Visit visit);
  engine::Task<> PlayAreaUnlockCameraAnimation(int32_t area);  // moves there, lifts the clouds, plays the story
  // While the guard is held, the map ignores touches.
  engine::Guard Still() { return still_.Take(); }
  bool IsStill() const { return still_.Any(); }
  void GatherPictures();        // call this after previews, and when larger pictures may have been downloaded
  void ShowBubbles(bool show);  // over the points that can be built now
  void OnPicturesCame();        // call this after a download

  void OnDestroyed() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnFrame(float) override;

 private:
  void Build(DecoWorld& world);
  void AddScenery();
  engine::Ref<engine::Node> AreaRoot(const DecoArea& area) const;
  void DrawLand();
  void CoverIsland(const DecoArea& island);
  void OnNodeChanged(int32_t node);
  void OnAreaChanged(int32_t area);
  void OnLesson(const GuideStartEvent& lesson);
  bool Listens();
  void OnTap(engine::Vec2 pixels);
  void OnHolding(engine::Vec2 pixels);
  void OnHeld(engine::Vec2 pixels);
  void OnReleased();
  engine::Ref<DecoPoint> PointAt(engine::Vec2 pixels) const;
  engine::Ref<DecoArea> AreaAt(engine::Vec2 pixels) const;  // null: beside the town's areas
  // Takes the player to the island below the clouds, or says when it opens. Returns false if there are no clouds here.
  bool VisitIsland(engine::Vec2 pixels) const;
  // Says why nothing can be built here now. Unless `always` is set, only answers where something can be built later.
  void Refuse(engine::Vec2 pixels, bool always) const;
  bool Shows(const DecoArea& area) const;
  void RefreshArea(const DecoArea& area);
  void Cull(bool all);

  // Pictures that are far outside of the view are disabled.
  struct Seen {
    engine::Ref<engine::SpriteRenderer> picture;
    engine::Bounds bounds;
  };
  std::vector<Seen> scenery_;
  engine::Rect drawn_;
  engine::Ref<DecoWorld> world_;
  engine::Ref<PinchMapComponent> camera_;
  engine::Ref<MapGround> ground_;
  engine::Ref<Sea> sea_;
  engine::Ref<MapTouch> touch_;
  engine::Ref<MapOverlays> overlays_;
  engine::Ref<TownLife> life_;
  std::map<int32_t, engine::Ref<DecoPoint>> points_;
  int32_t island_ = 0;
  engine::Ref<engine::Node> clouds_, snow_;
  engine::Holds still_;
};
