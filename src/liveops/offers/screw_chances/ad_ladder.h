#pragma once
#include <utility>
#include <vector>
#include "config/hub/modules/ad.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/manager.h"
#include "engine/object/guard.h"
#include "engine/object/task.h"

// Gifts for watching certain numbers of videos in a day.
class ScrewAdLadder : public engine::Object, public Singleton<ScrewAdLadder> {
 public:
  bool IsOpen() const;                   // there are gifts left for today
  RowRef<Ad::ScrewBonusAd> Row() const;  // for the player's group; null: there is none
  int32_t Watched() const;
  int32_t Stage() const;                       // number of gifts reached
  float Part() const;                          // progress to the last gift, from 0 to 1
  std::pair<int32_t, int32_t> ToNext() const;  // videos since the last gift, and how many the next one needs
  // Plays a video. Returns the gifts that it has reached, together with those of earlier videos that were interrupted.
  // They are granted even if the window has been closed by then.
  engine::Task<std::vector<ItemData>> Watch();
  void PayForCutOff();  // if the game was closed during a video, grants its gifts

 private:
  std::vector<ItemData> Pay();
  engine::Holds watching_;
};
