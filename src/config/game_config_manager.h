/*
 * Provides the tables that many features share and the lookups in them. Items are the common
 * ground: badges, boosters and shop rewards are all expressed as item ids. The List methods return
 * whole tables by reference, and the lookups return references to single rows, which can be null.
 * Two parts hold state beyond the tables: the booster ids, which InitBoost fills, and the cache of
 * weekly rewards, which fills itself on first use. The rest reads the tables anew on each call.
 */
#pragma once
#include "config/rows/game.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/item_types.h"
#include "core/sub_system.h"

// Items, the shop, global settings, and what the lobby offers. Used by nearly every feature.
class GameConfigManager : public GlobalSystem<GameConfigManager> {
 public:
  const std::vector<Game::Item>& ItemList() { return item_.Rows(); }
  // Returned as a reference, so there is no null to test for. The table is expected to have its
  // row.
  const Game::Global& GlobalConfig() { return global_.First(); }
  const std::vector<GlobalReward>& GlobalRewardList() { return globalReward_.Rows(); }
  const std::vector<Guide>& GuideList() { return guide_.Rows(); }
  // To find a single row, use GetShopCfgById or GetShopCfgByProductId instead of searching this
  // list.
  const std::vector<Shop>& ShopList() { return shop_.Rows(); }
  const std::vector<AvatarGiftReward>& AvatarGiftRewardList() { return avatarGiftReward_.Rows(); }
  const std::vector<AvatarGiftRound>& AvatarGiftRoundList() { return avatarGiftRound_.Rows(); }
  const std::vector<GlodenHatter>& GlodenHatterList() { return glodenHatter_.Rows(); }
  // The number of rows is also the length of the cycle in GetDailyBonusReward, so adding a row
  // makes the cycle a day longer.
  const std::vector<DailyBonus>& DailyBonusList() { return dailyBonus_.Rows(); }
  const std::vector<PaySign>& PaySignList() { return paySign_.Rows(); }
  const std::vector<LevelChest>& LevelChestList() { return levelChest_.Rows(); }
  const std::vector<StarChest>& StarChestList() { return starChest_.Rows(); }
  const std::vector<Game::Story>& StoryList() { return story_.Rows(); }
  const std::vector<StoryRole>& StoryRoleList() { return storyRole_.Rows(); }
  const std::vector<WeeklyChallenge>& WeeklyChallengeList() { return weeklyChallenge_.Rows(); }
  // Holds the rewards of all weeks. GetWeeklyChallengeRewards picks out those of one week.
  const std::vector<WeeklyChallengeReward>& WeeklyChallengeRewardList() { return weeklyChallengeReward_.Rows(); }
  const std::vector<PushNotification>& PushNotificationList() { return pushNotification_.Rows(); }
  const std::vector<Game::ReviveGiftPack>& ReviveGiftPackList() { return reviveGiftPack_.Rows(); }
  const std::vector<RevivePriority>& RevivePriorityList() { return revivePriority_.Rows(); }
  const std::vector<Avatar>& AvatarList() { return avatar_.Rows(); }
  const std::vector<AvatarFrame>& AvatarFrameList() { return avatarFrame_.Rows(); }
  // These are the rows of the badge table. GetBadgeCfg doesn't read them; it returns the badge's
  // row in the item table.
  const std::vector<Badge>& BadgeList() { return badge_.Rows(); }
  const std::vector<Game::IceBreakingPack>& IceBreakingPackList() { return iceBreakingPack_.Rows(); }
  const std::vector<IceBreakingPackChain>& IceBreakingPackChainList() { return iceBreakingPackChain_.Rows(); }
  const std::vector<Game::CustomizedGiftPack>& CustomizedGiftPackList() { return customizedGiftPack_.Rows(); }
  const std::vector<IslandDecorationGiftPack>& IslandDecorationGiftPackList() {
    return islandDecorationGiftPack_.Rows();
  }
  // The second island decoration pack has its own table and row type. Its rows don't appear in
  // IslandDecorationGiftPackList.
  const std::vector<IslandDecorationGiftPack2>& IslandDecorationGiftPack2List() {
    return islandDecorationGiftPack2_.Rows();
  }

  // --- items
  RowRef<Game::Item> GetItem(int id) { return item_.Find(&Game::Item::ItemId, id); }
  // Find the item that stands for a resource of the account, such as coins, by its name or its number in tables.
  RowRef<Game::Item> GetItemByResourceId(ResourceId resource) { return GetItemByResourceId(int(resource)); }
  // The overload for the enum ends up here. A resource number isn't an item id, so don't pass one
  // to GetItem.
  RowRef<Game::Item> GetItemByResourceId(int resourceId) { return item_.Find(&Game::Item::ResourceId, resourceId); }
  // It doesn't check that the item found is a badge: the id of any existing item returns that
  // item.
  RowRef<Game::Item> GetBadgeCfg(int id);  // the default badge if there is no such item

  // Item ids of the boosters, 0 until InitBoost has looked them up at launch.
  int32_t InnerBoostMagnetItemId = 0;
  int32_t InnerBoostBroomItemId = 0;
  int32_t InnerBoostWindmillItemId = 0;
  int32_t InnerBoostFrozenItemId = 0;
  // Set only by an item whose resource and kind are both Lighting.
  int32_t OuterBoostLightingItemId = 0;
  int32_t OuterBoostClockItemId = 0;
  // The two ids for infinite boosters are found by the item's kind alone, whatever its resource
  // is.
  int32_t OuterBoostInfinityLightingItemId = 0;
  int32_t OuterBoostInfinityClockItemId = 0;
  // Call it before reading the ids above. A second call searches again but doesn't first reset the
  // ids to 0.
  void InitBoost();

  // --- shop
  RowRef<Shop> GetShopCfgById(int id) { return shop_.Find(&Shop::Id, id); }
  RowRef<Shop> GetShopCfgByProductId(std::string_view productId);  // by its id in the store
  // The list is a new one on each call, so the caller may change it.
  std::vector<ItemData> GetRewardsByShopId(int id);                // empty if the row is missing or inconsistent
  RowRef<GlobalReward> GetGlobalReward(std::string_view rewardType);

  // --- the player's look
  int32_t GetAvatarUnLockType(int id);
  // The id is that of the frame's item. Returns 0 if there is no such frame.
  int32_t GetAvatarFrameUnLockType(int id);
  // Goes through the whole table on each call and returns the avatars marked with RobotCanUse. The
  // list is empty if none is marked.
  std::vector<RowRef<Avatar>> GetRobotCanUseAvatars();
  std::vector<RowRef<AvatarFrame>> GetRobotCanUseAvatarFrames();

  // --- sign-in, streaks, chests
  RowRef<DailyBonus> GetDailyBonusReward(int days);  // after the last day the table starts over
  // Returns the last row whose Times isn't above times, or null if even the first step hasn't been
  // reached. Keep the table sorted by Times.
  RowRef<GlodenHatter> GetGlodenHatterByTimes(int times);
  // index is a position counted from 0. Past the end of the table the last chest is given again,
  // and the star chests work the same way.
  RowRef<LevelChest> GetLevelChestReward(int index) { return levelChest_.AtOrLast(index); }
  RowRef<StarChest> GetStarChestReward(int index) { return starChest_.AtOrLast(index); }

  // --- offers
  std::vector<RowRef<Game::CustomizedGiftPack>> GetCustomizedGiftPacks(int groupId);
  RowRef<Game::IceBreakingPack> GetIceBreakingPackConfig(int id);
  // Finds the same kind of row as the method above, but by the shop entry that sells the pack. The
  // two ids aren't interchangeable.
  RowRef<Game::IceBreakingPack> GetIceBreakingPackConfigByShopId(int id);
  RowRef<IceBreakingPackChain> GetIceBreakingPackChainConfig(int id);
  // Despite the plural in the name this returns a single row, and so does the next method.
  // GetCustomizedGiftPacks does return a list for its group.
  RowRef<IslandDecorationGiftPack> GetIslandDecorationGiftPackPacks(int groupId);
  RowRef<IslandDecorationGiftPack2> GetIslandDecorationGiftPack2Packs(int groupId);

  // --- story and weekly challenge
  RowRef<Game::Story> GetStoryCfg(int id) { return story_.Find(&Game::Story::Id, id); }
  RowRef<StoryRole> GetStoryRoleCfg(int id) { return storyRole_.Find(&StoryRole::Id, id); }
  // A week that isn't in the table gives null; only 0 is replaced.
  RowRef<WeeklyChallenge> GetWeeklyChallenge(int weekId);  // week 0 counts as week 1
  // The reference leads into a cache inside the manager, or to a shared empty list if the week or
  // its rewards are missing. Copy the list if you need to change it.
  const std::vector<RowRef<WeeklyChallengeReward>>& GetWeeklyChallengeRewards(int weekId);
  // The fallback to 1 means that a result of 1 doesn't prove that week 1 is running.
  int32_t GetSuitableWeekId(int64_t timestamp);  // timestamp in ms; returns 1 if no week contains it

 private:
  // The source for GetItem, the badges and the booster ids.
  Table<Game::Item> item_{"Configs/Game/item"};
  Table<Game::Global> global_{"Configs/Game/global"};
  Table<GlobalReward> globalReward_{"Configs/Game/globalreward"};
  Table<Guide> guide_{"Configs/Game/guide"};
  Table<Shop> shop_{"Configs/Game/shop"};
  Table<AvatarGiftReward> avatarGiftReward_{"Configs/Game/avatargiftreward"};
  Table<AvatarGiftRound> avatarGiftRound_{"Configs/Game/avatargiftround"};
  Table<GlodenHatter> glodenHatter_{"Configs/Game/glodenhatter"};
  Table<DailyBonus> dailyBonus_{"Configs/Game/dailybonus"};
  Table<PaySign> paySign_{"Configs/Game/paysign"};
  Table<LevelChest> levelChest_{"Configs/Game/levelchest"};
  Table<StarChest> starChest_{"Configs/Game/starchest"};
  Table<Game::Story> story_{"Configs/Game/story"};
  // This path has an underscore, while the others in this class are just the row type in lower
  // case.
  Table<StoryRole> storyRole_{"Configs/Game/story_role"};
  Table<WeeklyChallenge> weeklyChallenge_{"Configs/Game/weeklychallenge"};
  // rewardGroupCache_ refers to rows of this table, so they must stay in place once the cache is
  // filled.
  Table<WeeklyChallengeReward> weeklyChallengeReward_{"Configs/Game/weeklychallengereward"};
  Table<PushNotification> pushNotification_{"Configs/Game/pushnotification"};
  Table<Game::ReviveGiftPack> reviveGiftPack_{"Configs/Game/revivegiftpack"};
  Table<RevivePriority> revivePriority_{"Configs/Game/revivepriority"};
  Table<Avatar> avatar_{"Configs/Game/avatar"};
  Table<AvatarFrame> avatarFrame_{"Configs/Game/avatarframe"};
  Table<Badge> badge_{"Configs/Game/badge"};
  Table<Game::IceBreakingPack> iceBreakingPack_{"Configs/Game/icebreakingpack"};
  Table<IceBreakingPackChain> iceBreakingPackChain_{"Configs/Game/icebreakingpackchain"};
  Table<Game::CustomizedGiftPack> customizedGiftPack_{"Configs/Game/customizedgiftpack"};
  Table<IslandDecorationGiftPack> islandDecorationGiftPack_{"Configs/Game/islanddecorationgiftpack"};
  Table<IslandDecorationGiftPack2> islandDecorationGiftPack2_{"Configs/Game/islanddecorationgiftpack2"};
  // Rewards by reward group, filled on first use.
  std::vector<std::pair<int32_t, std::vector<RowRef<WeeklyChallengeReward>>>> rewardGroupCache_;
};
