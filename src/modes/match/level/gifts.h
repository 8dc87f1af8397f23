#pragma once
#include "engine/object/task.h"

class Match;

// What a level begins with: in main levels, boosters from the hat for wins in a row; in all levels, the boosters that
// the player has chosen.
class Gifts : public engine::Object {
 public:
  explicit Gifts(Match& match);
  int32_t HatLevel() const { return streak_; }  // wins in a row before this level
  bool SuperLight() const { return super_; }    // lightning strikes harder
  engine::Task<> ShowHat();                     // while the toys fall
  engine::Task<> Bring();                       // all of these come a second after the level has begun
  void KeepStreak();                            // called when the level is won

 private:
  void DropFromHat();
  void DropLesson(int32_t item, const char* lesson);
  void Drop(int32_t toy, int32_t count, int32_t item);
  engine::Task<> UseChosen();
  Match& match_;
  int32_t streak_ = 0;
  bool super_ = false;
};
