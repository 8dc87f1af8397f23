#include "ui/rewards/boxes.h"

#include <algorithm>
#include <iterator>

std::string BoxPicture(int32_t grade, bool open) {
  static constexpr const char* kHues[] = {"green", "blue", "purple", "red", "gold", "pink"};
  return std::string(open ? "RewardAtlas/box-open_" : "RewardAtlas/box_") +
         kHues[std::clamp(grade, 1, int32_t(std::size(kHues))) - 1];
}
int32_t GradeOfRankBox(int32_t boxType) {
  static constexpr int32_t kGrades[] = {0, 4, 2, 1, 6, 5};
  return boxType > 0 && size_t(boxType) < std::size(kGrades) ? kGrades[boxType] : 0;
}
