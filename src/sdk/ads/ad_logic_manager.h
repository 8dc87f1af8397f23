#pragma once
#include <string>
#include <vector>
#include "core/enums/bi.h"
#include "core/enums/lobby.h"
#include "core/manager.h"
#include "engine/object/guard.h"
#include "sdk/ads/ad_network.h"

// Decides whether and when ads may be shown, by the table rows for the player's group. A feature that grants something
// for a video awaits it in its subsystem, so that it grants the reward even if the screen is gone:
//   if (co_await AdLogicManager::Instance().TryShowRewardedVideo(eAdReward::BuyProp) == AdEnd::Earned) ...
class AdLogicManager : public Manager<AdLogicManager> {
 public:
  AdLogicManager();
  void InitImmediately() override;
  void OnFrame(float) override;

  // --- videos with a reward
  engine::Task<AdEnd> TryShowRewardedVideo(eAdReward place);  // always returns
  // May be called in every frame. `report`: sends the reason for a refusal to the statistics, once for a series of
  // calls.
  bool ShouldShowRV(eAdReward place, bool report = true);
  bool IsRewardUnlock(eAdReward place);
  bool IsRewardCountdMeetCap(eAdReward place) { return GetRewardLastCount(place) <= 0; }
  int32_t GetRewardLastCount(eAdReward place);  // left for today; below 0 if the limit was lowered
  int32_t GetRewardLimitPerDay(eAdReward place);
  int32_t GetRewardWatchedCount(eAdReward place);
  int32_t GetRewardRewardCnt(eAdReward place);  // size of the reward, if the row contains it
  int64_t AdResetLeftMs();                      // until the daily limits are reset
  std::string GetAdResetTimeStr(bool full);

  // --- other ads
  bool TryShowInterstitial(eAdInterstitial place);  // true: it is being shown; the caller doesn't wait for its end
  engine::Guard TryShowBanner(eAdBanner place);     // shown while the guard is held; empty: not allowed
  engine::Guard HideBanner();                       // while the guard is held, for windows above the banner
  float BannerHeight() const;                       // height that screens must leave free
  engine::Guard TryShowMrec();                      // a nearly square ad, shown while the guard is held
  // Shows a list of tasks for which an external service pays. `placement`: for the statistics.
  engine::Task<AdEnd> TryShowOfferWall(std::string placement);

  static int32_t GetBiAdCommondId();  // the player's group
  bool SkipRewardAd = false;          // for developers: videos count as watched immediately
  void DebugResetRV();
  void DebugResetInter();
  std::string DebugGetRVInfo();
  std::string DebugGetInterInfo();

  static std::string_view NameOf(AD_Type kind, int32_t place);     // the name of a placement, for the statistics
  static inline bool (*isRemoveAd)(MixGamePlayType of) = nullptr;  // set by the feature that sells the removal of ads

 private:
  struct Refusal {
    AD_Type kind;
    int32_t place;
    BiUtil::CommonMonetizationAdEventFailedReason reason;
    double due;
  };
  bool MayShow(AD_Type kind, int32_t place, bool report);
  engine::Task<AdEnd> Play(AD_Type kind, int32_t place);
  engine::Task<> LoadInterstitials();
  void ShowBanner();
  engine::Holds banner_, hidden_, mrec_;
  std::vector<Refusal> refusals_;
};
