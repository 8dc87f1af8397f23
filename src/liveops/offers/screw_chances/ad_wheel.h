#pragma once
#include <optional>
#include <vector>
#include "config/hub/modules/ad.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/join_lobby.h"
#include "core/manager.h"
#include "engine/object/task.h"

// A lucky wheel: each video pays for a turn. The first turn of a day has its own gifts.
class ScrewAdWheel : public engine::Object, public Singleton<ScrewAdWheel> {
 public:
  bool IsOpen() const;  // there is a turn left today
  std::vector<ItemData> Gifts() const;
  // Plays a video and returns the index of the gift that was won. It is granted even if the window has been closed by
  // then.
  engine::Task<std::optional<size_t>> Turn();
  bool TryShowLuckySpinAdPopup(LobbyTurn turn);  // at most three times after each start of the game, with pauses

 private:
  RowRef<Ad::ScrewLuckySpinAd> Row() const;  // for the player's group; null: there is no wheel
  int32_t pops_ = 0;
};
