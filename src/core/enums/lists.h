#pragma once
#include <cstdint>

// How lists on screens lie and where they begin.

enum class UIListLayout : int32_t { Vertical, Horizontal, Grid };

enum class LoopScrollListArrangement : int32_t { Horizontal, Vertical };
enum class LoopScrollListHorizontalAlign : int32_t { Left, Middle, Right };
enum class LoopScrollListVerticalAlign : int32_t { Top, Middle, Bottom };

enum class ScrollRectTableAxis : int32_t { Horizontal, Vertical };
enum class ScrollRectTableCorner : int32_t { LeftTop, LeftBottom, RightTop, RightBottom };

enum class Internal_TableViewStatus : int32_t {
  None,
  AutoMoving,  // code scrolls it or moves a cell
};
