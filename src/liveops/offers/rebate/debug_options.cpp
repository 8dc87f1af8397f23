#include "liveops/framework/debug_record.h"
#include "liveops/offers/rebate/rebate.h"

namespace {

StorageActivityRechargeRebate& Record() { return DebugRecord<RechargeRebateController>(RechargeRebateRecords()); }
[[maybe_unused]] const bool rebate = AddDebugOptions(
    "[活动]充值返利",
    {Press("ActivityRechargeRebateReset", "重置存档", 1, [] { RechargeRebateRecords().Clear(); }),
     Press("RechargeRebateClearClaimRecord", "清空领取记录（金额）", 1, [] { Record().gainRecord.Clear(); }),
     Press("RechargeRebateClearClaimRecord2", "清空领取记录（天）", 1, [] { Record().dailyClaimRecord.Clear(); }),
     Live("RechargeRebateTotal", "当前充值美元", 2, []() -> auto& { return Record().totalCharge; }),
     Live("RechargeRebateShowedTotal", "已展示的充值美元", 2, []() -> auto& { return Record().showedTotalCharge; }),
     Live("RechargeRebateDay", "累计天数", 2, []() -> auto& { return Record().dailyReachIndex; })});

}  // namespace
