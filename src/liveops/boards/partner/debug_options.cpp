#include "liveops/boards/partner/partner.h"
#include "liveops/framework/debug_record.h"

namespace {

[[maybe_unused]] const bool partner =
    AddDebugOptions("[活动]双人合作", {Live("ActivityPartnerToken", "设置代币", 2, []() -> auto& {
                      Pair().HasPartner();  // creates the record
                      return DebugRecord<PartnerActivityController>(PartnerRecords()).tokenCnt;
                    })});

}  // namespace
