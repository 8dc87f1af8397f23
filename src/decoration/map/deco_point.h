#pragma once
#include <memory>
#include "decoration/map/map_parts.h"
#include "engine/object/task.h"

class DecoNode;

// What stands at a building point of the map.
class DecoPoint : public AnimationComponentBase {
 public:
  void Bind(engine::Ref<DecoNode> of);
  engine::Ref<DecoNode> Node() const { return of_; }

  void Repaint();              // its pictures have changed
  void Refresh();              // as the rules have it now
  void Preview(int32_t item);  // in its place, pulsing; below 0: nothing
  void EndPreview();
  engine::Task<> Appear();  // pops up, with sparks, and the old one goes
  // "Tap" and "confirm" play as the map draws them, all others on what moves there.
  void PlayAnimation(std::string_view name) override;
  void SetLight(float light);  // 1: as it was drawn

  bool Contains(engine::Vec2 world) const;
  bool Surrounds(engine::Vec2 world) const;  // also between its parts
  engine::Vec2 Foot() const;
  engine::Vec2 Top() const;  // where its bubble stands

  void OnAttached() override;
  void OnFrame(float delta) override;

 private:
  void Show(int32_t item);
  void Hop();
  void ShowMoving(bool built);
  engine::Ref<DecoNode> of_;
  engine::Ref<engine::SpriteRenderer> picture_;
  engine::Ref<engine::Node> moving_;
  int32_t shown_ = -2;
  bool previews_ = false;
  float pulse_ = 0;
  bool flat_ = false;
};
