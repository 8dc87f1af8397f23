#include "economy/unlimit_item_model.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/time/time_text.h"
#include "engine/platform/platform.h"
#include "items/res_util.h"
#include "items/rewards.h"
#include "storage/currency.h"
#include "storage/storage_manager.h"

GAME_SYSTEM(UnlimitItemModel);

namespace {

auto& Ends() { return GetStorage<StorageCurrency>().unlimitItemEndUTCTimeInSecondsDict; }
int64_t Now() { return int64_t(engine::Platform::Get().NowMs()); }

void Grant(const Game::Item& row, const ItemData& item, const BiUtil::ItemChangeReasonArgs& reason) {
  UnlimitItemModel::Instance()->AddUnlimitedItemTime(CommonUtils::GetItemType(row),
                                                     CommonUtils::RewardTimeMs(row, item), reason);
}
const bool receives = RegisterReward(ItemType::ClockInfinity, &Grant) &&
                      RegisterReward(ItemType::LightingInfinity, &Grant) &&
                      RegisterReward(ItemType::WeeklyChallengeBuff, &Grant);

}  // namespace

int64_t UnlimitItemModel::UnlimitedItemLeftTime(ItemType type) const {
  return std::max<int64_t>(0, Ends().Get(int32_t(type)) * 1000 - Now());
}
void UnlimitItemModel::AddUnlimitedItemTime(ItemType type, int64_t ms, const BiUtil::ItemChangeReasonArgs& args) {
  const int64_t end = IsUnlimitedItem(type) ? Ends().Get(int32_t(type)) + ms / 1000 : (Now() + ms) / 1000;
  Ends().Set(int32_t(type), end);
  BiUtil::SendItemChangeEvent(BiUtil::Item(ResUtil::ConvertItemTypeToBiItem(type)), ms / 1000, end, args);
  if (type == ItemType::WeeklyChallengeBuff)
    EventDispatcher::Instance().DispatchEvent(EventName::WeeklyChallengeStateReset);
}
std::string UnlimitItemModel::ParseRewardNumText(ItemType type) const {
  return CommonUtils::GetUnlimiteLeftTimeString(UnlimitedItemLeftTime(type));
}
