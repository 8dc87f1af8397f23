#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "core/enums/screw.h"
#include "engine/scene/math.h"

// A level as its file tells it. Places are units of the board, x right, y up; layer 0 lies lowest. Screws are named by
// their place in the list, also in what holds them.

struct ScrewPlanBlocker {
  ScrewBlocker kind = ScrewBlocker::NONE;
  int32_t screw = 0;            // that it sits on
  int32_t count = 0;            // a bomb's moves; 1: a shutter that starts closed
  std::vector<int32_t> others;  // a rope's and a tie's screws, a lock's key
};
struct ScrewPlanScrew {
  int32_t id = 0;  // in the file, and in the player's records
  int32_t layer = 0;
  engine::Vec2 at;
  ColorType color{};
  ScrewShape shape{};
};
struct ScrewPlanPanel {
  int32_t layer = 0;
  int32_t form = 0;  // of its picture
  ColorType color{};
  engine::Vec2 at, scale{1, 1};
  float turn = 0;  // degrees
  std::vector<engine::Vec2> holes;
};
struct ScrewPlanBox {
  ColorType color{};
  std::vector<ScrewShape> shapes;  // one a slot
};
struct ScrewPlan {
  std::string guide;  // a text's key; mostly none
  engine::Vec2 guide_at;
  int32_t layers = 0;
  std::vector<ScrewPlanPanel> panels;      // the lowest first
  std::vector<ScrewPlanScrew> screws;      // the lowest first
  std::vector<ScrewPlanBlocker> blockers;  // in the order of their screws
  std::vector<ScrewPlanBox> boxes;         // in the order in which they are filled
};

// Answers what is wrong with the file, or nothing: a level that is read can be played.
std::string ReadScrewPlan(std::string_view file, ScrewPlan& plan);
