#pragma once
#include "core/scene/cell_container.h"
#include "engine/ui/graphic.h"
#include "minigames/common/level_screen.h"
#include "minigames/scene/scripted_scene.h"

// A level's screen that can play scripted scenes on its board.
class SceneScreen : public LevelScreen, public ScenePlayer {
 public:
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

 protected:
  // Until its ending was seen; it stays until it is left. False: there is none.
  engine::Task<bool> PlayScene(engine::Ref<engine::Node> root, SceneScript script);
  virtual void OnSceneDone() = 0;  // its last step was made: whoever leaves now has done all of it
  void Progress(float part) override;
  void LeaveScene();  // only together with the task that plays it
  bool InScene() const { return bool(scene_); }
  bool SkipEnding();  // false: there is still something to do
  size_t SceneGroup() const { return scene_ ? scene_->Group() : 0; }
  DrawArea& Area() const { return *area_; }

  // What the strip above a scene shows, where its screen has one: a group of steps, or one alone.
  struct ScenePart {
    std::string icon;
    int32_t steps;
    bool alone = false;  // shows which one it is, in place of how many are done
  };
  static std::vector<ScenePart> PartsOf(const SceneScript& script, const std::string& atlas);
  void ShowParts(std::vector<ScenePart> parts);
  int32_t StepsAt(float part) const;  // of the whole scene; 1: all of them

 private:
  void Hand(engine::Vec3 place) override { ShowHand(Board().ToLocal(place).xy()); }
  void NoHand() override { HideHand(); }
  void Sound(const std::string& name, bool loop) override;
  void Quiet() override;
  engine::Task<> Cover(bool on) override;
  void CoinsOrSwitch(bool coins);  // a scene has the switch for vibration in their place

  engine::Ref<engine::Node> root_;
  engine::Own<ScriptedScene> scene_;
  std::vector<std::pair<std::string, int32_t>> loops_;  // that sound, and their ids
  std::vector<ScenePart> parts_;
  CellContainerWrapper<> cells_;
  bool done_ = false, covered_ = false;
  Bound<DrawArea> area_{this, "Board"};
  Bound<engine::Slider> bar_{this, "SceneBar"};
  Bound<engine::Node> part_{this, "PartItem", kMayMiss};
  Bound<engine::Node> coins_{this, "Coins", kMayMiss};
};
