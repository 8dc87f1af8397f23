#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "config/rows/hub_offers.h"
#include "config/rows/hub_shop.h"

// Hub modules of the screw puzzle.

namespace ScrewGameIAP {
// config_screwgameiap / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t IapGroup = 0;
  int32_t RemoveAdGroup = 0;
  int32_t PigbankGroup = 0;  // unused
  int32_t BreakIceGroup = 0;
};
}  // namespace ScrewGameIAP

// config_screwgameiap / popup: shop row as text, or "max|most,key,shop row".
struct PopUp {
  int32_t Id = 0;
  std::string NoPay1;  // never paid, up to 250 coins missing
  std::string NoPay2;  // never paid, more missing
  std::string Pay1;    // has paid, up to 250 coins missing
  std::string Pay2;    // has paid, more missing
};

// config_screwgameiap / popupmapping: shop row Key -> shop row Value.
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
  std::string NoPay;       // unused
  std::string PayNoBreak;  // unused
  std::string Break;       // unused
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
  int32_t CloseLevel = 0;  // for players who have paid
  int32_t ShopId = 0;
  int32_t Discount = 0;    // percent
  int32_t BuyLimit = 0;    // unused
  int32_t Cd = 0;          // seconds it runs
  int32_t CoolDownCd = 0;  // seconds after that
  int32_t PopCd = 0;       // seconds between popups
};

// config_screwgameiap / screwremovead
struct ScrewRemoveAd : IAP::RemoveAd {};

namespace ScrewEndlessGiftPack {
// config_screwendlessgiftpack / mapping: the first row counts.
struct Mapping : ::GoldenPass::Mapping {};

// config_screwendlessgiftpack / packgroup
struct PackGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t BaseId = 0;  // GroupId of ScrewEndlessGiftReward
};
}  // namespace ScrewEndlessGiftPack

namespace ScrewTripleGiftPack {
// config_screwtriplegiftpack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t TripleGroup = 0;
};
}  // namespace ScrewTripleGiftPack

// config_screwtriplegiftpack / triplegiftgroup
struct TripleGiftGroup {
  int32_t Id = 0;
  int32_t TripleGroup = 0;
  int32_t TripleGiftId = 0;  // a ScrewTripleGiftPackBase
};

namespace ScrewOnePlusOneGiftPack {
// config_screwoneplusonegiftpack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GiftGroup = 0;
};

// config_screwoneplusonegiftpack / packgroup: rows for groups 100 and 500 are needed.
struct PackGroup {
  int32_t Id = 0;
  int32_t GiftGroup = 0;
  int32_t GiftId = 0;  // a ScrewOnePlusOneGiftPackGiftPack
};
}  // namespace ScrewOnePlusOneGiftPack

namespace ScrewCoinGiftPack {
// config_screwcoingiftpack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GiftGroup = 0;
};
}  // namespace ScrewCoinGiftPack

// config_screwcoingiftpack / coingiftgroup
struct CoinGiftGroup {
  int32_t Id = 0;
  int32_t CoinGIftGroup = 0;
  int32_t CoinGiftId = 0;  // a ScrewCoinGiftPackBase
};

namespace ScrewLiveGiftPack {
// config_screwlivegiftpack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t GiftGroup = 0;
};
}  // namespace ScrewLiveGiftPack

// config_screwlivegiftpack / livegiftgroup
struct LiveGiftGroup {
  int32_t Id = 0;
  int32_t LiveGIftGroup = 0;
  int32_t LiveGiftId = 0;  // a ScrewLiveGiftPackBase
};

namespace ScrewReviveGiftPack {
// config_screwrevivegiftpack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t ReviveGroup = 0;
};
}  // namespace ScrewReviveGiftPack

// config_screwrevivegiftpack / screwrevive
struct ScrewRevive : ReviveGiftPack::Revive {};

namespace ScrewGoldenPass {
// config_screwgoldenpass / mapping: the first row counts.
struct Mapping : ::GoldenPass::Mapping {};
}  // namespace ScrewGoldenPass

// config_screwgoldenpass / screwgoldenpassgroup
struct ScrewGoldenPassGroup {
  int32_t Id = 0;
  int32_t Group = 0;
  int32_t BaseId = 0;  // of ScrewGoldenPassBase
};

namespace ScrewOpen {
// config_screwopen / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t ScrewGroup = 0;
};

// config_screwopen / group
struct Group {
  int32_t Id = 0;
  int32_t ScrewGroup = 0;
  bool IsOpen = false;  // for players from before the screw mode
};
}  // namespace ScrewOpen
