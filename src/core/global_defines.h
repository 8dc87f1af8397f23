#pragma once
#include <cstdint>
#include "core/time/units.h"

namespace GlobalDefines {
inline constexpr float DelayCloseDuration = 1;
inline constexpr int32_t OneHourMillSecond = kHourMs;
inline constexpr int32_t OneDayMillSecond = kDayMs;
}  // namespace GlobalDefines

namespace Constants {
inline constexpr float DOUBLE_EPSILON = 0x1p-149f;  // the smallest float above 0
inline constexpr uint64_t OneHourMilliseconds = kHourMs;
inline constexpr uint64_t OnedayMilliseconds = kDayMs;
}  // namespace Constants

// Keys of texts that the save stores by name.
namespace GlobalExtensionDataKey {
inline constexpr char AutoPlayStoryValue[] = "AutoPlayStoryValue";
inline constexpr char CanShowCG[] = "CanShowCG";  // empty or "true": the opening video may still be shown
}  // namespace GlobalExtensionDataKey

// State names of a building's animator.
namespace BuildingAnimationDefine {
inline constexpr char NORMAL[] = "normal";
inline constexpr char ON_TAP_ANIMATION[] = "Tap";
inline constexpr char PREVIEW[] = "Choice";
inline constexpr char BUILD_BUILDING_SUCCESS_ANIMATION[] = "confirm";
inline constexpr char FIRST_BUILD_BUILDING_SUCCESS_ANIMATION[] = "first_confirm";  // the first time; later "confirm"
inline constexpr char REMOVE[] = "dismantle";
}  // namespace BuildingAnimationDefine

// State names of the animator of the home world's main screen.
namespace WorldMainUIAnimationDefine {
inline constexpr char APPEAR[] = "UIWorldMain_appear";
inline constexpr char DISAPPEAR[] = "UIWorldMain_disappear";
inline constexpr char EXIT_BUILD[] = "UIWorldMain_ HouseEnd";  // the blank is part of the name
inline constexpr char ENTER_BUILD[] = "UIWorldMain_HouseStart";
inline constexpr char RESTORE_BUILD_MODE[] = "UIWorldMain_DecoSingle";
}  // namespace WorldMainUIAnimationDefine

namespace BuildingTag {
inline constexpr int32_t None = 0;
inline constexpr int32_t Unlock = 1;
inline constexpr int32_t Focus = 2;
constexpr bool Match(int32_t value, int32_t tag) { return value & tag; }
}  // namespace BuildingTag

// What starts a step of a lesson in the home world.
namespace WorldGuideStartActionType {
inline constexpr int32_t NONE = 0;
inline constexpr int32_t SCREEN_UI = 1;
inline constexpr int32_t WORLD_UI = 2;
inline constexpr int32_t BUILDING_POINT = 3;
inline constexpr int32_t SPIN_ITEM_GUIDE = 4;
inline constexpr int32_t SPIN_BET = 5;
inline constexpr int32_t UPGRADE_COOKER_ITEM = 6;
inline constexpr int32_t OPEN_TARGET_UI = 7;
}  // namespace WorldGuideStartActionType
