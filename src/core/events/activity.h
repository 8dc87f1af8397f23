/*
 * Names the happenings of live events and offers, such as purchases, claimed rewards and displays
 * to refresh. The collect count has a class, so a listener reaches its field through As. The rest
 * are bare names: the text of a constant becomes BaseEvent::type, and any values travel by
 * position and are read with Data. Each constant has the same text as its identifier, so the two
 * should be renamed together.
 */
#pragma once
#include "core/events.h"

// Live events and offers.

struct WeeklyChellengeAddCollectCntEvent : GameEvent<"WeeklyChellengeAddCollectCnt"> {
  // Stays 0 unless the raiser names it, as in WeeklyChellengeAddCollectCntEvent{.cnt = 3}. Nothing
  // is added to datas, so Data<int32_t>(0) would return 0 here, not 3.
  int32_t cnt = 0;
};

namespace EventName {
// The namespace is continued in other event headers. An identifier may be defined in just one of
// them, or a source file that includes both won't compile.
inline constexpr char BoxingDuelRefresh[] = "BoxingDuelRefresh";
inline constexpr char BuyGoldenPassRewardUIClose[] = "BuyGoldenPassRewardUIClose";  // delivered immediately
inline constexpr char BuyGoldenPassSuccess[] = "BuyGoldenPassSuccess";
inline constexpr char BuyRechargeGiftPackSuccess[] = "BuyRechargeGiftPackSuccess";
inline constexpr char BuyReviveGiftPackSuccess[] = "BuyReviveGiftPackSuccess";
inline constexpr char BuyTripleGiftPackSuccess[] = "BuyTripleGiftPackSuccess";
inline constexpr char CASDCollectChanged[] = "CASDCollectChanged";        // alone: used through the table kExchanges
inline constexpr char CatteryCollectChanged[] = "CatteryCollectChanged";  // alone: used through the table kExchanges
inline constexpr char ClaimedGoldenPassReward[] = "ClaimedGoldenPassReward";
inline constexpr char ClaimFreeCustomizedGiftPack[] = "ClaimFreeCustomizedGiftPack";
inline constexpr char CollectGuildRefresh[] = "CollectGuildRefresh";
inline constexpr char CrazyBoxGiftPurchase[] = "CrazyBoxGiftPurchase";
inline constexpr char CrazyBoxTaskUpdate[] = "CrazyBoxTaskUpdate";
inline constexpr char DecorationGiftPackRefresh[] = "DecorationGiftPackRefresh";
inline constexpr char DigTreasureRefresh[] = "DigTreasureRefresh";
inline constexpr char GoldenPassBuyNodeSuccess[] = "GoldenPassBuyNodeSuccess";
inline constexpr char GoldenPassGuideGateShow[] = "GoldenPassGuideGateShow";
inline constexpr char HappyFoodBuy[] = "HappyFoodBuy";
inline constexpr char HappyFoodClaimRank[] = "HappyFoodClaimRank";
inline constexpr char HCEBellChanged[] = "HCEBellChanged";  // alone: used through the table kExchanges
inline constexpr char IslandDecorationForceRefresh[] = "IslandDecorationForceRefresh";
inline constexpr char IslandDecorationGiftBuySuccess[] = "IslandDecorationGiftBuySuccess";
inline constexpr char IslandDecorationGiftPopupClose[] = "IslandDecorationGiftPopupClose";
inline constexpr char KittenWheelRefresh[] = "KittenWheelRefresh";
// A text of its own, although it begins with KittenWheelRefresh: comparing the two as whole
// strings finds them different.
inline constexpr char KittenWheelRefreshAmount[] = "KittenWheelRefreshAmount";
inline constexpr char PiggyBankRefresh[] = "PiggyBankRefresh";
inline constexpr char RefreshEndlessGiftPack[] = "RefreshEndlessGiftPack";
inline constexpr char RefreshSpeedRace[] = "RefreshSpeedRace";
inline constexpr char RefreshWinStreak[] = "RefreshWinStreak";
inline constexpr char SelectablePackBuySuccess[] = "SelectablePackBuySuccess";
inline constexpr char ShibaInuPopup[] = "ShibaInuPopup";
inline constexpr char SlotGiftPackTokenChange[] = "SlotGiftPackTokenChange";
inline constexpr char StarChallengeRefresh[] = "StarChallengeRefresh";
inline constexpr char SuperStarRefresh[] = "SuperStarRefresh";
inline constexpr char SuperWinstreakClaimReward[] = "SuperWinstreakClaimReward";
inline constexpr char SuperWinstreakPopup[] = "SuperWinstreakPopup";
inline constexpr char WeeklyChallengeStateReset[] = "WeeklyChallengeStateReset";
}  // namespace EventName
