#pragma once
#include <vector>
#include "core/manager.h"
#include "engine/object/guard.h"
#include "engine/scene/camera.h"

namespace engine {
class SpriteRenderer;
}

// The root of the 2D world behind the screens, with its camera.
class SceneRoot : public Manager<SceneRoot> {
 public:
  void InitImmediately() override;
  void OnFrame(float) override;
  engine::Ref<engine::Node> mRoot;
  engine::Ref<engine::Camera> mSceneCamera;

  void Show(bool show);  // shows or hides the current world
  // Hides the world while the guard is held. For screens that cover all of it.
  [[nodiscard]] engine::Guard Hide() { return hidden_.Take(); }
  static inline engine::Ref<engine::Node> (*shownWorld)() = nullptr;  // set by src/decoration

  // The world is divided into 30 by 30 cells of five units, around its origin. Positions outside belong to the
  // outermost cells.
  struct Cell {
    int32_t x = 0, y = 0;
    bool operator==(const Cell&) const = default;
  };
  static Cell convertPosToGridCoord(engine::Vec2 world);
  Cell getCenterGridCoord() const;  // the cell in the middle of the view
  static bool gridShowTest(int32_t x, int32_t y, Cell centre);
  bool GridTest(engine::Vec2 world) const;  // close enough to be visible

  // Adds all pictures of an object that doesn't move. checkGridVisible disables those that are far away from the view.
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
