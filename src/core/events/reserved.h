#pragma once
#include <map>
#include <memory>
#include "core/enums/activity.h"
#include "core/enums/lobby.h"
#include "core/enums/shop.h"
#include "core/events.h"
#include "engine/object/callback.h"
#include "engine/scene/math.h"

class DownloadInfo;

// Names that nothing raises or hears yet.

struct ActivityStageCompletedEvent : GameEvent<"ACTIVITY_STAGE_COMPLETED"> {
  EActivityType ActivityType = EActivityType::NONE;
  int32_t StageID = 0;
};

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

struct MapResDownloadEvent : GameEvent<"ClickMapDownload"> {
  int32_t areaId = 0;
  bool begin = false;
  std::vector<std::shared_ptr<DownloadInfo>> downLoadInfoList;
};

struct ClickWorldMapToggleEvent : GameEvent<"ClickWorldMapToggle"> {
  int32_t ToggleType = 0;
};

struct CoinChangedEvent : GameEvent<"COIN_CHANGED"> {
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
  bool DisEvent = true;
};

struct CollectionRankActivityStateChangedEvent : GameEvent<"COLLECTION_RANK_ACTIVITY_STATE_CHANGED"> {};
struct DailyTaskProgressEvent : GameEvent<"DAILYTASK_PROGRESS"> {};

struct DiamondChangedEventd : GameEvent<"DIAMOND_CHANGED"> {
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

struct DishSentEvent : GameEvent<"DISH_SENT"> {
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
  std::map<int32_t, int32_t> ComboCountMap;
  bool IsSucessful = false;
};

struct GetStarPosEvent : GameEvent<"GET_STAR"> {
  engine::Callback<void(engine::Vec3)> starPos;
};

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
  engine::Vec2 TargetPos;
  bool Force = false;
};

struct MoveScaleMapEvent : GameEvent<"MOVE_SCALE_MAP"> {
  engine::Vec2 TargetPos;
};

struct NoDieChallengeEnergyChangedEvent : GameEvent<"NO_DIE_CHALLENGE_ENERGY_CHANGED"> {
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

struct OpenLevelUIEvent : GameEvent<"OPEN_LEVEL_UI"> {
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
  bool ShowDailyBonus = false;
};

struct ShowLevelPropertyBoostsNoticeEvent : GameEvent<"ShowLevelPropertyBoostsNotice"> {};

struct ShowMapTabStateChangedEvent : GameEvent<"ShowMapTabStateChanged"> {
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

struct UnlockNewRestaurantEvent : GameEvent<"UNLOCK_NEW_RESTAURANT_AFTER_WINDOW_CLOSED"> {
  int32_t mapId = 0;
};

struct UnlockNewRoundEvent : GameEvent<"UNLOCK_NEW_ROUND"> {
  int32_t levelId = 0;
};

struct UpdateBuildingTipTimeEvent : GameEvent<"UPDATE_BUILDING_TIP_TIME"> {};

struct UpdateShieldEvent : GameEvent<"UPDATE_DEFENSE"> {
  bool m_IsAddShield = false;
  bool m_IsOverflow = false;
};

struct UpdateTopPlayerEvent : GameEvent<"UPDATE_TOP_PLAYER"> {};

struct UpGradeCookerEvent : GameEvent<"UPGRADECOOKER"> {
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

struct DecorationBuildingPointEvent : BaseEvent {
  DecorationBuildingPointEvent(std::string name, int32_t buildingPointId, int32_t buildingId)
      : BaseEvent(std::move(name)), m_BuildingPointId(buildingPointId), m_BuildingId(buildingId) {}
  int32_t m_BuildingPointId;
  int32_t m_BuildingId;
};

template <class T>
struct GalleryGetNewCardEvent : BaseEvent {
  GalleryGetNewCardEvent(std::string name, T card) : BaseEvent(std::move(name)), CardConfig(std::move(card)) {}
  T CardConfig;
};
