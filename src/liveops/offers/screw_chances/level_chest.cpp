#include "liveops/offers/screw_chances/level_chest.h"

#include <algorithm>

#include "config/feature_config_managers.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/launch_steps.h"
#include "core/services/analytics_service.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

GAME_SYSTEM(ScrewLevelChestController);

namespace {

auto& Record() { return GetStorage<StorageScrew>().levelChest; }
auto& Tables() { return *ScrewGameConfigManager::Instance(); }
// The number of levels that fill a chest. At least 1, otherwise AvailableRewardNum() would never end.
int32_t Full(int32_t index) {
  auto row = Tables().GetLevelChestReward(index);
  return row ? std::max(1, row->Level) : INT32_MAX;
}
const bool begins = RegisterLaunchStep("ScrewChest", [] { ScrewLevelChestController::Instance()->TryInitProgress(); });

}  // namespace

void ScrewLevelChestController::Init() { EventDispatcher::Instance().Listen(this, &ScrewLevelChestController::OnWin); }
void ScrewLevelChestController::TryInitProgress() {
  if (Record().isInitialized) return;
  Record().curIndex = 0;
  Record().totalLevel = ScrewMainLevel();
  Record().isInitialized = true;
}
void ScrewLevelChestController::ResetLevelChest() {
  Record().isInitialized = false;
  TryInitProgress();
}
void ScrewLevelChestController::OnWin(const EventScrewGameWin& event) {
  if (event.level.special || !Record().isInitialized) return;
  ++Record().totalLevel;
  ++gained_;
}

bool ScrewLevelChestController::IsOpen() const { return ScrewMainLevel() >= Tables().GlobalConfig().LevelChestUnlcok; }
RowRef<ScrewLevelChest> ScrewLevelChestController::CurrentLevelChest() const {
  return Tables().GetLevelChestReward(Record().curIndex);
}
float ScrewLevelChestController::Part() const {
  return std::min(1.f, float(Record().totalLevel) / float(Full(Record().curIndex)));
}
int32_t ScrewLevelChestController::AvailableRewardNum() const {
  int32_t count = 0;
  for (int64_t rest = Record().totalLevel; (rest -= Full(Record().curIndex + count)) >= 0;) ++count;
  return count;
}
int32_t ScrewLevelChestController::NextRewardRequestLevel() const {
  int64_t sum = 0;
  for (int32_t i = 0, last = Record().curIndex + AvailableRewardNum(); i <= last; ++i) sum += Full(i);
  return int32_t(std::min<int64_t>(sum, INT32_MAX));
}

std::vector<ItemData> ScrewLevelChestController::Gifts(const ScrewLevelChest& chest) {
  return ItemsOf(chest.RandomRewardID, chest.RandomRewardCnt);
}
std::optional<size_t> ScrewLevelChestController::Spin() {
  auto chest = CurrentLevelChest();
  if (!IsOpen() || !chest || AvailableRewardNum() < 1) return {};
  const auto gifts = Gifts(*chest);
  const auto slot = size_t(std::max(0, DrawWeighted(chest->RandomRewardPro)));
  if (slot >= gifts.size()) return {};
  Record().totalLevel -= Full(Record().curIndex);
  ++Record().curIndex;
  CommonUtils::AddRewards({&gifts[slot], 1}, {.reason = BiUtil::ItemChangeReason::Ads});
  BiUtil::SendGameEvent(BiUtil::GameEventScrewLevelChestGet, ItemsAsText({gifts[slot]}));
  return slot;
}
