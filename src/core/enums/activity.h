#pragma once
#include <cstdint>

// Types of live events. The comment behind a type is its folder below src/liveops/, if the type's name doesn't
// contain that.

enum class EActivityType : int32_t {
  NONE,                            // the server sends these names, so keep them, including their case
  OPS_EVENT_TYPE_COLLECT_COIN,     // chests
  OPS_EVENT_TYPE_COLLECT_DIAMOND,  // chests
  OPS_EVENT_TYPE_STAR_CHALLENGE,
  OPS_EVENT_TYPE_COLLECT_GUILD,  // team_collect
  OPS_EVENT_TYPE_PIGGY_BANK,
  OPS_EVENT_TYPE_RECHARGE_GIFT_PACK,
  OPS_EVENT_TYPE_GOLDEN_PASS,  // season_pass
  OPS_EVENT_TYPE_WIN_STREAK,
  OPS_EVENT_TYPE_SPEED_RACE,
  OPS_EVENT_TYPE_ENDLESS_GIFT_PACK,
  OPS_EVENT_TYPE_SHIBAINU,      // dog
  OPS_EVENT_TYPE_GOLDEN_PASS2,  // season_pass
  OPS_EVENT_TYPE_TRIPLE_GIFT_PACK,
  OPS_EVENT_TYPE_SUPER_WINSTREAK,
  OPS_EVENT_TYPE_HAPPY_FOOD,          // festival
  OPS_EVENT_TYPE_GOLDEN_PASS3,        // season_pass
  OPS_EVENT_TYPE_PVP,                 // in src/pvp
  OPS_EVENT_TYPE_HAPPY_CHRISTMASEVE,  // growing
  OPS_EVENT_TYPE_SUPER_STAR,
  OPS_EVENT_TYPE_GOLDEN_PASS4,  // season_pass
  OPS_EVENT_TYPE_DIG_TREASURE,
  OPS_EVENT_TYPE_GOLDEN_PASS5,  // season_pass
  OPS_EVENT_TYPE_SMASH_EGG,     // eggs
  OPS_EVENT_TYPE_SMASH_EGG2,    // eggs
  OPS_EVENT_TYPE_CATTERY,       // growing
  OPS_EVENT_TYPE_BOXING_DUEL,
  OPS_EVENT_TYPE_GUILD_LIFE_GIFT_PACK,  // team_lives
  OPS_EVENT_TYPE_MARBLES,
  OPS_EVENT_TYPE_GOLDEN_PASS6,  // season_pass
  OPS_EVENT_TYPE_CRAZYBOXGIFT,  // box_gift
  OPS_EVENT_TYPE_KITTEN_WHEEL,
  OPS_EVENT_TYPE_GOLDEN_PASS7,  // season_pass
  OPS_EVENT_TYPE_FRUIT_WINSTREAK,
  OPS_EVENT_TYPE_LUCKYPACK,
  OPS_EVENT_TYPE_GOLDEN_PASS8,  // season_pass
  OPS_EVENT_TYPE_RECHARGE_REBATE,
  OPS_EVENT_TYPE_SELECTABLE_PACK,
  OPS_EVENT_TYPE_GOLDEN_PASS9,  // season_pass
  OPS_EVENT_TYPE_ISLAND_DECORATION,
  OPS_EVENT_TYPE_PARTNER,
  OPS_EVENT_TYPE_SLOT_GIFT_PACK,
  OPS_EVENT_TYPE_GOLDEN_PASS10,  // season_pass
  OPS_EVENT_TYPE_CASD,           // growing
  OPS_EVENT_TYPE_GOLDEN_PASS11,  // season_pass
  OPS_EVENT_TYPE_ENDLESS_GIFT_PACK2,
  OPS_EVENT_TYPE_MONOPOLY,  // dice
  OPS_EVENT_TYPE_ENDLESS_GIFT_PACK3,
  OPS_EVENT_TYPE_LUCKYPACK2,
  OPS_EVENT_TYPE_ISLAND_DECORATION2,
  OPS_EVENT_TYPE_PERSIST,
  OPS_EVENT_TYPE_GOLDEN_PASS12,  // season_pass
  OPS_EVENT_TYPE_SCREW_WIN_STREAK,
  OPS_EVENT_TYPE_SCREW_SEAL_SPEED_RACE,  // screw_race
  OPS_EVENT_TYPE_SCREW_ENDLESS_GIFT_PACK,
  OPS_EVENT_TYPE_SCREW_WIN_STREAK_60,  // screw_ladder
  OPS_EVENT_TYPE_SCREW_TRIPLE_GIFT_PACK,
  OPS_EVENT_TYPE_SCREW_ONE_PLUS_ONE_GIFT_PACK,  // screw_packs
  OPS_EVENT_TYPE_SCREW_GOLDEN_PASS,             // screw_pass
  OPS_EVENT_TYPE_SCREW_COIN_GIFT_PACK,          // screw_packs
  OPS_EVENT_TYPE_SCREW_LIVE_GIFT_PACK,          // screw_packs
  OPS_EVENT_TYPE_SCREW_WAVE_DUEL,               // screw_duel
  OPS_EVENT_TYPE_ENDLESS_GIFT_PACK4,
};

enum class ActivityResType : int32_t {
  Non = -1,
  Activity = 0,
  Bundle = 1,
};

enum class ActivityDecoDownloadManagerDownloadState : int32_t { Downloading, Success, Failure };

enum class RankStyle : int32_t {
  Normal,
  Segmentation,
};

enum class TileType : int32_t {
  Start,
  Normal,
  GiftPack,
  Event,
  MiniGame,
};

enum class MonopolyActivityModelEMiniGameType : int32_t {
  Flop = 1,
};

enum class SmashEggActivityModelRewardBiType : int32_t {
  in_egg,
  level_gift,
  hammer_exchange,
  task,
};

enum class SmashEggActivityModelTaskType : int32_t {
  Login = 1,
  Level = 2,
};

using SmashEgg2ActivityModelRewardBiType = SmashEggActivityModelRewardBiType;

using SmashEgg2ActivityModelTaskType = SmashEggActivityModelTaskType;

enum class HappyFoodControllerLevelState : int32_t { Lock, Currnet, Pass };

enum class EBaseSocreBtnStyle : int32_t {
  Green = 1,
  Purple = 2,
  gray = 3,
};

enum class PartnerMainPopupEMultipleBtnStyle : int32_t {
  Green = 1,
  Purple = 2,
  Gray = 3,
};

enum class ESendInviteState : int32_t { CanInvite, Sending, Invited };

enum class BoxingDuelStatus : int32_t {
  None,
  CanMatch,  // a duel may start
  Playing,
  Wait,  // over; the next duel can't start yet
};

enum class ERacePlayerType : int32_t { Myself, OtherRobot };

enum class EContentType : int32_t { SearchRobot, ClaimLive, SettleReward, TryAgain };

enum class WeeklyChallengeGateViewStateType : int32_t { Lock, UnOpen, Play, Finish };

enum class ColliderType : int32_t { Pillar, Collector, Other };

enum class EViewType : int32_t {
  Normal,
  Move,
};

enum class ESourceType : int32_t { ClickEntrance, AfterSettlePush, Notification };
