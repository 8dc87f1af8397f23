#include "ui/scene_root.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/sprite_renderer.h"

using namespace engine;

GAME_COMPONENT(SceneRoot);

namespace {
constexpr int kScreenLayer = 5;
constexpr int32_t kCells = 30, kCellSize = 5, kSeenAcross = 4, kSeenUp = 2;

int32_t CellOf(float at) {
  return std::clamp(int32_t(std::ceil(std::clamp(at, -1000.f, 1000.f) / kCellSize)) - 1 + kCells / 2, 0, kCells - 1);
}
}  // namespace

void SceneRoot::InitImmediately() {
  mRoot = Node::Make("Root", node());
  auto camera = Node::Make("Scene Camera", node());
  camera->SetPosition({0, 0, -100});
  mSceneCamera = camera->Add<Camera>();
  mSceneCamera->half_height = 9;
  mSceneCamera->layers = ~(1 << kScreenLayer);
}
// The camera is off while no world is visible. Otherwise it would erase the backdrop of a level.
void SceneRoot::OnFrame(float) {
  auto world = shownWorld ? shownWorld() : nullptr;
  mSceneCamera->SetEnabled(world && world->Active());
}
void SceneRoot::Show(bool show) {
  if (auto world = shownWorld ? shownWorld() : nullptr) world->SetActive(show);
  OnFrame(0);  // otherwise the screens' camera would take itself for the first one in this frame, and erase the world
}

SceneRoot::Cell SceneRoot::convertPosToGridCoord(Vec2 world) { return {CellOf(world.x), CellOf(world.y)}; }
SceneRoot::Cell SceneRoot::getCenterGridCoord() const {
  Vec2 middle = mSceneCamera->TargetSize() / 2;
  return convertPosToGridCoord(mSceneCamera->ScreenToWorld(Vec3(middle)).xy());
}
bool SceneRoot::gridShowTest(int32_t x, int32_t y, Cell centre) {
  return std::abs(x - centre.x) <= kSeenAcross && std::abs(y - centre.y) <= kSeenUp;
}
bool SceneRoot::GridTest(Vec2 world) const {
  Cell cell = convertPosToGridCoord(world);
  return gridShowTest(cell.x, cell.y, getCenterGridCoord());
}

void SceneRoot::AddObjectToGrid(Ref<Node> object) {
  if (!object) return;
  std::vector<Ref<SpriteRenderer>> pictures;
  object->CollectBelow(pictures, false);
  for (auto& picture : pictures) {
    Bounds bounds = picture->WorldBounds();
    renderAndGraphicList_.push_back(
        {picture, convertPosToGridCoord(bounds.Min().xy()), convertPosToGridCoord(bounds.Max().xy())});
  }
  lastGridCenter_ = {1000, 1000};
}
void SceneRoot::checkGridVisible() {
  const Cell centre = getCenterGridCoord();
  if (centre == lastGridCenter_) return;
  lastGridCenter_ = centre;
  std::erase_if(renderAndGraphicList_, [](auto& info) { return !info.spRender; });
  for (auto& [picture, from, to] : renderAndGraphicList_) {
    // The cell of this picture that is closest to the middle of the view.
    Cell nearest{std::clamp(centre.x, from.x, to.x), std::clamp(centre.y, from.y, to.y)};
    if (picture->node()->Active()) picture->SetEnabled(gridShowTest(nearest.x, nearest.y, centre));
  }
}
