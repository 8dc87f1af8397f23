#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "config/rows/game_system.h"

// Events in which players collect and exchange items.
// The comment of each row begins with the name of its table in the event.

// base: one row.
struct CollectCoinBase {
  int32_t Id = 0;
  std::vector<int32_t> OpenType;       // conditions to open
  std::vector<int32_t> OpenTypeParam;  // parameter of each condition
  std::string ResPath;                 // unused
  std::string Atlas;                   // unused
  int32_t ItemID = 0;                  // event item
  std::vector<int32_t> ItemRandomCnt;  // event items in a level; one number is drawn
  int32_t PreviewLevel = 0;            // shown from this level on, but locked
  int32_t UnlockLevel = 0;
};

// rewards: one row for each round, in this order.
struct CollectCoinRewards {
  int32_t Id = 0;
  int32_t Round = 0;
  int32_t CollectNum = 0;                // items for this chest alone
  int32_t ChestShow = 0;                 // unused
  std::vector<int32_t> RandomRewardID1;  // at most one item is drawn from each of three pools
  std::vector<int32_t> RandomRewardCnt1;
  std::vector<int32_t> RandomRewardPro1;  // percent
  std::vector<int32_t> RandomRewardID2;
  std::vector<int32_t> RandomRewardCnt2;
  std::vector<int32_t> RandomRewardPro2;
  std::vector<int32_t> RandomRewardID3;
  std::vector<int32_t> RandomRewardCnt3;
  std::vector<int32_t> RandomRewardPro3;
};

// base: one row.
struct CollectDiamondBase : CollectCoinBase {};

// rewards: stages within a round. The first CollectNum of a round includes the items of all earlier rounds.
struct CollectDiamondRewards : CollectCoinRewards {};

// base: one row.
struct CollectGuildBase {
  int32_t Id = 0;
  std::vector<int32_t> OpenType;          // conditions to open
  std::vector<int32_t> OpenTypeParam;     // parameter of each condition
  std::string ResPath;                    // unused
  std::string Atlas;                      // unused
  int32_t ItemID = 0;                     // event item
  std::vector<int32_t> ItemRandomCnt;     // event items in a level; one number is drawn
  std::vector<int32_t> ItemRandomWeight;  // weights of these numbers
};

// rewards: three rows.
struct CollectGuildRewards {
  int32_t Id = 0;
  int32_t CollectNum = 0;  // total of the whole team
  int32_t BoxType = 0;     // unused
  std::vector<int32_t> RewardID;
  std::vector<int32_t> RewardCnt;
};

// base: one row.
struct DigTreasureBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t PreviewLevel = 0;               // shown from this level on, but locked
  int32_t ItemID = 0;                     // event item
  std::vector<int32_t> ItemRandomCnt;     // event items in a level; one number is drawn
  std::vector<int32_t> ItemRandomWeight;  // percent
  int32_t FreeNumber = 0;                 // shovels given once
};

// level
struct DigTreasureLevel {
  int32_t Id = 0;
  int32_t Size = 0;               // blocks per side
  int32_t BlockSize = 0;          // side of a block on the screen
  std::vector<int32_t> RewardID;  // in the level's box
  std::vector<int32_t> RewardCnt;
};

// itempos: one is drawn for a level.
struct DigTreasureItemPos {
  int32_t Id = 0;
  int32_t LevelId = 0;
  std::vector<int32_t> ItemIds;  // treasures
  std::vector<int32_t> X;        // column of each, from the left
  std::vector<int32_t> Y;        // row of each, from the top
};

// item
struct DigTreasureItem {
  int32_t Id = 0;
  int32_t Width = 0;   // blocks
  int32_t Height = 0;  // blocks
  std::string Icon;
  std::string Atlas;
};

// base: one row.
struct HappyFoodBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t PopupCD = 0;                     // seconds
  std::vector<int32_t> DifficultToTicket;  // tickets for a won level, by difficulty
  int32_t DefaultTicket = 0;               // tickets given once
};

// giftpack
struct HappyFoodGiftPack {
  int32_t Id = 0;
  int32_t ShopId = 0;
  std::vector<int32_t> ItemIds;
  std::vector<int32_t> ItemCount;
  int32_t TicketCount = 0;
};

// level: ids from 1 without gaps.
struct HappyFoodLevel {
  int32_t Id = 0;
  int32_t NeedTicket = 0;
  int32_t LayoutActivityId = 0;  // id of an event layout
  int32_t ItemId = 0;
  int32_t ItemCnt = 0;
  int32_t CoinCnt = 0;      // event coins that the player begins with
  int32_t ComboId = 0;      // 0: none
  int32_t CloudUnlock = 0;  // level that removes the cloud from this one, 0: no cloud
};

// rank
struct HappyFoodRank {
  int32_t Id = 0;
  std::vector<int32_t> Ranking;  // one rank, or a range: from, to
  int32_t BoxType = 0;           // 0: no box
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
};

// combo
struct HappyFoodCombo : Combo {};

// base: one row.
struct CASDBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t PopupCD = 0;                 // seconds
  int32_t CollectSaleCnt = 0;          // items in one purchase
  int32_t CollectSaleCoin = 0;         // its price
  std::vector<int32_t> ItemRandomCnt;  // event items in a level; one number is drawn
  int32_t TotalCollectStep = 0;        // seconds that each row of CASDTotalCollect lasts
  int32_t NeedCollect = 0;             // price of each exchange after the ladder
};

// gift: ids from 1 without gaps.
struct CASDGift {
  int32_t Id = 0;
  int32_t NeedCollect = 0;  // total that must be reached, see CASDTotalCollect
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
};

// rank
struct CASDRank : HappyFoodRank {};

// exchange: the ladder; ids from 1 without gaps.
struct CASDExchange {
  int32_t Id = 0;
  int32_t CollectCnt = 0;  // price
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
};

// cyclicexchange: after the ladder, one row is drawn for each exchange.
struct CASDCyclicExchange {
  int32_t Id = 0;
  std::vector<int32_t> PayRewardID;
  std::vector<int32_t> PayRewardCnt;
  int32_t PayRewardWeight = 0;
};

// shopextra
struct CASDShopExtra {
  int32_t ShopId = 0;
  int32_t Cnt = 0;  // items added when this row is bought
};

// totalcollect: what is shown as the total of all players; not a real count.
struct CASDTotalCollect {
  int32_t Id = 0;
  int32_t CollectCnt = 0;  // total at the end of this step
};

// base: one row.
struct HCEBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t PopupCD = 0;                 // seconds
  int32_t BellSaleCnt = 0;             // bells in one purchase
  int32_t BellSaleCoin = 0;            // its price
  std::vector<int32_t> ItemRandomCnt;  // event items in a level; one number is drawn
  int32_t TotalBellStep = 0;           // seconds that each row of HCETotalBell lasts
  int32_t NeedBell = 0;                // price of each exchange after the ladder
};

// gift: ids from 1 without gaps.
struct HCEGift {
  int32_t Id = 0;
  int32_t NeedBell = 0;  // total that must be reached, see HCETotalBell
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
};

// rank
struct HCERank : HappyFoodRank {};

// exchange: the ladder; ids from 1 without gaps.
struct HCEExchange {
  int32_t Id = 0;
  int32_t BellCnt = 0;  // price
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
};

// cyclicexchange: after the ladder, one row is drawn for each exchange.
struct HCECyclicExchange : CASDCyclicExchange {};

// shopextra
struct HCEShopExtra {
  int32_t ShopId = 0;
  int32_t Cnt = 0;  // bells added when this row is bought
};

// totalbell: what is shown as the total of all players; not a real count.
struct HCETotalBell {
  int32_t Id = 0;
  int32_t BellCnt = 0;  // total at the end of this step
};

// base: one row.
struct CatteryBase : CASDBase {};

// gift: ids from 1 without gaps.
struct CatteryGift : CASDGift {};

// rank
struct CatteryRank : HappyFoodRank {};

// exchange: the ladder; ids from 1 without gaps.
struct CatteryExchange : CASDExchange {};

// cyclicexchange: after the ladder, one row is drawn for each exchange.
struct CatteryCyclicExchange : CASDCyclicExchange {};

// shopextra
struct CatteryShopExtra : CASDShopExtra {};

// totalcollect: what is shown as the total of all players; not a real count.
struct CatteryTotalCollect : CASDTotalCollect {};

// base: one row.
struct ShibaInuBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t PreviewLevel = 0;           // shown from this level on, but locked
  std::vector<int32_t> BoxRewardIds;  // reward after all limited exchanges
  std::vector<int32_t> BoxRewardCnts;
  std::vector<int32_t> ItemRandomCnt;  // event items in a level; one number is drawn
  int32_t QipaoCD = 0;                 // seconds between bubbles
  int32_t QipaoMax = 0;                // number of bubbles
  int32_t PopMax = 0;                  // popups a day
};

// exchange
struct ShibaInuExchange {
  int32_t Id = 0;
  int32_t ItemId = 0;
  int32_t ItemCount = 0;
  int32_t Integral = 0;    // price in points
  bool IsUnlimit = false;  // true: can be repeated, but only after all other rows
};

namespace ShibaInu {
// giftpack
struct ShibaInuGiftPack {
  int32_t Id = 0;  // gift-pack group
  int32_t ShopId = 0;
  std::vector<int32_t> RewardIds;  // unused: the shop row has the items
  std::vector<int32_t> RewardCnt;
};
}  // namespace ShibaInu
