#pragma once
#include <cstdint>

// The shop, and the steps of a purchase.

enum class IAPShopType : int32_t {
  Coin = 1,
  Pack = 2,
  NoAdPack = 3,
  PiggyBank = 4,
  Revive = 5,
  Recharge = 6,  // recharge gift pack
  GoldenPass = 7,
  IceBreaking = 8,
  Endless = 9,
  ShibaInu = 10,
  Triple = 11,
  HappyFood = 12,
  AvatarGift = 13,
  SigninGift = 14,
  DigTreasure = 15,
  DecorationGiftPack = 16,
  Customized = 17,
  SmashEgg = 18,
  GuildLife = 19,  // lives pack shared with the team
  CrazyBoxGift = 20,
  PushGiftPack = 21,
  LuckyPack = 22,
  MarblesGiftPack = 23,
  SelectablePack = 24,
  IslandDecorationPack = 25,
  PartnerPack = 26,
  SlotGiftPack = 27,
  MonopolyGiftPack = 28,
  PersistToken = 29,
  BeginnerGiftPack = 30,
  StartGiftPack = 31,
  ScrewCoin = 1001,  // values of the screw shop start at 1001
  ScrewPack = 1002,
  ScrewNoAd = 1003,
  ScrewRevive = 1005,
  ScrewGoldPass = 1007,
  ScrewIceBreak = 1008,
  ScrewEndless = 1009,
  ScrewTriple = 10010,
  ScrewNewbie = 10011,
  ScrewLivePack = 10012,
  ScrewCoinPack = 10013,
  ScrewOnePlusOne = 10014,
};

enum class IAPGameShopType : int32_t {
  TMatch,
  ScrewGame,  // shop rows with an id above 1000000
};

enum class ShopPartSource : int32_t {
  buyitem,  // the names are sent to analytics, so keep them
  relive,
  hce,
  happyfoodbuyprop,
  happyfoodrelive,
  pvpmatch,
  pvpwinstreak,
  buylives,
  asmr,
  createteam,
  littlegame,
  beginnerRebate,
  cattery,
  makeUp,
  rechargerebate,
  Plot,
  CASD,
  goldpassbuynode,
  ScrewGame,
};

enum class EProductType : int32_t {
  UNKNOWN = -1,
  CONSUMABLE = 0,
  NONCONSUMABLE = 1,
  SUBSCRIPTION = 2,
};

// Unused: the fields of UnfulfilledPayment tell how far a purchase is.
enum class PaymentStatus : int32_t {
  PREPARED,
  BEFORE_VERIFIED,
  VERIFIED,
  VERIFYFAILED,
  FULFILLED,
};

enum class PlayerPurchaseType : int32_t {
  UNKNOWN,
  PAID,
  HIGH_POSSIBILITY_TO_PAY,
  LOW_POSSIBILITY_TO_PAY,
  NO_POSSIBILITY_TO_PAY
};

enum class StoreFailureReason : int32_t {
  PurchasingUnavailable,
  ExistingPurchasePending,
  ProductUnavailable,
  SignatureInvalid,
  UserCancelled,
  PaymentDeclined,
  DuplicateTransaction,
  Unknown
};

enum class StoreInitFailureReason : int32_t { PurchasingUnavailable, NoProductsAvailable, AppNotKnown };

enum class StoreProcessingResult : int32_t {
  Complete,
  Pending,  // the store keeps the transaction open
};

enum class StoreProductKind : int32_t { Consumable, NonConsumable, Subscription };

enum class CustomizedGiftPackType : int32_t {
  LevelReach,  // tables and saves contain these values, so keep them
  LevelFailNoEnergy,
  LevelPass,
  Max,  // end marker
};

enum class PushGiftPackType : int32_t {
  Coin = 1,  // coins only
  Mix = 2,   // coins and items
};

enum class RechargeRebateMainItemState : int32_t { None, Normal, CanClaim, Claimed };

enum class ECurrencyType : int32_t { DIAMOND, WORLD1_COIN, WORLD2_COIN };

enum class EnergyState : int32_t { NotFull, Full, Zero, Unlimited };
