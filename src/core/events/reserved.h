/*
 * Declares events in three shapes. Most structs derive from GameEvent, which fixes their text and
 * lets a raiser name just the fields that matter. Two derive from BaseEvent directly and get their
 * text at run time. The constants in EventName have no class and can carry values by position. A
 * listener reaches the fields of a struct with As, which compares the exact class and not the
 * text, and positional values with Data. Fields of a struct aren't copied to datas, so the two
 * ways can't be mixed.
 */
#pragma once
#include <map>
#include <memory>
#include "core/enums/activity.h"
#include "core/enums/lobby.h"
#include "core/enums/match.h"
#include "core/enums/pvp.h"
#include "core/enums/shop.h"
#include "core/events.h"
#include "core/item_data.h"
#include "engine/object/callback.h"
#include "engine/scene/math.h"

// Declarations are enough for these classes because the events hold them through pointers or
// references. Code that looks inside one needs its full definition.
class DownloadInfo;
class TMatchBaseItem;
class TMatchStateParam;
namespace MiniCooking {
struct Item;
}
namespace wire {
class TeamInfoWithMembers;
}

// Events that nothing raises or listens to yet.

struct ActivityStageCompletedEvent : GameEvent<"ACTIVITY_STAGE_COMPLETED"> {
  // NONE is what a listener sees if the raiser leaves the type out. StageID has no such marker, as
  // its start value is a plain 0.
  EActivityType ActivityType = EActivityType::NONE;
  int32_t StageID = 0;
};

// An amount raised without the flag reads as a failure: {.CoinValue = 5} gives CoinValue 5 and
// IsSucessful false. Raisers must use the flag's name exactly as it is spelled here.
struct AddComboCoinEvent : GameEvent<"ADD_COMBOCOIN"> {
  int32_t CoinValue = 0;
  bool IsSucessful = false;
};

struct AddTipCoinEvent : GameEvent<"ADD_TIPCOIN"> {
  int32_t CoinValue = 0;
  bool IsSucessful = false;
};

struct ClaimDailyBonusEvent : GameEvent<"CLAIM_DAILY_BONUS"> {
  int32_t Day = 0;
};

struct ClaimAcivityTicketEvent : GameEvent<"ClaimAcivityTicket"> {
  int32_t TicketId = 0;
};

struct ClaimedSystemMailRewardEvent : GameEvent<"CLAIMED_SYSTEM_MAIL_REWARD"> {
  std::string MailId;
};

// The type of this event is the text ClickMapDownload, so a search for the class name doesn't find
// uses of the text, nor the other way round.
struct MapResDownloadEvent : GameEvent<"ClickMapDownload"> {
  int32_t areaId = 0;
  bool begin = false;
  // Copies of the event share the same DownloadInfo objects and keep them alive. The list is empty
  // if the raiser doesn't fill it.
  std::vector<std::shared_ptr<DownloadInfo>> downLoadInfoList;
};

struct ClickWorldMapToggleEvent : GameEvent<"ClickWorldMapToggle"> {
  int32_t ToggleType = 0;
};

struct CoinChangedEvent : GameEvent<"COIN_CHANGED"> {
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
  // The only flag in this header that starts as true, so it must be turned off by name.
  // Designators have to follow the order of the fields: {.CurrentNumber = 120, .DisEvent = false}
  // is valid, the reverse order isn't.
  bool DisEvent = true;
};

struct CollectionRankActivityStateChangedEvent : GameEvent<"COLLECTION_RANK_ACTIVITY_STATE_CHANGED"> {};
struct DailyTaskProgressEvent : GameEvent<"DAILYTASK_PROGRESS"> {};

struct DiamondChangedEventd : GameEvent<"DIAMOND_CHANGED"> {
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

struct DishSentEvent : GameEvent<"DISH_SENT"> {
  // As hands out a const event, so look up a food with find or at. The map's operator[] isn't
  // available on a const map, as it would insert missing keys.
  std::map<std::string, int32_t> FoodCountMap;
  bool IsSucessful = false;
};

struct EndlessActivityEnergyChangedEvent : GameEvent<"ENDLESS_ACTIVITY_ENERGY_CHANGED"> {
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

struct FCUpgradeEvent : GameEvent<"FCUpgrade"> {
  int32_t MapId = 0;
  int32_t UpgradeId = 0;
  int32_t Level = 0;
};

struct FSCrepeChangedEvent : GameEvent<"FSCREPE_CHANGED"> {
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

// Has the same fields as EnergyChangedEvent but is unrelated to it: As<EnergyChangedEvent>()
// returns null for this event.
struct FSEnergyChangedEvent : GameEvent<"FSENERGY_CHANGED"> {
  bool IsEnergyUnlimited = false;
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

struct FSStarChangedEvent : GameEvent<"FSSTAR_CHANGED"> {
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

struct GalleryRefreshMainUIEvent : GameEvent<"GALLERY_REFRESH_ACTIVITY_MAIN_UI"> {
  int32_t ActivityCardID = 0;
};

struct GetComboEvent : GameEvent<"GET_COMBO"> {
  // Keys are unique and are visited in ascending order, so the entries {5, 1} and {3, 2} come out
  // with 3 first.
  std::map<int32_t, int32_t> ComboCountMap;
  bool IsSucessful = false;
};

struct GetStarPosEvent : GameEvent<"GET_STAR"> {
  // Lets the receiver answer: it passes a position to this function, since an event has no return
  // value. The raiser has to supply the function, and whatever it captures must still exist when
  // it is called.
  engine::Callback<void(engine::Vec3)> starPos;
};

// Both levels are carried, so a listener can compare them without remembering the earlier one:
// LevelFrom 3 and LevelTo 5 differ by two levels, while equal values mean no change of level.
struct HomeExpChangeEvent : GameEvent<"HOME_EXP_CHANGED"> {
  int32_t Exp = 0;
  int32_t LevelFrom = 0;
  int32_t LevelTo = 0;
};

struct LackBuildingResourceEvent : GameEvent<"LACK_BUILDING_RESOURCES"> {
  int32_t m_BuildingPointId = 0;
};

struct LevelResultEvent : GameEvent<"LEVEL_RESULT"> {
  int32_t LevelId = 0;
  // False is also the start value, so a raiser that reports a success must set it. The name
  // differs from the IsSucessful of other events here, which matters to code that handles them
  // alike.
  bool IsSuccess = false;
};

struct LikeReceivedEvent : GameEvent<"LIKE_RECEIVED"> {
  int32_t LikeCount = 0;
  bool IsSucessful = false;
};

struct LoadingEvent : GameEvent<"LOADING_PROGRESS"> {
  std::string name;
  float progress = 0;
  std::string msg;
};

struct LoginNewDayEvent : GameEvent<"LOGIN_NEWDAY"> {};

struct MainUIActivityListDisplayedEvent : GameEvent<"MainUIActivityListDisplayed"> {
  int32_t ActivityCount = 0;
};

struct MoveMapEvent : GameEvent<"MOVE_MAP"> {
  // No start value is given here, so Vec2 itself decides what an event without a target holds.
  engine::Vec2 TargetPos;
  bool Force = false;
};

// Carries a target like MoveMapEvent but has no Force flag, and a listener has to ask for this
// class by its own name.
struct MoveScaleMapEvent : GameEvent<"MOVE_SCALE_MAP"> {
  engine::Vec2 TargetPos;
};

struct NoDieChallengeEnergyChangedEvent : GameEvent<"NO_DIE_CHALLENGE_ENERGY_CHANGED"> {
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

struct OpenLevelUIEvent : GameEvent<"OPEN_LEVEL_UI"> {
  // An event without fields stands for the Level tab with cellConfigId 0. When both are given, tab
  // comes first.
  OpenLevelUIEventTab tab = OpenLevelUIEventTab::Level;
  int32_t cellConfigId = 0;
};

struct PassCheckPointEvent : GameEvent<"PASS_CHECKPOINT"> {
  int32_t CheckPointPassStar = 0;
};

struct RefreshSystemMailEvent : GameEvent<"REFRESH_SYSTEM_MAIL"> {};

struct RefreshUpgradeShopEvent : GameEvent<"REFRESH_UPGRADE_SHOP"> {
  int32_t ItemId = 0;
};

struct RoleHeadChangeEvent : GameEvent<"ROLE_HEAD_CHANGE"> {
  std::string roleId;
};

struct SaleUpdateEvent : GameEvent<"SALE_UPDATE"> {};

struct SelectThemeAreaEvent : GameEvent<"SELECT_THEME_AREA"> {
  int32_t AreaId = 0;
};

struct ServeCustomerEvent : GameEvent<"SERVE_CUSTOMER"> {
  int32_t CustomerCount = 0;
  bool IsSucessful = false;
};

struct ShowMainMenuEvent : GameEvent<"SHOW_MAIN_MENU"> {
  bool IsShow = false;
};

struct ShowDailyBonusEvent : GameEvent<"ShowDailyBonus"> {
  // Raising the event isn't enough to say that the bonus is shown: without {.ShowDailyBonus =
  // true} the flag reads false.
  bool ShowDailyBonus = false;
};

struct ShowLevelPropertyBoostsNoticeEvent : GameEvent<"ShowLevelPropertyBoostsNotice"> {};

struct ShowMapTabStateChangedEvent : GameEvent<"ShowMapTabStateChanged"> {
  // Hide is the start value, so an event that reports another state must name it.
  MapTabShowState MapTabState = MapTabShowState::Hide;
};

struct ShowStoreMoreItemEvent : GameEvent<"ShowStoreMoreItem"> {};

struct StarChangedEvent : GameEvent<"STAR_CHANGED"> {
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

struct StoreSaleUpdateEvent : GameEvent<"STORE_SALE_UPDATE"> {};

struct UnlockMapAreaEvent : GameEvent<"UNLOCK_MAPAREA"> {
  int32_t m_MapAreaId = 0;
};

// The text speaks of a closed window, but the event neither waits nor checks for one. The moment
// of raising it decides that.
struct UnlockNewRestaurantEvent : GameEvent<"UNLOCK_NEW_RESTAURANT_AFTER_WINDOW_CLOSED"> {
  int32_t mapId = 0;
};

struct UnlockNewRoundEvent : GameEvent<"UNLOCK_NEW_ROUND"> {
  int32_t levelId = 0;
};

struct UpdateBuildingTipTimeEvent : GameEvent<"UPDATE_BUILDING_TIP_TIME"> {};

// The two flags are independent, and nothing here rules out a combination. The event's text is
// UPDATE_DEFENSE, unlike its class name.
struct UpdateShieldEvent : GameEvent<"UPDATE_DEFENSE"> {
  bool m_IsAddShield = false;
  bool m_IsOverflow = false;
};

struct UpdateTopPlayerEvent : GameEvent<"UPDATE_TOP_PLAYER"> {};

struct UpGradeCookerEvent : GameEvent<"UPGRADECOOKER"> {
  // DIAMOND is assumed if the currency is left out: {.CostCurrency = 50} reads as 50 of DIAMOND.
  // Name the currency for a cost in another one.
  ECurrencyType CurrencyType = ECurrencyType::DIAMOND;
  int32_t CostCurrency = 0;
};

struct UpGradeFoodEvent : GameEvent<"UPGRADEFOOD"> {
  ECurrencyType CurrencyType = ECurrencyType::DIAMOND;
  int32_t CostCurrency = 0;
};

struct UseItemEvent : GameEvent<"USE_ITEM"> {
  int32_t itemType = 0;
};

// One class for several event names: the raiser passes the text, so there is no kName to subscribe
// with. As a result As succeeds for any of these names, and a listener that must tell them apart
// compares type.
struct DecorationBuildingPointEvent : BaseEvent {
  // Both ids are of the same type, so swapping them compiles. The building point comes first:
  // (name, 3, 7) gives m_BuildingPointId 3 and m_BuildingId 7. The fields have no start values and
  // rely on this constructor.
  DecorationBuildingPointEvent(std::string name, int32_t buildingPointId, int32_t buildingId)
      : BaseEvent(std::move(name)), m_BuildingPointId(buildingPointId), m_BuildingId(buildingId) {}
  int32_t m_BuildingPointId;
  int32_t m_BuildingId;
};

// Each T makes a class with a kKind of its own. An event raised with one card type gives null when
// it is read with As for another, even if the event's name is the same.
template <class T>
struct GalleryGetNewCardEvent : BaseEvent {
  GalleryGetNewCardEvent(std::string name, T card) : BaseEvent(std::move(name)), CardConfig(std::move(card)) {}
  // Held by value, so the event owns its card. If T is a pointer, just the pointer is held, and
  // the card itself must outlive the event.
  T CardConfig;
};

struct EventBuyUpgrade : GameEvent<"MiniCookingBuyUpgrade"> {
  int32_t UpgradeId = 0;
  int32_t UpgradeLv = 0;
};

struct EventFinishItem : GameEvent<"MiniCookingFinishItem"> {
  // Not owned: the item must exist until the last listener is done, and a listener that works
  // later should keep a copy of what it needs. Null if the raiser names no item.
  const MiniCooking::Item* Item = nullptr;
};

struct EventFinishTask : GameEvent<"MiniCookingFinishTask"> {};

struct EventProcessItem : GameEvent<"MiniCookingProcessItem"> {
  // 0 can be a real index as well as a value that was left out, so raisers should always set it.
  int32_t DeviceIndex = 0;
  const MiniCooking::Item* Item = nullptr;
};

struct EventScrewWinStreak60ChangeLevel : GameEvent<"SCREW_WIN_STREAK_60_CHANGE_LEVEL"> {};

struct EventTaskProgressChange : GameEvent<"MiniCookingTaskProgressChange"> {};

struct EventUnlockNewProductPosition : GameEvent<"MiniCookingUnlockNewProductPosition"> {
  int32_t PositionIndex = 0;
};

struct FindFriendCompleteEvent : GameEvent<"FindFriendComplete"> {};

struct IslandDecorationEvent : GameEvent<"IslandDecorationBubbleClick"> {
  int32_t Stage = 0;
};

struct LeaderBoardHideBubbleEvent : GameEvent<"LEADER_BOARD_HIDE_BUBBLE_BUTTONS"> {
  // Uses 64 bits. Storing it in an int32_t would cut off larger ids.
  int64_t ShowId = 0;
};

struct LeaderBoardOpenGlobalUIEvent : GameEvent<"LEADER_BOARD_OPEN_GLOBAL_UI"> {};

struct LeaderBoardOpenLockUIEvent : GameEvent<"LEADER_BOARD_OPEN_LOCK_UI"> {};

struct LeaderBoardOpenNoNetUIEvent : GameEvent<"LEADER_BOARD_OPEN_NO_NET_UI"> {};

struct LeaderBoardOpenPopupEvent : GameEvent<"LEADER_BOARD_OPEN_POPUP_UI"> {};

struct LeaderBoardRefreshHallOfFameEvent : GameEvent<"LEADER_BOARD_REFRESH_HALL_OF_FAME"> {};

struct LeaderBoardRefreshRankListEvent : GameEvent<"LEADER_BOARD_REFRESH_RANK_LIST"> {
  // An empty string is what a listener sees if the raiser names no board.
  std::string LeaderBoardId;
};

struct LeaderBoardRefreshRemainTimeEvent : GameEvent<"LEADER_BOARD_REFRESH_REMAIN_TIME"> {};

struct LineDianDianGameFailedEvent : GameEvent<"LineDianDianFailed"> {
  engine::Vec3 ColliderPoint;
};

struct LineDianDianGuideLineUpdatePosEvent : GameEvent<"LineDianDianGuideLineUpdatePos"> {
  engine::Vec3 WorldPos;
};

struct LineDianDianLineGroupOkEvent : GameEvent<"LineDianDianLineGroupOk"> {
  // Starts at 0, which is also a possible index, so a forgotten group can't be told from group 0.
  int32_t GroupIdx = 0;
};

struct LineDianDianLineGroupRemoveEvent : GameEvent<"LineDianDianLineGroupRemove"> {
  int32_t GroupIdx = 0;
};

struct MakeoverResultExecuteEvent : GameEvent<"MakeoverResultExecute"> {
  // Holds the items themselves, so changing the raiser's list later doesn't change the event.
  std::vector<ItemData> makeoverData;
};

struct MiniCookingBuyUpgradeNotMoney : GameEvent<"MiniCookingBuyUpgradeNotMoney"> {};

struct MonopolyGiftPackBuySuccessEvent : GameEvent<"MonopolyGiftPackBuySuccess"> {
  int32_t ShopId = 0;
};

struct PVPCollectGroupEvent : GameEvent<"PVP_GAME_COLLECT_GROUP"> {
  int32_t id = 0;
  // P1 is assumed if nothing is set, so an event for another side must name it.
  SystemMgrType mgrType = SystemMgrType::P1;
};

// Unlike PVPCollectGroupEvent, it also has a count and a uid. With designators, mgrType goes
// between deltaCnt and uid.
struct PVPCollectOneEvent : GameEvent<"PVP_GAME_COLLECT_ONE"> {
  int32_t id = 0;
  int32_t deltaCnt = 0;
  SystemMgrType mgrType = SystemMgrType::P1;
  int32_t uid = 0;
};

struct PlotAsmrGroupChange : GameEvent<"AsmrGroupChange"> {
  int32_t current = 0;
  // Starts at 0. Code that divides current by total has to handle this first, because an integer
  // division by zero is undefined.
  int32_t total = 0;
};

// All four values are plain integers that the compiler can't tell apart, so naming them when
// raising the event guards against a mix-up.
struct PlotAsmrStepChange : GameEvent<"AsmrStepChange"> {
  int32_t groupIndex = 0;
  int32_t stepCount = 0;
  int32_t total = 0;
  int32_t groupCount = 0;
};

struct PlotEnterASMRLevel : GameEvent<"EnterASMRLevel"> {
  int32_t subLevelId = 0;
  int32_t levelId = 0;
};

// The sub-level is declared before the level, so a raiser writes {.subLevelId = 2, .levelId = 7}.
// Changing the order of the fields would break such calls.
struct PlotEnterLevel : GameEvent<"EnterLevel"> {
  int32_t subLevelId = 0;
  int32_t levelId = 0;
};

struct PlotSelectionClicked : GameEvent<"SelectionClicked"> {
  int32_t selectionIndex = 0;
  int32_t subLevelId = 0;
  int32_t levelId = 0;
};

struct PlotStoryDirectFinish : GameEvent<"StoryDirectFinish"> {
  int32_t subLevelId = 0;
  int32_t levelId = 0;
};

struct ScrewWeeklyChallengeAddCollectCntEvent : GameEvent<"SCREW_WEEKLY_CHALLENGE_ADD_COLLECT"> {
  // Spelled with a capital, unlike cnt of WeeklyChellengeAddCollectCntEvent, so code written for
  // one event doesn't compile for the other.
  int32_t Cnt = 0;
};

struct SelectablePackChooseEvent : GameEvent<"SelectablePackChoose"> {
  int32_t Index = 0;
  bool IsShow = false;
};

struct SpeedUpLoadingAnimation : GameEvent<"SPEED_UP_LOADING_ANIMATION"> {
  // Starts at 0, not at the neutral factor 1, so an event raised without it doesn't mean normal
  // speed.
  float SpineTimeScale = 0;
};

struct TMatchCollectOnByLightingHandleEvent : GameEvent<"TMATCH_COLLECT_ONE_BY_LIGHTING"> {
  engine::Ref<TMatchBaseItem> baseItem;
  int32_t cnt = 0;
  // A listener gets it back by std::any_cast with exactly the type that was stored: a stored T*
  // isn't found as const T*. The pointer form of the cast returns null on a mismatch, the value
  // form throws.
  std::any source;  // the object that raised the event
};

struct TMatchGameChangeStateEvent : GameEvent<"TMATCH_GAME_CHANGE_STATE"> {
  TMatchStateType stateType = TMatchStateType::Prepare;
  // Null for a change without parameters. Otherwise the event shares ownership, so a listener may
  // keep a copy of the pointer beyond the event.
  std::shared_ptr<TMatchStateParam> param;
};

struct TeamAskHelpActiveEvent : GameEvent<"TEAM_ASK_HELP_ACTIVE"> {};

struct TeamChatMessageClearEvent : GameEvent<"TEAM_CHAT_MESSAGE_CLEAR"> {};

struct TeamClosePopupMainUIEvent : GameEvent<"TEAM_CLOSE_POPUP_MAIN_UI"> {};

struct TeamErrorEvent : GameEvent<"TEAM_ERROR"> {
  int32_t errNo = 0;  // a value of wire::ErrorCode
  // Empty if the raiser gives just a number, so a listener that shows it should expect that.
  std::string errMsg;
};

struct TeamGetHelpListSuccessEvent : GameEvent<"TEAM_GET_HELP_LIST_SUCCESS"> {};

struct TeamGetRecommendTeamsEvent : GameEvent<"TEAM_GET_RECOMMEND_TEAMS_SUCCESS"> {};

struct TeamGetTeamChatsSuccessEvent : GameEvent<"TEAM_GET_TEAM_CHATS_SUCCESS"> {};

struct TeamHideMainUIEvent : GameEvent<"TEAM_HIDE_MAIN_UI"> {};

struct TeamHideMemberBubbleButtonsEvent : GameEvent<"TEAM_HIDE_MEMBER_BUBBLE_BUTTONS"> {
  int64_t showMemberId = 0;
};

struct TeamInputHasBadWordsEvent : GameEvent<"TEAM_INPUT_HAS_BAD_WORDS"> {};

struct TeamModifyTeamSuccessEvent : GameEvent<"TEAM_MODIFY_TEAM_SUCCESS"> {};

struct TeamOpenMainUIEvent : GameEvent<"TEAM_OPEN_MAIN_UI"> {};

struct TeamOpenPopupMainUIEvent : GameEvent<"TEAM_OPEN_POPUP_MAIN_UI"> {};

struct TeamOpenTeamChatUIEvent : GameEvent<"TEAM_OPEN_TEAM_CHAT_UI"> {};

struct TeamOpenTeamLockUIEvent : GameEvent<"TEAM_OPEN_TEAM_LOCK_UI"> {};

struct TeamOpenTeamNoNetUIEvent : GameEvent<"TEAM_OPEN_TEAM_NO_NET_UI"> {};

struct TeamOpenTeamRecommendUIEvent : GameEvent<"TEAM_OPEN_TEAM_RECOMMEND_UI"> {};

struct TeamRefreshAskHelpTimerEvent : GameEvent<"TEAM_REFRESH_ASK_HELP_TIMER"> {};

struct TeamRefreshDetailEvent : GameEvent<"TEAM_REFRESH_DETAIL"> {
  // Listeners may keep the pointer but can't change the team through it, as all of them see the
  // same object. It can be null, which is the start value.
  std::shared_ptr<const wire::TeamInfoWithMembers> teamInfo;
};

struct TeamRefreshMyTeamEvent : GameEvent<"TEAM_REFRESH_MY_TEAM"> {};

struct TeamSearchResultEvent : GameEvent<"TEAM_SEARCH_RESULT"> {};

struct TeamSendChatSuccessEvent : GameEvent<"TEAM_SEND_CHAT_SUCCESS"> {};

struct UITeamCloseModifyWindowEvent : GameEvent<"UI_TEAM_CLOSE_MODIFY_WINDOW"> {};

namespace EventName {
// None of these names has a class, so As has nothing to cast to, and what an event carries is
// known just from the comment behind its name.
inline constexpr char BuyScrewTripleGiftPackSuccess[] = "BuyScrewTripleGiftPackSuccess";
inline constexpr char CASDClaimReward[] = "CASDClaimReward";
inline constexpr char CASDOpenStatusChanged[] = "CASDOpenStatusChanged";
inline constexpr char CatteryClaimReward[] = "CatteryClaimReward";
inline constexpr char CatteryOpenStatusChanged[] = "CatteryOpenStatusChanged";
inline constexpr char CloseMail[] = "CloseMail";
// The id is at index 0, stored as int64_t and read with Data<int32_t>(0). If it is missing, Data
// returns 0, which looks the same as an id of 0.
inline constexpr char FAQ_QUESTION_SERVER_BACK[] = "FAQ_QUESTION_SERVER_BACK";  // carries id (int32_t)
inline constexpr char FAQ_SELECT_QUESTION[] = "FAQ_SELECT_QUESTION";            // carries id (int32_t)
inline constexpr char HCEClaimReward[] = "HCEClaimReward";
inline constexpr char HCEOpenStatusChanged[] = "HCEOpenStatusChanged";
inline constexpr char HappyFoodOpen[] = "HappyFoodOpen";
inline constexpr char IslandDecorationRefresh[] = "IslandDecorationRefresh";
inline constexpr char JOB_COMPLETE[] = "JOB_COMPLETE";
inline constexpr char LevelFailRetryClicked[] = "LevelFailRetryClicked";
inline constexpr char LevelFailed[] = "LevelFailed";
inline constexpr char LevelWinClaimed[] = "LevelWinClaimed";
inline constexpr char LevelWin[] = "LevelWin";
// An integer, not a bool, is stored, but Data<bool>(0) works too: both are packed as int64_t, and
// any value other than 0 reads as true.
inline constexpr char LineDianDianGuideState[] = "LineDianDianGuideState";  // carries hintDrawing (int32_t)
inline constexpr char LineDianDianSuccess[] = "LineDianDianSuccess";
inline constexpr char MonopolyMultipleRefresh[] = "MonopolyMultipleRefresh";
inline constexpr char ProgressChanged[] = "ProgressChanged";
inline constexpr char RefreshScrewEndlessGiftPack[] = "RefreshScrewEndlessGiftPack";
inline constexpr char SCREW_REFRESH_WIN_STREAK[] = "SCREW_REFRESH_WIN_STREAK";
inline constexpr char SCREW_WEEKLY_CHALLENGE_STATE_RESET[] = "SCREW_WEEKLY_CHALLENGE_STATE_RESET";
inline constexpr char ScrewLuckSpinAdStateChanged[] = "ScrewLuckSpinAdStateChanged";
inline constexpr char SlotGiftPackAutoRoll[] = "SlotGiftPackAutoRoll";
inline constexpr char SpecialHandleChapter2[] = "SpecialHandleChapter2";
inline constexpr char SpecialHandleFinishChapter2[] = "SpecialHandleFinishChapter2";
inline constexpr char StoryFinished[] = "StoryFinished";
inline constexpr char TEAM_GET_PARTNERINVITE_LIST_SUCCESS[] = "TEAM_GET_PARTNERINVITE_LIST_SUCCESS";
inline constexpr char TEAM_SEND_PARTNERINVITE_SUCCESS[] = "TEAM_SEND_PARTNERINVITE_SUCCESS";
inline constexpr char TMATCH_GAME_FINISH_LEVEL_BOOST[] = "TMATCH_GAME_FINISH_LEVEL_BOOST";
inline constexpr char SCREW_REFRESH_GOLDEN_PASS_ENTRANCE_CLAIMED_STATUS[] =
    "SCREW_REFRESH_GOLDEN_PASS_ENTRANCE_CLAIMED_STATUS";
// The code never mentions these names: eggs.cpp composes them from the name of the event's copy.
inline constexpr char SmashEgg2BundlePurchase[] = "SmashEgg2BundlePurchase";  // carries index (int32_t)
// The name of the copy comes first and the happening last: SmashEgg2 and HammerUpdate give this
// text. The names that begin with SmashEgg alone have the same six endings, so a new ending
// belongs in both groups.
inline constexpr char SmashEgg2HammerUpdate[] = "SmashEgg2HammerUpdate";
inline constexpr char SmashEgg2LevelBingo[] = "SmashEgg2LevelBingo";
inline constexpr char SmashEgg2Refresh[] = "SmashEgg2Refresh";
inline constexpr char SmashEgg2TaskClaim[] = "SmashEgg2TaskClaim";
inline constexpr char SmashEgg2TaskRefresh[] = "SmashEgg2TaskRefresh";
inline constexpr char SmashEggBundlePurchase[] = "SmashEggBundlePurchase";  // carries index (int32_t)
inline constexpr char SmashEggHammerUpdate[] = "SmashEggHammerUpdate";
inline constexpr char SmashEggLevelBingo[] = "SmashEggLevelBingo";
inline constexpr char SmashEggRefresh[] = "SmashEggRefresh";
inline constexpr char SmashEggTaskClaim[] = "SmashEggTaskClaim";
inline constexpr char SmashEggTaskRefresh[] = "SmashEggTaskRefresh";
}  // namespace EventName
