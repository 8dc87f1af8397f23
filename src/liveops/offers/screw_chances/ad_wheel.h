#pragma once
#include <optional>
#include <vector>
#include "config/hub/modules/ad.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/join_lobby.h"
#include "core/manager.h"
#include "engine/object/task.h"

// A wheel that videos turn. The first turn of a day has gifts of its own.
class ScrewAdWheel : public engine::Object, public Singleton<ScrewAdWheel> {
 public:
  bool IsOpen() const;  // today there is another turn
  std::vector<ItemData> Gifts() const;
  // The place of the gift that the video brought. It is the player's, whatever became of the window meanwhile.
  engine::Task<std::optional<size_t>> Turn();
  bool TryShowLuckySpinAdPopup(LobbyTurn turn);  // by itself: three times a run at most, with pauses

 private:
  RowRef<Ad::ScrewLuckySpinAd> Row() const;  // the player's; none: there is no wheel
  int32_t pops_ = 0;
};
