#pragma once
#include "engine/ui/graphic.h"
#include "minigames/common/level_screen.h"
#include "minigames/scene/scripted_scene.h"

// A level's screen that can play scripted scenes on its board.
class SceneScreen : public LevelScreen, public ScenePlayer {
 protected:
  // Until its ending was seen; it stays until it is left. False: there is none.
  engine::Task<bool> PlayScene(engine::Ref<engine::Node> root, SceneScript script);
  virtual void OnSceneDone() = 0;  // its last step was made: whoever leaves now has done all of it
  void Progress(float part) override;
  void LeaveScene();  // only together with the task that plays it
  bool InScene() const { return bool(scene_); }
  size_t SceneGroup() const { return scene_ ? scene_->Group() : 0; }
  DrawArea& Area() const { return *area_; }

 private:
  void Hand(engine::Vec3 place) override { ShowHand(Board().ToLocal(place).xy()); }
  void NoHand() override { HideHand(); }
  void Sound(const std::string& name, bool loop) override;
  void Quiet() override;

  engine::Ref<engine::Node> root_;
  engine::Own<ScriptedScene> scene_;
  std::vector<int32_t> sounds_;
  bool done_ = false;
  Bound<DrawArea> area_{this, "Board"};
  Bound<engine::Slider> bar_{this, "SceneBar"};
};
