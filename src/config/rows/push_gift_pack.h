#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Gift packs whose price depends on what the player has paid so far.

namespace PushGiftPack {
// Configs/PushGiftPack/base: one row.
struct Base {
  int32_t UnlockInstallDay = 0;  // days since install
  int32_t UnlockLevel = 0;       // unused
  int32_t PopFailTImes = 0;      // the next pack is offered once levelFailTimes in the save reaches this
  int32_t Duration = 0;          // seconds
  int32_t PauseDay = 0;          // days without an offer after a purchase at a new highest price
  int32_t CheckGradeDays = 0;    // days for which a purchase counts
  int32_t CheckGradeTimes = 0;   // purchases at the highest price after which the grade rises
  int32_t BaseGift = 0;          // shop row to start from if the last offered one no longer exists
};

// Configs/PushGiftPack/grade
struct Grade {
  int32_t Id = 0;
  int32_t ShopId = 0;
  int32_t RawShopId = 0;   // shop row whose price is shown as the old price
  int32_t Type = 0;        // PushGiftPackType
  int32_t GradeNum = 0;    // the higher, the more expensive
  std::string PriceGrade;  // decimal number as text
  std::string PriceTag;    // text key
};
}  // namespace PushGiftPack
