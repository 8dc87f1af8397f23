#pragma once
#include <vector>
#include "engine/scene/node.h"

namespace engine {
class ScrollView;
}

namespace CommonUtils {

// Which cell of a grid, of how many that show, and how the grid is seen.
struct GridCell {
  int32_t at = 0, count = 0;
  float viewportHeight = 0;
  int32_t colsPerRow = 1;
};
// Brings the cell's row to the top of the view, as far as the content reaches, in so many sixtieths of a second; 0: at
// once. The content bears the grid and hangs from the view's upper edge.
void ScrollToRow(engine::Ref<engine::ScrollView> view, engine::Ref<engine::Node> content, const GridCell& cell,
                 int32_t scrollFrames);

// The same for the cell that shows a target. Nothing moves when it isn't among those that show.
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
