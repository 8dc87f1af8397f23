#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Gift packs that follow what a player pays.

namespace PushGiftPack {
// Configs/PushGiftPack/base: one row.
struct Base {
  int32_t UnlockInstallDay = 0;  // days since install
  int32_t UnlockLevel = 0;       // unused
  int32_t PopFailTImes = 0;      // lost levels before the next one
  int32_t Duration = 0;          // seconds
  int32_t PauseDay = 0;          // days without a push after a dearer purchase
  int32_t CheckGradeDays = 0;    // days that purchases count
  int32_t CheckGradeTimes = 0;   // purchases at the top price that raise the grade
  int32_t BaseGift = 0;          // shop row without any record
};

// Configs/PushGiftPack/grade
struct Grade {
  int32_t Id = 0;
  int32_t ShopId = 0;
  int32_t RawShopId = 0;   // shown as the price before
  int32_t Type = 0;        // 1 coins, 2 mixed
  int32_t GradeNum = 0;    // higher is dearer
  std::string PriceGrade;  // decimal number as text
  std::string PriceTag;    // text key
};
}  // namespace PushGiftPack
