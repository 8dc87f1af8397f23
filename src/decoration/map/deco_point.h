#pragma once
#include <memory>
#include "decoration/map/map_parts.h"
#include "engine/object/task.h"

class DecoNode;

// A building point on the map, with the look that it has now.
class DecoPoint : public AnimationComponentBase {
 public:
  void Bind(engine::Ref<DecoNode> of);
  engine::Ref<DecoNode> Node() const { return of_; }

  void Repaint();              // call this when its pictures have changed
  void Refresh();              // shows the current state of Node()
  void Preview(int32_t item);  // shows another item, pulsing; below 0: nothing built
  void EndPreview();
  engine::Task<> Appear();  // replaces the old look by the new one, which pops up with sparks
  // The animations for taps and for building are done in code. All others are played by the moving parts of the
  // building. If these don't have the ones for the door and for the removal, the building hops or shrinks instead.
  static constexpr char kOpenDoor[] = "OpenDoor";
  void PlayAnimation(std::string_view name) override;
  void SetLight(float light);  // 1: normal brightness

  bool Contains(engine::Vec2 world) const;
  bool Surrounds(engine::Vec2 world) const;  // also between its parts
  engine::Vec2 Foot() const;
  engine::Vec2 Top() const;  // where its bubble is

  void OnAttached() override;
  void OnFrame(float delta) override;

 private:
  void Show(int32_t item);
  void PlaceFor(int32_t item);
  void Hop();
  void Dismantle();
  void ShowMoving(bool built);
  engine::Ref<DecoNode> of_;
  engine::Ref<engine::SpriteRenderer> picture_;
  engine::Ref<engine::Node> moving_;
  int32_t shown_ = -2;
  bool previews_ = false;
  float pulse_ = 0;
  bool flat_ = false;
};
