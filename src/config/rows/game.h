#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Items, the shop, global settings, and what the lobby offers.

namespace Game {
// Configs/Game/item: everything a player can own, receive or spend.
struct Item {
  int32_t ItemId = 0;
  int32_t ItemType = 0;     // ItemType: how a grant is booked and shown
  int32_t ResourceId = 0;   // currency id of the economy, 0 for all else
  std::string Name;         // text key
  std::string Desc;         // text key
  int32_t MatchItemId = 0;  // TMatch.Item that stands for it in a level, 0: none
  std::string Atlas;
  std::string Icon;
  bool CanBuy = false;        // unused
  int32_t Price = 0;          // coins for one booster
  int32_t EffectValue1 = 0;   // strength of one unit: seconds, or sets of three
  bool Infinity = false;      // true: unlimited use for a time instead of a number of uses
  int32_t InfiniityTime = 0;  // seconds that one unit grants
  int32_t InfinityIcon = 0;   // icon variant of unlimited items
};

// Configs/Game/global: one row.
struct Global {
  std::string GPStoreURL;                          // store page
  std::string APPStoreURL;                         // unused
  std::string AmazonStoreURL;                      // unused
  std::string FacebookPageId;                      // unused: the address below is opened instead
  std::string FacebookLikeUsURLAndroid;            // address of the page
  std::string FacebookLikeUsURLiOS;                // unused
  int32_t FBFriendEnergyDailyClaimLimitation = 0;  // unused
  int32_t InviteRewardDiamond = 0;                 // unused
  int32_t InviteRewardLevel = 0;                   // unused
  int32_t SeverActivityDataFetchCD = 0;  // seconds between requests for the live events, and for announcements
  int32_t DiamondToGold = 0;             // unused
  int32_t MaxUserEnergy = 0;             // maximum; a new player starts with it
  int32_t EnergyGemPrice = 0;            // coins for a full refill
  int32_t EnergyRefillTime = 0;          // seconds between refills
  int32_t EnergyRefillAmount = 0;        // energy of each refill
  int32_t StarChestUnlcok = 0;
  int32_t LevelChestUnlcok = 0;
  int32_t WeeklyChallengeUnlcok = 0;
  int32_t DailyBonusUnlcok = 0;
  int32_t TeamUnlock = 0;  // unused
  int32_t FBLikeUsUnlock = 0;
  int32_t RateUsUnlock = 0;
  int32_t FBLikeUsPopCd = 0;                // seconds
  int32_t RateUsPopCd = 0;                  // unused
  float Deco_camera_focus_default = 0;      // how close the map's camera moves to a place
  float Deco_camera_focus_default_pad = 0;  // the same on wide screens
  std::string Deco_world_car_cd;            // a number for each quality tier, separated by commas
  std::string Deco_bus_max_count;           // a number for each quality tier, separated by commas
  std::string Deco_bike_cd;                 // a number for each quality tier, separated by commas
  int32_t Deco_bike_stay_min = 0;
  int32_t Deco_bike_stay_max = 0;
  int32_t LowerRevivePackNotBuyTime = 0;  // refusals after which a cheaper pack is offered
  int32_t TeamPassDayLimit = 0;           // gifts from teammates' season passes that can be claimed per day
  int32_t AvatarUnlock = 0;               // main level or screw level
  int32_t ActivityDecoUnlock = 0;
  int32_t UpdateAnnouncement = 0;
  int32_t WinStreakPopCd = 0;  // seconds
  int32_t SpeedRacePopCd = 0;  // seconds
  int32_t MinigameUnlock = 0;  // unused
  int32_t ExtraDecorationUnlock = 0;
  int32_t AvatarGiftUnlock = 0;
  int32_t AvatarGiftShowLength = 0;     // seconds for one reward level
  int32_t AvatarGiftTimeLength = 0;     // seconds for one round
  std::string OneLineInstallAtAndroid;  // ms as text; players who installed earlier may get the touch game instead
  std::string OneLineInstallAtIos;      // ms as text; players who installed earlier may get the touch game instead
  int32_t SuperLightUnlock = 0;
  int32_t SuperLightWinCnt = 0;  // wins needed; defeats before that don't reset the count
  int32_t PaySignUnlock = 0;
  std::string FindFriendInstallAtAndroid;  // ms as text; players who installed earlier don't get the mini-game
  std::string FindFriendInstallAtIos;      // ms as text; players who installed earlier don't get the mini-game
  int32_t LittlegameUnlock = 0;
  std::string PipeInstallAtAndroid;              // ms as text; players who installed earlier don't get the mini-game
  std::string PipeInstallAtIos;                  // ms as text; players who installed earlier don't get the mini-game
  std::string LineDianDianInstallAtAndroid;      // ms as text; players who installed earlier don't get the mini-game
  std::string LineDianDianInstallAtIos;          // ms as text; players who installed earlier don't get the mini-game
  std::string MakeUpInstallAtAndroid;            // ms as text; players who installed earlier don't get the mini-game
  std::string MakeUpInstallAtIos;                // ms as text; players who installed earlier don't get the mini-game
  std::string DynamicIconRegisterTimeStamp;      // unused
  std::string PipeInstallAndroidBefore;          // ms as text; players who installed later don't get the mini-game
  std::string PipeInstallIosBefore;              // ms as text; players who installed later don't get the mini-game
  std::string LineDianDianInstallAndroidBefore;  // ms as text; players who installed later don't get the mini-game
  std::string LineDianDianInstallIosBefore;      // ms as text; players who installed later don't get the mini-game
  std::string MakeUpInstallAndroidBefore;        // ms as text; players who installed later don't get the mini-game
  std::string MakeUpInstallIosBefore;            // ms as text; players who installed later don't get the mini-game
  std::string OneLineInstallAndroidBefore;       // ms as text; players who installed later don't get the mini-game
  std::string OneLineInstallIosBefore;           // ms as text; players who installed later don't get the mini-game
  std::string FindFriendInstallAndroidBefore;    // ms as text; players who installed later don't get the mini-game
  std::string FindFriendInstallIosBefore;        // ms as text; players who installed later don't get the mini-game
  std::string MiniCookingInstallAtAndroid;       // ms as text; players who installed earlier don't get the mini-game
  std::string MiniCookingInstallAtIos;           // ms as text; players who installed earlier don't get the mini-game
  std::string MiniCookingInstallAndroidBefore;   // ms as text; players who installed later don't get the mini-game
  std::string MiniCookingInstallIosBefore;       // ms as text; players who installed later don't get the mini-game
  int32_t LoginPopRegistrationTimeCheck = 0;     // full days since the install up to which a player counts as new
  int32_t LoginPopLevelCheck = 0;                // highest main level at which a player counts as new
  std::string PlotInstallAtAndroid;              // ms as text; players who installed earlier don't get the mini-game
  std::string PlotInstallAtIos;                  // ms as text; players who installed earlier don't get the mini-game
  int32_t LevelPassedGameCoinRewardCnt = 0;      // mini-game coins for a won level
  std::string ScrewOpenInstallAt;                // ms as text; players who installed later always get the screw puzzle
  std::vector<int32_t> SignInAdCoinsRange;       // lowest, highest
  std::string TmGridAddInstallAt;                // ms as text; players who installed later can unlock an eighth slot
};
}  // namespace Game

// Configs/Game/globalreward
struct GlobalReward {
  std::string RewardType;  // occasion: FBBind, APPLEBind, FBLikeUs, BeginReward ...
  std::vector<int32_t> RewardID;
  std::vector<int32_t> RewardCnt;
  std::vector<int32_t> RewardRandom;  // percent; only used for team gifts, of which one is drawn
};

// Configs/Game/guide: tutorial steps.
struct Guide {
  int32_t Id = 0;       // order among the rows of a trigger
  std::string GuideId;  // name stored when it is done
  std::string Desc;     // unused
  int32_t TriggerPosition = 0;
  std::string TriggerParam;          // "*" matches anything
  std::string TriggerCondition;      // condition that must hold; rows with one are preferred
  std::string PreGuideId;            // lesson that must be done before
  std::vector<int32_t> TargetTypes;  // what the step points at
  std::vector<std::string> TargetParams;
  bool IgnoreCache = false;    // false: remembered until the game ends
  bool SaveFlag = false;       // true: remembered in the save
  std::string SaveGroup;       // steps that are finished together with this one, separated by commas
  std::string TextGuide;       // text key
  bool NPCTextEnable = false;  // show the guide figure
  std::string NPCTextAvatar;   // sprite of the guide figure
  int32_t NPCTextPos = 0;
  std::vector<int32_t> ArrowEnable;  // one number for each target; 1: with an arrow
  std::vector<int32_t> ArrowPos;
  bool FingerEnable = false;
  bool MaskEnable = false;  // darken the screen
  bool MaskColor = false;   // false: the mask is clear and has no outline
  int32_t MaskShape = 0;    // GuideMaskShape
  int32_t ClickToFinishType = 0;
  std::string Bi;  // analytics event when done
};

// Configs/Game/shop: every product of the store.
struct Shop {
  int32_t Id = 0;                         // above 1,000,000: for the screw shop
  std::string Price;                      // US dollars as text; shown if the store gives no price
  std::string Product_id;                 // for trackers; the store may also report owned products under this id
  std::string Product_id_google2;         // store id; unique
  std::string Product_id_ios;             // unused
  std::string Product_really_id;          // unused
  std::string Product_really_id_google2;  // the store's own id of Product_id_google2; empty: the same
  std::string Product_really_id_ios;      // unused
  int32_t PurchaseType = 0;               // 0 consumable, 1 permanent, 2 subscription
  int32_t ShopType = 0;                   // IAPShopType: the feature that owns the purchase
  std::vector<int32_t> ItemId;
  std::vector<int32_t> ItemCnt;
  std::string Atlas;
  std::string Icon;
  std::string Name;                 // text key
  std::string Desc;                 // text key
  int32_t BgType = 0;               // 1: the other card design
  int32_t Market = 0;               // tag 1 to 3, 0: none
  int32_t ShowDiscount = 0;         // percent; shown instead of Market
  int32_t LmtNum = 0;               // purchases after which BundleList replaces the row, 0: no limit
  std::vector<int32_t> BundleList;  // rows that are then offered, one after another
};

// Configs/Game/avatargiftreward
struct AvatarGiftReward {
  int32_t Id = 0;
  int32_t ShopId = 0;
  std::vector<int32_t> AvatarIds;  // all of them are granted
  int32_t RewardId = 0;
  int32_t RewardCnt = 0;
  int32_t RewardLevel = 0;  // from 1
};

// Configs/Game/avatargiftround
struct AvatarGiftRound {
  int32_t Id = 0;
  int32_t PurchasedCd = 0;  // seconds until the next round if the player has bought something
  int32_t NormalCd = 0;     // seconds until the next round otherwise
  int32_t Discount = 0;     // percent
};

// Configs/Game/glodenhatter: the golden hat.
struct GlodenHatter {
  int32_t Id = 0;
  int32_t Times = 0;              // wins in a row from which it applies
  std::vector<int32_t> RewardID;  // boosters at the start of a level
  std::vector<int32_t> RewardCnt;
};

// Configs/Game/dailybonus
struct DailyBonus {
  int32_t Times = 0;              // sign-in day, from 1
  std::vector<int32_t> RewardID;  // the first one is granted
  std::vector<int32_t> RewardCnt;
  std::vector<int32_t> RandomRewardID1;  // two pools: one extra reward from each on every seventh day
  std::vector<int32_t> RandomRewardCnt1;
  std::vector<int32_t> RandomRewardPro1;
  std::vector<int32_t> RandomRewardID2;
  std::vector<int32_t> RandomRewardCnt2;
  std::vector<int32_t> RandomRewardPro2;
};

// Configs/Game/paysign
struct PaySign {
  int32_t UserGroup = 0;
  std::vector<int32_t> Times;  // number of the claim, or a range: first (included), last (excluded)
  int32_t CoinCnt = 0;
  std::vector<int32_t> RandomRewardID1;  // two pools: one extra reward from each
  std::vector<int32_t> RandomRewardCnt1;
  std::vector<int32_t> RandomRewardPro1;
  std::vector<int32_t> RandomRewardID2;
  std::vector<int32_t> RandomRewardCnt2;
  std::vector<int32_t> RandomRewardPro2;
};

// Configs/Game/levelchest: the last row repeats.
struct LevelChest {
  int32_t Level = 0;                     // levels to win until it is full
  std::vector<int32_t> RandomRewardID1;  // four pools: one reward from each
  std::vector<int32_t> RandomRewardCnt1;
  std::vector<int32_t> RandomRewardPro1;
  std::vector<int32_t> RandomRewardID2;
  std::vector<int32_t> RandomRewardCnt2;
  std::vector<int32_t> RandomRewardPro2;
  std::vector<int32_t> RandomRewardID3;
  std::vector<int32_t> RandomRewardCnt3;
  std::vector<int32_t> RandomRewardPro3;
  std::vector<int32_t> RandomRewardID4;
  std::vector<int32_t> RandomRewardCnt4;
  std::vector<int32_t> RandomRewardPro4;
};

// Configs/Game/starchest: the last row repeats.
struct StarChest {
  int32_t Star = 0;                      // stars until it is full
  std::vector<int32_t> RandomRewardID1;  // four pools: one reward from each
  std::vector<int32_t> RandomRewardCnt1;
  std::vector<int32_t> RandomRewardPro1;
  std::vector<int32_t> RandomRewardID2;
  std::vector<int32_t> RandomRewardCnt2;
  std::vector<int32_t> RandomRewardPro2;
  std::vector<int32_t> RandomRewardID3;
  std::vector<int32_t> RandomRewardCnt3;
  std::vector<int32_t> RandomRewardPro3;
  std::vector<int32_t> RandomRewardID4;
  std::vector<int32_t> RandomRewardCnt4;
  std::vector<int32_t> RandomRewardPro4;
};

namespace Game {
// Configs/Game/story: lines of the dialogues.
struct Story {
  int32_t Id = 0;
  int32_t Next_id = 0;          // 0 ends the dialogue
  std::string Desc;             // unused
  int32_t Story_type = 0;       // unused
  int32_t TriggerPosition = 0;  // StoryTrigger that starts it
  std::string TriggerParam;     // compared as text
  std::string Bi;               // unused
  std::string Bi_skip;          // unused
  int32_t Role_id = 0;          // a StoryRole
  std::string Role_param;       // pose, the last part of the picture's name
  int32_t Position = 0;         // 1: left, otherwise right
  bool Skip = false;            // unused
  std::string BgImage;          // unused
  std::string En;               // text key of the line
  int32_t Chapter = 0;          // unused
  int32_t Paragraph = 0;        // unused
};
}  // namespace Game

// Configs/Game/story_role
struct StoryRole {
  int32_t Id = 0;
  std::string Role_name;        // text key
  std::string Des;              // unused
  std::string Spine_file_name;  // empty: the character is a still picture
  std::string Pic_file_name_prefix;
};

// Configs/Game/weeklychallenge: the last week is followed by the first one again.
struct WeeklyChallenge {
  int32_t Week = 0;
  std::string WeekName;     // unused
  std::string WeekPicture;  // sprite in ContestsAtlas
  int32_t RewardGroup = 0;  // of WeeklyChallengeReward
  int32_t CollectItemId = 0;
  std::vector<int32_t> CollectItemRandomCnt;      // event items in a level; one number is drawn
  std::vector<int32_t> CollectItemRandomCntBuff;  // the same while the buff is active
  int64_t StarTimeSec = 0;                        // ms in spite of the name; inclusive
  int64_t EndTimeSec = 0;                         // ms in spite of the name; exclusive
};

// Configs/Game/weeklychallengereward
struct WeeklyChallengeReward {
  int32_t RewardGroup = 0;
  int32_t Id = 0;
  int32_t CollectNum = 0;  // items for this step alone
  int32_t RewardId = 0;
  int32_t RewardCnt = 0;
  int32_t RewardHugeShow = 0;  // 1: shown large
};

// Configs/Game/pushnotification: at least four rows; the fourth is for full energy.
struct PushNotification {
  int32_t Id = 0;
  std::string Type;          // unused
  std::string Text;          // text key
  int32_t TimeInSecond = 0;  // seconds
  int32_t TimeInDay = 0;     // unused
};

namespace Game {
// Configs/Game/revivegiftpack
struct ReviveGiftPack {
  int32_t Id = 0;
  int32_t Level = 0;  // unused
  int32_t ShopId = 0;
  int32_t Discount = 0;          // percent; 100 hides the tag
  std::vector<int32_t> ItemIds;  // the first item must be coins
  std::vector<int32_t> ItemNums;
};
}  // namespace Game

// Configs/Game/revivepriority: one row.
struct RevivePriority {
  int32_t Id = 0;
  std::vector<int32_t> Priority;  // 1 revive pack, 2 season pass; the first one available is offered
};

// Configs/Game/avatar
struct Avatar {
  int32_t Item_id = 0;       // key
  int32_t Weights = 0;       // order in the picker
  int32_t Unlock_type = 0;   // AvatarModelUnLockType
  int32_t Unlock_param = 0;  // main level for type 2
  std::string Lock_desc;     // text key
  std::string Fx_path;       // effect on the picture
  bool RobotCanUse = false;  // true: robots may have it
};

// Configs/Game/avatarframe
struct AvatarFrame : Avatar {};

// Configs/Game/badge
struct Badge {
  int32_t Item_id = 0;    // key
  int32_t Weights = 0;    // order in the picker
  std::string Lock_desc;  // text key
};

namespace Game {
// Configs/Game/icebreakingpack: unused.
struct IceBreakingPack {
  int32_t Id = 0;
  int32_t ShopId = 0;
  int32_t Discount = 0;
  std::vector<int32_t> ItemIds;
  std::vector<int32_t> ItemNums;
  int32_t BuyLimit = 0;
  int32_t ShowDayLimit = 0;
  std::string MinOnlineTime;
};
}  // namespace Game

// Configs/Game/icebreakingpackchain: unused.
struct IceBreakingPackChain {
  int32_t Id = 0;
  std::string PackName;
  std::string PackDesc;
  std::vector<int32_t> ChainPacks;
  int32_t Duration = 0;
  int32_t Cd = 0;
};

namespace Game {
// Configs/Game/customizedgiftpack
struct CustomizedGiftPack {
  int32_t Id = 0;
  int32_t GiftPackType = 0;    // 0 level reached, 1 no energy, 2 won a level that had been made much easier
  int32_t ShowTimeLength = 0;  // seconds
  int32_t CdTimeLength = 0;    // seconds until it can be shown again
  int32_t GroupId = 0;         // player group
  std::vector<int32_t> ShopIds;
  std::vector<int32_t> Conditions;     // main levels, or days since install
  std::vector<int32_t> FreeRewardIds;  // items of the free part
  std::vector<int32_t> FreeRewardCnts;
  std::string Desc;  // text key
};
}  // namespace Game

// Configs/Game/islanddecorationgiftpack
struct IslandDecorationGiftPack {
  int32_t Id = 0;
  int32_t GroupId = 0;  // player group
  int32_t ShopIds = 0;  // one shop row
  int32_t Limit = 0;    // purchases per day
};

// Configs/Game/islanddecorationgiftpack2
struct IslandDecorationGiftPack2 : IslandDecorationGiftPack {};

// Configs/ComGameSystem/startgiftpack: one row for each player group. MaxPop, WinCnt, LossCnt and MaxBuy only matter if
// the CDs are shorter than a day.
struct StartGiftPack {
  int32_t Id = 0;
  bool Open = false;
  int32_t GroupId = 0;  // player group
  int32_t UnlockLv = 0;
  int32_t MaxPop = 0;                 // popups per day
  int32_t WinCnt = 0;                 // wins in a row before another popup on the same day
  int32_t LossCnt = 0;                // the same for defeats; rarely matters, because no offer follows a defeat
  int32_t MaxBuy = 0;                 // purchases per day
  std::vector<int32_t> CDs;           // seconds until the next popup, for each of the shop rows below
  std::vector<int32_t> TMShopIds;     // for the classic lobby; one is drawn
  std::vector<int32_t> ScrewShopIds;  // for the screw lobby; one is drawn
};

// Configs/ComGameSystem/beginnergiftpack: offers in several steps; one row for each player group.
struct BeginnerGiftPack {
  int32_t Id = 0;
  bool Open = false;
  int32_t GroupId = 0;  // player group
  int32_t UnlockLv = 0;
  int32_t WinCnt = 0;                 // wins in a row before a popup
  int32_t LossCnt = 0;                // the same for defeats; rarely matters, because no offer follows a defeat
  int32_t MaxBuy = 0;                 // unused
  std::vector<int32_t> CDs;           // seconds until the next popup, for each step
  std::vector<int32_t> TMShopIds;     // one for each step, classic lobby
  std::vector<int32_t> ScrewShopIds;  // one for each step, screw lobby
  std::vector<int32_t> OpenTimes;     // number of popups for each step
};
