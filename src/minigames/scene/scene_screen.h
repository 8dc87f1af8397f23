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
  // Plays a scene and its ending. It stays on the screen until LeaveScene. Returns false if there is no scene.
  engine::Task<bool> PlayScene(engine::Ref<engine::Node> root, SceneScript script);
  virtual void OnSceneDone() = 0;  // called on the last step: the scene counts as finished, even if the player leaves
  void Progress(float part) override;
  void LeaveScene();  // call it only when the task that plays the scene ends, too
  bool InScene() const { return bool(scene_); }
  bool SkipEnding();  // false: there are still steps to do
  size_t SceneGroup() const { return scene_ ? scene_->Group() : 0; }
  DrawArea& Area() const { return *area_; }
  // The scene's own sounds and music come first, the common ones of the same name second.
  void SetSounds(std::string folder) { ownSounds_ = std::move(folder); }
  std::string AddressOf(const std::string& sound) const;
  void Tremble() override { Shake(); }
  const char* RevealSound() const override { return "yx_common_bling"; }

  // An icon in the strip above a scene, on screens that have one: a group of steps, or a single step.
  struct ScenePart {
    std::string icon;
    int32_t steps;
    bool alone = false;  // a single step: shows its number, not how many are done
  };
  static std::vector<ScenePart> PartsOf(const SceneScript& script, const std::string& atlas);
  void ShowParts(std::vector<ScenePart> parts);
  int32_t StepsAt(float part) const;  // number of steps that are done at this progress, 0 to 1

 private:
  void Hand(engine::Vec3 place, float scale, std::optional<engine::Vec3> second) override;
  void NoHand() override;
  void Sound(const std::string& name, bool loop) override;
  void StopSound(const std::string& name) override;
  void PauseLoopingSounds() override;
  void StopLoopingSounds() override;
  void Celebrate() override { ShowFireworks(true); }
  engine::Task<> Cover(bool on) override;
  void CoinsOrSwitch(bool coins);  // scenes show the vibration switch instead of the coins

  engine::Ref<engine::Node> root_;
  engine::Own<ScriptedScene> scene_;
  struct Heard {
    std::string name, address;
    bool loop;
    int32_t id = -1;  // of the last time that it was played
  };
  std::vector<Heard> sounds_;
  std::string ownSounds_;
  std::vector<ScenePart> parts_;
  CellContainerWrapper<> cells_;
  bool done_ = false, covered_ = false;
  Bound<DrawArea> area_{this, "Board"};
  Bound<engine::Slider> bar_{this, "SceneBar"};
  Bound<engine::Node> part_{this, "PartItem", kOptional};
  Bound<engine::Node> coins_{this, "Coins", kOptional};
  Bound<engine::Node> secondHand_{this, "SecondHand"};
};
