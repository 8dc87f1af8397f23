/*
 * Implements the lookups in the game's main tables that need a fallback, a search by range or a
 * cache. Missing rows are reported in different ways: as null, as 0, as an empty list or as a
 * default row, depending on the method. InitBoost has to run before the booster ids are read. The
 * weekly challenge works in steps: GetSuitableWeekId turns a time into a week, GetWeeklyChallenge
 * turns the week into its row, and GetWeeklyChallengeRewards uses that row's RewardGroup to find
 * the rewards.
 */
#include "config/game_config_manager.h"

#include <algorithm>

#include "config/rewards.h"
#include "core/composition.h"

GAME_SYSTEM(GameConfigManager);

namespace {
// This is an ItemId, so the item table has to keep a row with it. Without that row GetBadgeCfg can
// return null.
constexpr int32_t kDefaultBadge = 1204;
}  // namespace

RowRef<Game::Item> GameConfigManager::GetBadgeCfg(int id) {
  auto badge = GetItem(id);
  return badge ? badge : GetItem(kDefaultBadge);
}

// Goes through the items once. If several rows match a booster, the last one wins; if none does,
// its id keeps the value it had.
void GameConfigManager::InitBoost() {
  for (const Game::Item& item : ItemList()) {
    // The tables store plain numbers. A number without a matching enumerator simply fails the
    // comparisons below.
    const auto stock = ResourceId(item.ResourceId);
    const auto kind = ItemType(item.ItemType);
    if (stock == ResourceId::Magnet) InnerBoostMagnetItemId = item.ItemId;
    if (stock == ResourceId::Broom) InnerBoostBroomItemId = item.ItemId;
    if (stock == ResourceId::Windmill) InnerBoostWindmillItemId = item.ItemId;
    if (stock == ResourceId::Frozen) InnerBoostFrozenItemId = item.ItemId;
    // The kind is checked as well, so that a LightingInfinity item with the same resource can't
    // overwrite the id of the ordinary one.
    if (stock == ResourceId::Lighting && kind == ItemType::Lighting) OuterBoostLightingItemId = item.ItemId;
    if (stock == ResourceId::Clock) OuterBoostClockItemId = item.ItemId;
    if (kind == ItemType::LightingInfinity) OuterBoostInfinityLightingItemId = item.ItemId;
    if (kind == ItemType::ClockInfinity) OuterBoostInfinityClockItemId = item.ItemId;
  }
}

RowRef<Shop> GameConfigManager::GetShopCfgByProductId(std::string_view productId) {
  // Only this column is searched. An id that stands in another column of the row isn't found.
  return shop_.Find(&Shop::Product_id_google2, productId);
}
std::vector<ItemData> GameConfigManager::GetRewardsByShopId(int id) {
  auto row = GetShopCfgById(id);
  return row ? Rewards(row->ItemId, row->ItemCnt) : std::vector<ItemData>();
}
RowRef<GlobalReward> GameConfigManager::GetGlobalReward(std::string_view rewardType) {
  return globalReward_.Find(&GlobalReward::RewardType, rewardType);
}

int32_t GameConfigManager::GetAvatarUnLockType(int id) {
  auto row = avatar_.Find(&Avatar::Item_id, id);
  // 0 also stands for an avatar that isn't in the table, so the caller can't tell that from an
  // Unlock_type of 0.
  return row ? row->Unlock_type : 0;
}
int32_t GameConfigManager::GetAvatarFrameUnLockType(int id) {
  auto row = avatarFrame_.Find(&AvatarFrame::Item_id, id);
  return row ? row->Unlock_type : 0;
}
std::vector<RowRef<Avatar>> GameConfigManager::GetRobotCanUseAvatars() {
  return avatar_.AllIf([](auto& row) { return row.RobotCanUse; });
}
std::vector<RowRef<AvatarFrame>> GameConfigManager::GetRobotCanUseAvatarFrames() {
  return avatarFrame_.AllIf([](auto& row) { return row.RobotCanUse; });
}

RowRef<DailyBonus> GameConfigManager::GetDailyBonusReward(int days) {
  auto count = int(DailyBonusList().size());
  // Subtracting 1 before the modulo keeps the last day in the cycle. With 7 rows, day 8 becomes 1
  // and day 14 becomes 7, where 14 % 7 would give 0, a day the table doesn't count. This needs
  // Times to run from 1 to the number of rows.
  if (count && days > count) days = (days - 1) % count + 1;
  return dailyBonus_.Find(&DailyBonus::Times, days);
}
RowRef<GlodenHatter> GameConfigManager::GetGlodenHatterByTimes(int times) {
  auto& rows = GlodenHatterList();
  // Searches from the end for the last row whose Times has been reached, which needs rows in
  // ascending order. With Times 1, 3, 5, four times give the row for 3, and zero times give null.
  auto row = std::find_if(rows.rbegin(), rows.rend(), [&](auto& r) { return r.Times <= times; });
  return row == rows.rend() ? nullptr : &*row;
}

std::vector<RowRef<Game::CustomizedGiftPack>> GameConfigManager::GetCustomizedGiftPacks(int groupId) {
  return customizedGiftPack_.All(&Game::CustomizedGiftPack::GroupId, groupId);
}
RowRef<Game::IceBreakingPack> GameConfigManager::GetIceBreakingPackConfig(int id) {
  return iceBreakingPack_.Find(&Game::IceBreakingPack::Id, id);
}
RowRef<Game::IceBreakingPack> GameConfigManager::GetIceBreakingPackConfigByShopId(int id) {
  return iceBreakingPack_.Find(&Game::IceBreakingPack::ShopId, id);
}
RowRef<IceBreakingPackChain> GameConfigManager::GetIceBreakingPackChainConfig(int id) {
  return iceBreakingPackChain_.Find(&IceBreakingPackChain::Id, id);
}
RowRef<IslandDecorationGiftPack> GameConfigManager::GetIslandDecorationGiftPackPacks(int groupId) {
  return islandDecorationGiftPack_.Find(&IslandDecorationGiftPack::GroupId, groupId);
}
RowRef<IslandDecorationGiftPack2> GameConfigManager::GetIslandDecorationGiftPack2Packs(int groupId) {
  return islandDecorationGiftPack2_.Find(&IslandDecorationGiftPack2::GroupId, groupId);
}

RowRef<WeeklyChallenge> GameConfigManager::GetWeeklyChallenge(int weekId) {
  return weeklyChallenge_.Find(&WeeklyChallenge::Week, weekId ? weekId : 1);
}
const std::vector<RowRef<WeeklyChallengeReward>>& GameConfigManager::GetWeeklyChallengeRewards(int weekId) {
  // The method returns a reference, so the empty result has to outlive the call.
  static const std::vector<RowRef<WeeklyChallengeReward>> nothing;
  auto week = GetWeeklyChallenge(weekId);
  if (!week) return nothing;
  // The first call sorts the rewards of all groups, not just the one asked for. Later calls leave
  // the cache alone, so references returned earlier stay valid.
  if (rewardGroupCache_.empty())
    for (const WeeklyChallengeReward& row : WeeklyChallengeRewardList()) {
      auto group = std::find_if(rewardGroupCache_.begin(), rewardGroupCache_.end(),
                                [&](auto& g) { return g.first == row.RewardGroup; });
      // insert can move the elements, which makes the old iterator invalid. Its return value
      // points at the new group.
      if (group == rewardGroupCache_.end()) group = rewardGroupCache_.insert(group, {row.RewardGroup, {}});
      // The cache refers to the rows of the table and keeps their order within a group.
      group->second.push_back(&row);
    }
  for (auto& [group, rewards] : rewardGroupCache_)
    if (group == week->RewardGroup) return rewards;
  return nothing;
}
int32_t GameConfigManager::GetSuitableWeekId(int64_t timestamp) {
  auto week =
      weeklyChallenge_.FindIf([&](auto& row) { return row.StarTimeSec <= timestamp && timestamp < row.EndTimeSec; });
  return week ? week->Week : 1;
}
