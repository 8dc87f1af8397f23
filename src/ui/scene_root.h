#pragma once
#include <vector>
#include "core/manager.h"
#include "engine/object/guard.h"
#include "engine/scene/camera.h"

namespace engine {
class SpriteRenderer;
}

// The top of the flat world behind the screens, with the camera that looks at it.
class SceneRoot : public Manager<SceneRoot> {
 public:
  void InitImmediately() override;
  void OnFrame(float) override;
  engine::Ref<engine::Node> mRoot;
  engine::Ref<engine::Camera> mSceneCamera;

  void Show(bool show);  // the world that is there now
  // Out of sight while anybody holds it: behind what fills the screen.
  [[nodiscard]] engine::Guard Hide() { return hidden_.Take(); }
  static inline engine::Ref<engine::Node> (*CurrentWorld)() = nullptr;

  // The world in cells of five units, thirty each way around its middle. What lies beyond counts to the outermost.
  struct Cell {
    int32_t x = 0, y = 0;
    bool operator==(const Cell&) const = default;
  };
  static Cell convertPosToGridCoord(engine::Vec2 world);
  Cell getCenterGridCoord() const;  // in the middle of what is seen
  static bool gridShowTest(int32_t x, int32_t y, Cell centre);
  bool GridTest(engine::Vec2 world) const;  // near enough to be seen

  // All pictures of a thing that stays in its place: checkGridVisible switches off those that are far away.
  void AddObjectToGrid(engine::Ref<engine::Node> object);
  void checkGridVisible();  // cheap while the view stays within a cell

 private:
  struct SpGridInfo {
    engine::Ref<engine::SpriteRenderer> spRender;
    Cell from, to;
  };
  engine::Holds hidden_{[this](bool hidden) { Show(!hidden); }};
  std::vector<SpGridInfo> renderAndGraphicList_;
  Cell lastGridCenter_{1000, 1000};
};
