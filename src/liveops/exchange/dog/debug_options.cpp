#include "liveops/exchange/dog/dog.h"
#include "liveops/framework/debug_record.h"

namespace {

StorageActivityShibaInu& Record() {
  ShibaInuController::Instance()->GetIntegral();  // creates the record
  return DebugRecord<ShibaInuController>(ShibaInuRecords());
}

[[maybe_unused]] const bool dog =
    AddDebugOptions("[活动]礼包活动",
                    {Live("ShibaInuIntegral", "兑换活动-兑换活动积分", 1, []() -> auto& { return Record().integral; }),
                     Press("ResetShibaInu", "兑换活动-重置存档", 2, [] { ShibaInuRecords().Clear(); })});

}  // namespace
