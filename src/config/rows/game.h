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
  int32_t MatchItemId = 0;  // level item that an event counts, 0: none
  std::string Atlas;
  std::string Icon;
  bool CanBuy = false;        // unused
  int32_t Price = 0;          // coins for one booster
  int32_t EffectValue1 = 0;   // strength of one unit: seconds, or sets of three
  bool Infinity = false;      // unlimited use for a time instead of a count
  int32_t InfiniityTime = 0;  // seconds a unit grants
  int32_t InfinityIcon = 0;   // icon variant of unlimited items
};

// Configs/Game/global: one row.
struct Global {
  std::string GPStoreURL;                          // store page
  std::string APPStoreURL;                         // unused
  std::string AmazonStoreURL;                      // unused
  std::string FacebookPageId;                      // for the native app
  std::string FacebookLikeUsURLAndroid;            // the page's address
  std::string FacebookLikeUsURLiOS;                // unused
  int32_t FBFriendEnergyDailyClaimLimitation = 0;  // unused
  int32_t InviteRewardDiamond = 0;                 // unused
  int32_t InviteRewardLevel = 0;                   // unused
  int32_t SeverActivityDataFetchCD = 0;            // seconds the activity list stays valid
  int32_t DiamondToGold = 0;                       // unused
  int32_t MaxUserEnergy = 0;                       // cap; also a new player's energy
  int32_t EnergyGemPrice = 0;                      // coins for a full refill
  int32_t EnergyRefillTime = 0;                    // seconds for one step
  int32_t EnergyRefillAmount = 0;                  // energy of one step
  int32_t StarChestUnlcok = 0;
  int32_t LevelChestUnlcok = 0;
  int32_t WeeklyChallengeUnlcok = 0;
  int32_t DailyBonusUnlcok = 0;
  int32_t TeamUnlock = 0;  // unused
  int32_t FBLikeUsUnlock = 0;
  int32_t RateUsUnlock = 0;
  int32_t FBLikeUsPopCd = 0;                // seconds
  int32_t RateUsPopCd = 0;                  // unused
  float Deco_camera_focus_default = 0;      // how near the map's camera goes to a place
  float Deco_camera_focus_default_pad = 0;  // the same on wide screens
  std::string Deco_world_car_cd;            // one number for each quality tier, by comma
  std::string Deco_bus_max_count;           // one number for each quality tier, by comma
  std::string Deco_bike_cd;                 // one number for each quality tier, by comma
  int32_t Deco_bike_stay_min = 0;
  int32_t Deco_bike_stay_max = 0;
  int32_t LowerRevivePackNotBuyTime = 0;  // refusals that lower the pack by one level
  int32_t TeamPassDayLimit = 0;           // team gifts claimed in a day
  int32_t AvatarUnlock = 0;               // main or screw level
  int32_t ActivityDecoUnlock = 0;
  int32_t UpdateAnnouncement = 0;
  int32_t WinStreakPopCd = 0;  // seconds
  int32_t SpeedRacePopCd = 0;  // seconds
  int32_t MinigameUnlock = 0;  // unused
  int32_t ExtraDecorationUnlock = 0;
  int32_t AvatarGiftUnlock = 0;
  int32_t AvatarGiftShowLength = 0;     // seconds for one reward level
  int32_t AvatarGiftTimeLength = 0;     // seconds for one round
  std::string OneLineInstallAtAndroid;  // install window: first ms, as text
  std::string OneLineInstallAtIos;      // install window: first ms, as text
  int32_t SuperLightUnlock = 0;
  int32_t SuperLightWinCnt = 0;  // wins in a row
  int32_t PaySignUnlock = 0;
  std::string FindFriendInstallAtAndroid;  // install window: first ms, as text
  std::string FindFriendInstallAtIos;      // install window: first ms, as text
  int32_t LittlegameUnlock = 0;
  std::string PipeInstallAtAndroid;              // install window: first ms, as text
  std::string PipeInstallAtIos;                  // install window: first ms, as text
  std::string LineDianDianInstallAtAndroid;      // install window: first ms, as text
  std::string LineDianDianInstallAtIos;          // install window: first ms, as text
  std::string MakeUpInstallAtAndroid;            // install window: first ms, as text
  std::string MakeUpInstallAtIos;                // install window: first ms, as text
  std::string DynamicIconRegisterTimeStamp;      // unused
  std::string PipeInstallAndroidBefore;          // install window: last ms, as text
  std::string PipeInstallIosBefore;              // install window: last ms, as text
  std::string LineDianDianInstallAndroidBefore;  // install window: last ms, as text
  std::string LineDianDianInstallIosBefore;      // install window: last ms, as text
  std::string MakeUpInstallAndroidBefore;        // install window: last ms, as text
  std::string MakeUpInstallIosBefore;            // install window: last ms, as text
  std::string OneLineInstallAndroidBefore;       // install window: last ms, as text
  std::string OneLineInstallIosBefore;           // install window: last ms, as text
  std::string FindFriendInstallAndroidBefore;    // install window: last ms, as text
  std::string FindFriendInstallIosBefore;        // install window: last ms, as text
  std::string MiniCookingInstallAtAndroid;       // install window: first ms, as text
  std::string MiniCookingInstallAtIos;           // install window: first ms, as text
  std::string MiniCookingInstallAndroidBefore;   // install window: last ms, as text
  std::string MiniCookingInstallIosBefore;       // install window: last ms, as text
  int32_t LoginPopRegistrationTimeCheck = 0;     // days after install with login popups
  int32_t LoginPopLevelCheck = 0;                // highest main level with login popups
  std::string PlotInstallAtAndroid;              // install window: first ms, as text
  std::string PlotInstallAtIos;                  // install window: first ms, as text
  int32_t LevelPassedGameCoinRewardCnt = 0;      // mini-game coins for a won level
  std::string ScrewOpenInstallAt;                // ms as text; who came later always gets screws
  std::vector<int32_t> SignInAdCoinsRange;       // lowest, highest
  std::string TmGridAddInstallAt;                // ms as text; from here on slot 8 can be unlocked
};
}  // namespace Game

// Configs/Game/globalreward
struct GlobalReward {
  std::string RewardType;  // occasion: FBBind, APPLEBind, FBLikeUs, BeginReward ...
  std::vector<int32_t> RewardID;
  std::vector<int32_t> RewardCnt;
  std::vector<int32_t> RewardRandom;  // weights; only a team gift draws
};

// Configs/Game/guide: tutorial steps.
struct Guide {
  int32_t Id = 0;       // order among rows of one trigger
  std::string GuideId;  // name stored when it is done
  std::string Desc;     // unused
  int32_t TriggerPosition = 0;
  std::string TriggerParam;          // * fits any
  std::string TriggerCondition;      // such rows come first
  std::string PreGuideId;            // must be done before
  std::vector<int32_t> TargetTypes;  // what the step points at
  std::vector<std::string> TargetParams;
  bool IgnoreCache = false;    // not remembered during the run
  bool SaveFlag = false;       // remembered in the save
  std::string SaveGroup;       // steps finished with this one, by comma
  std::string TextGuide;       // text key
  bool NPCTextEnable = false;  // show the guide figure
  std::string NPCTextAvatar;   // sprite of the guide figure
  int32_t NPCTextPos = 0;
  std::vector<int32_t> ArrowEnable;  // 1 for each target with an arrow
  std::vector<int32_t> ArrowPos;
  bool FingerEnable = false;
  bool MaskEnable = false;        // darken the screen
  bool MaskColor = false;         // false: the mask is clear and has no outline
  int32_t MaskShape = 0;          // hole: 1 circle, 2 oval, 3 rectangle
  int32_t ClickToFinishType = 0;  // 1 tap on target, 2 on mask, 3 anywhere
  std::string Bi;                 // analytics event when done
};

// Configs/Game/shop: every product of the store.
struct Shop {
  int32_t Id = 0;                         // above 1,000,000: screw shop
  std::string Price;                      // US dollars as text, when the store names no price
  std::string Product_id;                 // for trackers; the store may call what is owned so, too
  std::string Product_id_google2;         // store id; unique
  std::string Product_id_ios;             // unused
  std::string Product_really_id;          // unused
  std::string Product_really_id_google2;  // what the store module maps it to
  std::string Product_really_id_ios;      // unused
  int32_t PurchaseType = 0;               // 0 consumable, 1 lasting, 2 subscription
  int32_t ShopType = 0;                   // IAPShopType: the feature that owns the purchase
  std::vector<int32_t> ItemId;
  std::vector<int32_t> ItemCnt;
  std::string Atlas;
  std::string Icon;
  std::string Name;                 // text key
  std::string Desc;                 // text key
  int32_t BgType = 0;               // 1: the other card
  int32_t Market = 0;               // tag 1 to 3, 0: none
  int32_t ShowDiscount = 0;         // percent; wins over Market
  int32_t LmtNum = 0;               // purchases before BundleList takes over, 0: no limit
  std::vector<int32_t> BundleList;  // rows offered one after another after that
};

// Configs/Game/avatargiftreward
struct AvatarGiftReward {
  int32_t Id = 0;
  int32_t ShopId = 0;
  std::vector<int32_t> AvatarIds;  // one of each is granted
  int32_t RewardId = 0;
  int32_t RewardCnt = 0;
  int32_t RewardLevel = 0;  // from 1
};

// Configs/Game/avatargiftround
struct AvatarGiftRound {
  int32_t Id = 0;
  int32_t PurchasedCd = 0;  // seconds until the next round, after a purchase
  int32_t NormalCd = 0;     // the same without one
  int32_t Discount = 0;     // percent
};

// Configs/Game/glodenhatter: the golden hat.
struct GlodenHatter {
  int32_t Id = 0;
  int32_t Times = 0;              // wins in a row from which it applies
  std::vector<int32_t> RewardID;  // boosters for the level's start
  std::vector<int32_t> RewardCnt;
};

// Configs/Game/dailybonus
struct DailyBonus {
  int32_t Times = 0;              // sign-in day, from 1
  std::vector<int32_t> RewardID;  // the first one is granted
  std::vector<int32_t> RewardCnt;
  std::vector<int32_t> RandomRewardID1;  // pools: one extra reward each seventh day
  std::vector<int32_t> RandomRewardCnt1;
  std::vector<int32_t> RandomRewardPro1;
  std::vector<int32_t> RandomRewardID2;
  std::vector<int32_t> RandomRewardCnt2;
  std::vector<int32_t> RandomRewardPro2;
};

// Configs/Game/paysign
struct PaySign {
  int32_t UserGroup = 0;
  std::vector<int32_t> Times;  // one claim, or from the first to before the second
  int32_t CoinCnt = 0;
  std::vector<int32_t> RandomRewardID1;  // pools: one extra reward each
  std::vector<int32_t> RandomRewardCnt1;
  std::vector<int32_t> RandomRewardPro1;
  std::vector<int32_t> RandomRewardID2;
  std::vector<int32_t> RandomRewardCnt2;
  std::vector<int32_t> RandomRewardPro2;
};

// Configs/Game/levelchest: past the end the last row repeats.
struct LevelChest {
  int32_t Level = 0;                     // levels to fill it
  std::vector<int32_t> RandomRewardID1;  // pools: one reward each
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

// Configs/Game/starchest: past the end the last row repeats.
struct StarChest {
  int32_t Star = 0;                      // stars to fill it
  std::vector<int32_t> RandomRewardID1;  // pools: one reward each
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
  std::string Role_param;       // pose; ends the picture's name
  int32_t Position = 0;         // 1 left, else right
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
  std::string Spine_file_name;  // empty: shown as a picture
  std::string Pic_file_name_prefix;
};

// Configs/Game/weeklychallenge
struct WeeklyChallenge {
  int32_t Week = 0;
  std::string WeekName;     // unused
  std::string WeekPicture;  // under Prefabs/UI/UIWeekChallenge/Textures/
  int32_t RewardGroup = 0;  // of WeeklyChallengeReward
  int32_t CollectItemId = 0;
  std::vector<int32_t> CollectItemRandomCnt;      // one is drawn for a level
  std::vector<int32_t> CollectItemRandomCntBuff;  // while the buff runs
  int64_t StarTimeSec = 0;                        // ms in spite of the name; inclusive
  int64_t EndTimeSec = 0;                         // ms in spite of the name; exclusive
};

// Configs/Game/weeklychallengereward
struct WeeklyChallengeReward {
  int32_t RewardGroup = 0;
  int32_t Id = 0;
  int32_t CollectNum = 0;  // pieces for this step alone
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
  std::vector<int32_t> ItemIds;  // the first is the main one
  std::vector<int32_t> ItemNums;
};
}  // namespace Game

// Configs/Game/revivepriority: one row.
struct RevivePriority {
  int32_t Id = 0;
  std::vector<int32_t> Priority;  // 1 revive pack, 2 season pass; the first that can show
};

// Configs/Game/avatar
struct Avatar {
  int32_t Item_id = 0;       // key
  int32_t Weights = 0;       // order in the picker
  int32_t Unlock_type = 0;   // 1 open, 2 by level, 3 reward, 4 timed, 5 game, 6 bought
  int32_t Unlock_param = 0;  // main level for type 2
  std::string Lock_desc;     // text key
  std::string Fx_path;       // effect on the picture
  bool RobotCanUse = false;  // robots may wear it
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
  int32_t GiftPackType = 0;    // 0 level reached, 1 no energy, 2 level won
  int32_t ShowTimeLength = 0;  // seconds
  int32_t CdTimeLength = 0;    // seconds after it ends
  int32_t GroupId = 0;         // player group
  std::vector<int32_t> ShopIds;
  std::vector<int32_t> Conditions;     // main levels, or days since install
  std::vector<int32_t> FreeRewardIds;  // the free part
  std::vector<int32_t> FreeRewardCnts;
  std::string Desc;  // text key
};
}  // namespace Game

// Configs/Game/islanddecorationgiftpack
struct IslandDecorationGiftPack {
  int32_t Id = 0;
  int32_t GroupId = 0;  // player group
  int32_t ShopIds = 0;  // one shop row
  int32_t Limit = 0;    // purchases a day
};

// Configs/Game/islanddecorationgiftpack2
struct IslandDecorationGiftPack2 : IslandDecorationGiftPack {};

// Configs/ComGameSystem/startgiftpack: one row for a player group.
struct StartGiftPack {
  int32_t Id = 0;
  bool Open = false;
  int32_t GroupId = 0;  // player group
  int32_t UnlockLv = 0;
  int32_t MaxPop = 0;                 // popups a day
  int32_t WinCnt = 0;                 // streak for a later popup of the day
  int32_t LossCnt = 0;                // losses for a later popup of the day
  int32_t MaxBuy = 0;                 // purchases a day
  std::vector<int32_t> CDs;           // seconds, by place of the shop row drawn
  std::vector<int32_t> TMShopIds;     // for the classic lobby; one is drawn
  std::vector<int32_t> ScrewShopIds;  // for the screw lobby; one is drawn
};

// Configs/ComGameSystem/beginnergiftpack: a ladder of offers; one row for a player group.
struct BeginnerGiftPack {
  int32_t Id = 0;
  bool Open = false;
  int32_t GroupId = 0;  // player group
  int32_t UnlockLv = 0;
  int32_t WinCnt = 0;
  int32_t LossCnt = 0;
  int32_t MaxBuy = 0;                 // unused
  std::vector<int32_t> CDs;           // seconds for each step
  std::vector<int32_t> TMShopIds;     // one for each step, classic lobby
  std::vector<int32_t> ScrewShopIds;  // one for each step, screw lobby
  std::vector<int32_t> OpenTimes;     // popups of each step
};
