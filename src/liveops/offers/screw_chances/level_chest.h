#pragma once
#include <optional>
#include "config/rows/screw_game.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/sub_system.h"

struct EventScrewGameWin;

// Won main levels of the screw game fill one chest after another. A full chest is worth one turn of a lucky wheel.
class ScrewLevelChestController : public GlobalSystem<ScrewLevelChestController>, public IInitable {
 public:
  void Init() override;
  void TryInitProgress();  // once for each save; levels that were won before count, too
  void ResetLevelChest();

  bool IsOpen() const;
  RowRef<ScrewLevelChest> CurrentLevelChest() const;
  float Part() const;                      // how full the present chest is, from 0 to 1
  int32_t AvailableRewardNum() const;      // full chests
  int32_t NextRewardRequestLevel() const;  // the level at which the next one will be full
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  // Grants a random gift of the present chest, returns its index, and starts the next chest. Returns nullopt if the
  // chest isn't full.
  std::optional<size_t> Spin();
  static std::vector<ItemData> Gifts(const ScrewLevelChest& chest);

 private:
  void OnWin(const EventScrewGameWin& level);
  int32_t gained_ = 0;
};
