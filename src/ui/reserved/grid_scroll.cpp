#include "ui/reserved/grid_scroll.h"

#include <algorithm>

#include "engine/motion/tween.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"

using namespace engine;

namespace CommonUtils {

void ScrollToRow(Ref<ScrollView> view, Ref<Node> content, const GridCell& cell, int32_t scrollFrames) {
  auto grid = content ? content->Get<Grid>() : nullptr;
  if (!view || !grid || cell.colsPerRow < 1) return;
  float height = (*grid->cell).y, step = height + (*grid->gap).y;
  int32_t rows = (cell.count + cell.colsPerRow - 1) / cell.colsPerRow;
  int32_t seen = height > 0 ? int32_t(cell.viewportHeight / height) : 0;
  int32_t top = std::min(cell.at / cell.colsPerRow, std::max(rows - seen, 0));

  UIRect& rect = RectOf(content);
  float whole = rect.Size().y > 1 ? rect.Size().y : float(rows) * step;  // it may not be laid out yet
  float y = std::min(float(top) * step, std::max(whole - cell.viewportHeight, 0.f));
  view->Stop();
  auto put = [content](float to) { RectOf(content).SetAnchoredPosition({RectOf(content).AnchoredPosition().x, to}); };
  if (scrollFrames == 0) return put(y);
  Count(rect.AnchoredPosition().y, y, float(scrollFrames) / 60, {content.get(), put}).SetTarget(content);
}

}  // namespace CommonUtils
