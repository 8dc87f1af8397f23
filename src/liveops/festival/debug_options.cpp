#include "liveops/festival/festival.h"
#include "liveops/framework/debug_record.h"

namespace {

StorageActivityHappyFood& Record() {
  HappyFoodController::Instance()->Tickets();  // creates the record
  return DebugRecord<HappyFoodController>(HappyFoodRecords());
}

[[maybe_unused]] const bool festival = AddDebugOptions(
    "[活动]美食活动", {Press("HappyFoodReset", "重置存档", 1, [] { HappyFoodRecords().Clear(), QuitApp(); }),
                       Value(
                           "HappyFoodTicket", "设置美食活动门票", 2, [] { return *Record().ticket; },
                           [](int32_t tickets) {
                             if (HappyFoodController::Instance()->IsOpen()) Record().ticket = tickets;
                           }),
                       Live("HappyFoodCollectSet", "设置收集金币数量", 3, []() -> auto& { return Record().collect; }),
                       Press("HappyFoodSetRankNotClaimed", "设置排行榜未领取", 4, [] { Record().isClaimRank = false; }),
                       Press("HappyFoodGiftPackReset", "重置礼包购买", 5, [] { Record().isBuyGiftPack = false; })});

}  // namespace
