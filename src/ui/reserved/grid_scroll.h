#pragma once
#include <vector>
#include "engine/scene/node.h"

namespace engine {
class ScrollView;
}

namespace CommonUtils {

// The index of a cell among the `count` visible cells of a grid, and the sizes of the grid and its view.
struct GridCell {
  int32_t at = 0, count = 0;
  float viewportHeight = 0;
  int32_t colsPerRow = 1;
};
// Scrolls the cell's row to the top of the view, as far as the content allows. scrollFrames is the duration in
// sixtieths of a second; 0 jumps there. The content must have a Grid and be anchored at the view's upper edge.
void ScrollToRow(engine::Ref<engine::ScrollView> view, engine::Ref<engine::Node> content, const GridCell& cell,
                 int32_t scrollFrames);

// The same for the cell that shows `target`. Does nothing if that cell isn't visible.
template <class T, class Visible, class IsTarget>
void ScrollVertically2Cell(const std::vector<T>& controllers, const T& target, Visible isCellVisible,
                           IsTarget isTargetCell, engine::Ref<engine::ScrollView> view,
                           engine::Ref<engine::Node> content, float viewportHeight, int32_t colsPerRow,
                           int32_t scrollFrames) {
  GridCell cell{-1, 0, viewportHeight, colsPerRow};
  for (auto& item : controllers) {
    if (!isCellVisible(item)) continue;
    if (cell.at < 0 && isTargetCell(item, target)) cell.at = cell.count;
    ++cell.count;
  }
  if (cell.at >= 0) ScrollToRow(view, content, cell, scrollFrames);
}

}  // namespace CommonUtils
