#pragma once
#include <cstdint>
#include <string>
#include "config/hub/config_module.h"
#include "config/hub/modules/iap.h"

namespace ScrewGameIAP {
// config_screwgameiap / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t IapGroup = 0;
  int32_t RemoveAdGroup = 0;
  int32_t PigbankGroup = 0;  // unused
  int32_t BreakIceGroup = 0;
};
}  // namespace ScrewGameIAP

// config_screwgameiap / popup: the shop row to offer, as text. Or "most,key1,<shop row>": takes the player's most
// frequent purchase ("max": the most expensive one), finds it in column Key1 (or Key2) of PopupMapping and offers that
// Value, or the same purchase again if it isn't there. The shop row is offered if there is no such purchase, or if it
// was cheaper than that row.
struct PopUp {
  int32_t Id = 0;
  std::string NoPay1;  // never paid, up to 250 coins missing
  std::string NoPay2;  // never paid, more missing
  std::string Pay1;    // has paid, up to 250 coins missing
  std::string Pay2;    // has paid, more missing
};

// config_screwgameiap / popupmapping: shop row that was bought (Key) -> shop row to offer (Value).
struct PopupMapping {
  int32_t Key1 = 0;
  int32_t Value1 = 0;
  int32_t Key2 = 0;
  int32_t Value2 = 0;
};

// config_screwgameiap / screwstore
struct ScrewStore {
  int32_t Id = 0;
  int32_t IapGroup = 0;
  int32_t ShopId = 0;
  int32_t OrderId = 0;   // lowest first
  int32_t IsAbTest = 0;  // 1: only for test group 1
  int32_t Type = 0;      // 1 screw shop, 2 triple-match shop, 0 both
  int32_t PopUp = 0;     // unused
};

// config_screwgameiap / tmpopup: unused.
struct TMPopUp {
  int32_t Id = 0;
  std::string NoPay;
  std::string PayNoBreak;
  std::string Break;
};

// config_screwgameiap / tmpopupmapping: unused.
struct TMPopUpMapping {
  int32_t Key1 = 0;
  int32_t Value1 = 0;
  int32_t Key2 = 0;
  int32_t Value2 = 0;
  int32_t Key3 = 0;
  int32_t Value3 = 0;
  int32_t Key4 = 0;
  int32_t Value4 = 0;
  int32_t Key5 = 0;
  int32_t Value5 = 0;
};

// config_screwgameiap / screwbreakice
struct ScrewBreakIce {
  int32_t Id = 0;
  int32_t BreakIceGroup = 0;
  int32_t OpenLevel = 0;
  int32_t CloseLevel = 0;  // level at which it ends for players who have paid
  int32_t ShopId = 0;
  int32_t Discount = 0;    // percent
  int32_t BuyLimit = 0;    // unused
  int32_t Cd = 0;          // seconds that the offer lasts
  int32_t CoolDownCd = 0;  // seconds until the next offer
  int32_t PopCd = 0;       // seconds between popups
};

// config_screwgameiap / screwremovead
struct ScrewRemoveAd : IAP::RemoveAd {};

class ScrewGameIAPConfigManager
    : public ConfigModule<ScrewGameIAPConfigManager, 1, 1, ScrewGameIAP::Mapping, PopUp, PopupMapping, ScrewStore,
                          TMPopUp, TMPopUpMapping, ScrewBreakIce, ScrewRemoveAd> {};
