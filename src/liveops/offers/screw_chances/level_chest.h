#pragma once
#include <optional>
#include "config/rows/screw_game.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/sub_system.h"

struct EventScrewGameWin;

// Won screw levels fill a chest, then the next one. A full chest is one turn of a wheel.
class ScrewLevelChestController : public GlobalSystem<ScrewLevelChestController>, public IInitable {
 public:
  void Init() override;
  void TryInitProgress();  // once for each save: levels that were won before it count, too
  void ResetLevelChest();

  bool IsOpen() const;
  RowRef<ScrewLevelChest> CurrentLevelChest() const;
  float Part() const;                      // of the present one
  int32_t AvailableRewardNum() const;      // full chests
  int32_t NextRewardRequestLevel() const;  // the level after which the next one will be full
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  // Which of the chest's gifts it is. Granted, and the next chest begins; none: this one isn't full.
  std::optional<size_t> Spin();
  static std::vector<ItemData> Gifts(const ScrewLevelChest& chest);

 private:
  void OnWin(const EventScrewGameWin& level);
  int32_t gained_ = 0;
};
