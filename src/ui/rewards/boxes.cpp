/*
 * Turns box types into grades, and grades into the paths of pictures. The two type tables order
 * the colours differently, so a type has to go through its own function before BoxPicture.
 */
#include "ui/rewards/boxes.h"

#include <algorithm>
#include <iterator>
#include <span>

std::string BoxPicture(int32_t grade, bool open) {
  static constexpr const char* kHues[] = {"green", "blue", "purple", "red", "gold", "pink"};
  return std::string(open ? "RewardAtlas/box-open_" : "RewardAtlas/box_") +
         kHues[std::clamp(grade, 1, int32_t(std::size(kHues))) - 1];
}
namespace {
// Types count from 1: rank type 4 reads the entry at index 3, a 6. Types outside the table give 0.
int32_t GradeIn(std::span<const int32_t> grades, int32_t boxType) {
  return boxType > 0 && size_t(boxType) <= grades.size() ? grades[size_t(boxType) - 1] : 0;
}
}  // namespace

int32_t GradeOfRankBox(int32_t boxType) {
  static constexpr int32_t kGrades[] = {4, 2, 1, 6, 5};
  return GradeIn(kGrades, boxType);
}
int32_t GradeOfStarBox(int32_t boxType) {
  static constexpr int32_t kGrades[] = {4, 6, 2, 1, 5};
  return GradeIn(kGrades, boxType);
}
