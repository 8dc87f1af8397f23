#include "liveops/offers/piggy_bank/piggy_bank.h"

#include "core/debug_values.h"
#include "storage/event_races.h"

namespace {

int32_t coins = 1;
void Reset(bool history) {
  PiggyBankRecords().Clear();
  if (history) HistoryData().piggyBankLast = 0;
  if (history) HistoryData().piggyBankLastBuy = false;
  PiggyBankController::Instance()->TryUnlock();
}

[[maybe_unused]] const bool piggy = AddDebugOptions(
    "[活动]收集活动",
    {Press("ActivityPiggyBank_Reset", "小猪-重置", 0, [] { Reset(true); }),
     Press("ActivityPiggyBank_Reset2", "小猪-清活动数据", 0, [] { Reset(false); }),
     Press("ActivityPiggyBank_AddCoin", "小猪-增加金币", 0, [] { PiggyBankController::Instance()->Add(coins); }),
     Value("piggyBankCoinNum", "小猪金币数量", 1, [] { return coins; }, [](int32_t count) { coins = count; })});

}  // namespace
