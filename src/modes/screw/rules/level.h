#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "core/enums/screw.h"
#include "engine/scene/math.h"

// A level as its file describes it. Positions are in board units, x to the right and y up; layer 0 is the lowest.
// Screws are identified by their index in the list, also in blockers.

struct ScrewPlanBlocker {
  ScrewBlocker kind = ScrewBlocker::NONE;
  int32_t screw = 0;            // the one that it is on
  int32_t count = 0;            // a bomb's moves; 1: a shutter that starts closed
  std::vector<int32_t> others;  // the other screws of a rope or a tie; the screw with the key of a lock
};
struct ScrewPlanScrew {
  int32_t id = 0;  // as in the file and in the player's records
  int32_t layer = 0;
  engine::Vec2 at;
  ColorType color{};
  ScrewShape shape{};
};
struct ScrewPlanPanel {
  int32_t layer = 0;
  int32_t form = 0;  // number of its picture
  ColorType color{};
  engine::Vec2 at, scale{1, 1};
  float turn = 0;  // degrees
  std::vector<engine::Vec2> holes;
};
struct ScrewPlanBox {
  ColorType color{};
  std::vector<ScrewShape> shapes;  // one for each slot
};
struct ScrewPlan {
  std::string guide;  // text key; usually empty
  engine::Vec2 guideAt;
  int32_t layers = 0;
  std::vector<ScrewPlanPanel> panels;      // the lowest first
  std::vector<ScrewPlanScrew> screws;      // the lowest first
  std::vector<ScrewPlanBlocker> blockers;  // in the order of their screws
  std::vector<ScrewPlanBox> boxes;         // in the order in which they are filled
};

// Returns what is wrong with the file; empty if the level can be played.
std::string ReadScrewPlan(std::string_view file, ScrewPlan& plan);
