#pragma once
#include <utility>
#include <vector>
#include "config/hub/modules/ad.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/manager.h"
#include "engine/object/guard.h"
#include "engine/object/task.h"

// A gift after so many videos of a day.
class ScrewAdLadder : public engine::Object, public Singleton<ScrewAdLadder> {
 public:
  bool IsOpen() const;                   // something can still be reached today
  RowRef<Ad::ScrewBonusAd> Row() const;  // the player's; none: there is no ladder
  int32_t Watched() const;
  int32_t Stage() const;                       // gifts reached
  float Part() const;                          // of the whole way
  std::pair<int32_t, int32_t> ToNext() const;  // videos since the last gift, and how many the next one needs
  // The gifts that the video reached, and those of broken ones before it. They are the player's, whatever became of the
  // window meanwhile.
  engine::Task<std::vector<ItemData>> Watch();
  void PayForCutOff();  // what the video would have brought during which the game has ended

 private:
  std::vector<ItemData> Pay();
  engine::Holds watching_;
};
