/*
 * Declares announcements about friend gifts, items, mail, matches and PvP. Those with a type carry
 * their data, if they have some, in named fields; those in EventName are plain strings, for which
 * the remark beside the constant is the only record here of what is passed along.
 */
#pragma once
#include "core/events.h"
#include "core/item_data.h"

// Events that the game raises, though nothing in it listens to them.

struct AskedforFriendGiftEvent : GameEvent<"ASKEDFOR_FRIEND_GIFT"> {
  // One event can cover several friends, so don't assume a single entry.
  std::vector<std::string> FacebookIds;
};

struct ClaimedFriendGiftEvent : GameEvent<"CLAIMED_FRIEND_GIFT"> {
  std::string GiftId;
};

struct FLGResultExecuteEvent : GameEvent<"FLGResultExecute"> {
  std::vector<ItemData> flgData;
};

struct GameItemChangeEvent : GameEvent<"GAME_ITEM_CHANGE"> {
  // Tells which item changed but not by how much, so a receiver has to look up the amount itself.
  int32_t itemId = 0;
};

struct PopAnnouncementEvent : GameEvent<"POP_ANNOUNCEMENT"> {
  std::string MailId;
};

// Carries no list; whoever receives it has to get the friends from where they are kept.
struct RefreshFacebookFriendsEvent : GameEvent<"REFRESH_FACEBOOK_FRIENDS"> {};

struct RefreshMailboxVisible : GameEvent<"REFRESH_MAILBOX_VISIBLE"> {};

struct RepliedFriendGiftEvent : GameEvent<"REPLIED_FRIEND_GIFT"> {
  std::string GiftId;
};

struct SenttoFriendGiftEvent : GameEvent<"SENTTO_FRIEND_GIFT"> {
  std::vector<std::string> FacebookIds;
};

struct TMatchCollectorItemChange : GameEvent<"TMATCH_COLLECTOR_ITEMS_CHANGE"> {
  int32_t cnt = 0;
};

struct TMatchTripleBoostEvent : GameEvent<"TMATCH_GAME_TRIPLE_BOOST"> {
  int32_t id = 0;
  int32_t collectorPosIndex = 0;
};

namespace EventName {
// Each string repeats its constant's name letter for letter, so a rename has to change both to
// keep that rule.
inline constexpr char ClickFBLikeUs[] = "ClickFBLikeUs";
inline constexpr char DailyTaskActive[] = "DailyTaskActive";    // carries slot (int32_t)
inline constexpr char DailyTaskClaimed[] = "DailyTaskClaimed";  // carries slot (int32_t), items (std::vector<ItemData>)
inline constexpr char HappyFoodClaimReward[] = "HappyFoodClaimReward";
inline constexpr char POPUP_OPEN[] = "POPUP_OPEN";
inline constexpr char PVP_COUNTDOWN_END[] = "PVP_COUNTDOWN_END";
inline constexpr char PVP_FIGHT_CONNECTED[] = "PVP_FIGHT_CONNECTED";
inline constexpr char PVP_FIGHT_DISCONNECT[] = "PVP_FIGHT_DISCONNECT";
inline constexpr char PVP_FIGHT_RESCONNECT[] = "PVP_FIGHT_RESCONNECT";
inline constexpr char PVP_OTHER_OFFLINE[] = "PVP_OTHER_OFFLINE";
inline constexpr char PVP_OTHER_ONLINE[] = "PVP_OTHER_ONLINE";
inline constexpr char PVP_WIN[] = "PVP_WIN";
inline constexpr char ScrewActivityWaveDuelShowFirstTip[] = "ScrewActivityWaveDuelShowFirstTip";
inline constexpr char ShibaInuExchangeSuc[] = "ShibaInuExchangeSuc";
inline constexpr char SlotGiftPackBuySuccess[] = "SlotGiftPackBuySuccess";
inline constexpr char TMATCH_GAME_SPACEOUT[] = "TMATCH_GAME_SPACEOUT";
inline constexpr char UserSegmentationRefresh[] = "UserSegmentationRefresh";
}  // namespace EventName
