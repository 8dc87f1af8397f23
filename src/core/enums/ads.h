#pragma once
#include <cstdint>

enum class AD_Type : int32_t {
  Unknown,
  Interstitial,
  RewardVideo,
  CrossPromotion,
  Banner,
  OfferWall,
  Mrec,
  Count,
};

enum class AD_Event_Type : int32_t { Impression, Click };

enum class AD_PlayingProgress : int32_t { Idle, Playing, Rewarded };

enum class AdUnitProgress : int32_t { Inited, Loading, Loaded, Watching, Watched };

enum class UaAdvertisementType : int32_t { RewardVideo, Interstitial, Banner };

enum class eAdBanner : int32_t {
  Free = 0,
  TMatch = 1,
  ScrewGame = 1001,
};

enum class eAdInterstitial : int32_t {
  Free = 0,
  LevelFinish = 1,
  BackgroundBack = 2,  // return from the background
  GameFail = 3,
  MiniGameToDecoration = 4,
  Screw_LevelFinish = 1001,  // values of the screw mode start at 1001
  Screw_BackgroundBack = 1002,
  Screw_GameFail = 1003,
  Screw_MiniGameToDecoration = 1004,
};

enum class eAdReward : int32_t {
  Free = 0,
  Shop = 1,
  TMatchReviveTimeOut = 2,
  TMatchReviveSpaceOut = 3,
  DecoBuyNode = 4,
  ASMR = 5,
  OneLine = 6,
  FindFriend = 7,
  Pipe = 8,
  LineDianDian = 9,
  MakeUp = 10,
  MiniCooking = 11,
  BuyProp = 12,
  AddGrid = 13,
  SignIn = 14,
  AdScrewSlot = 1001,  // values of the screw mode start at 1001
  ScrewLuckySpin = 1002,
  ScrewBonusAd = 1003,
};
