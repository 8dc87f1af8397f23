#pragma once
#include <cstdint>

// The kind of an item. It decides how the item is booked and shown.
enum class ItemType : int32_t {
  None = 0,
  Coin = 1,
  Energy = 2,
  Star = 3,
  Magnet = 4,
  Broom = 5,
  Windmill = 6,
  Frozen = 7,
  Lighting = 8,
  Clock = 9,
  EnergyInfinity = 10,    // unlimited energy for a time
  LightingInfinity = 11,  // unlimited lightning for a time
  ClockInfinity = 12,     // unlimited clock for a time
  InfinityActivityCollect = 13,
  WeeklyChallengeCollect = 14,
  WeeklyChallengeBuff = 15,
  UnionKey = 16,
  Avatar = 17,
  AvatarFrame = 18,
  ShibaInu = 19,  // for the dog event
  HCEBell = 21,   // for the Christmas Eve event
  SuperLight = 22,
  SuperLight_GoldHat = 23,
  CardNormal = 24,
  CardGold = 25,
  DigTreasure = 26,
  SmashEgg = 27,
  CatteryCollect = 28,
  CrazyBox = 29,  // time for the crazy box rounds
  Marbles = 30,
  IslandDecToken = 31,
  Badge = 32,
  PartnerTocken = 33,
  SlotMachineCoin = 34,
  CASDCollect = 35,
  MonopolyToken = 36,
  MonopolyDice = 37,
  PersistToken = 38,
  ExtraSlot = 39,
  BreakBody = 40,
  TwoTask = 41,
  MiniGameCoin = 42,
};

// What the cell of an item with a duration shows beside its picture.
enum class ItemInfinityIconType : int32_t { None, NoTag, TagAndInfinity, TagAndX2 };

// Currencies and other things that are counted in the player's account.
enum class ResourceId : int32_t {
  None = 0,
  Gem = 101,  // unused
  Coin = 201,
  Energy = 301,
  Energy_Infinity = 302,
  Key = 501,          // stars, spent on the home world
  Decoration = 606,   // island coins, first season
  Decoration2 = 613,  // island coins, second season
  MiniGameCoin = 701,
  Magnet = 1001,  // boosters of the triple match: 1001 to 1006
  Broom = 1002,
  Windmill = 1003,
  Frozen = 1004,
  Lighting = 1005,
  Clock = 1006,
  ExtraSlot = 2001,  // boosters of the screw puzzle: 2001 to 2003
  BreakBody = 2002,
  TwoTask = 2003,
};
