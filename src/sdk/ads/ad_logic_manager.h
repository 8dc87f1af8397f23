#pragma once
#include <string>
#include <vector>
#include "core/enums/bi.h"
#include "core/enums/lobby.h"
#include "core/manager.h"
#include "engine/object/guard.h"
#include "sdk/ads/ad_network.h"

// Whether and when advertisements may show, by the rows of the player's group. A feature that gives something for a
// video waits for it in its subsystem, so that it pays though the screen has gone:
//   if (co_await AdLogicManager::Instance().TryShowRewardedVideo(eAdReward::BuyProp) == AdEnd::Earned) ...
class AdLogicManager : public Manager<AdLogicManager> {
 public:
  AdLogicManager();
  void InitImmediately() override;
  void OnFrame(float) override;

  // --- videos for a reward
  engine::Task<AdEnd> TryShowRewardedVideo(eAdReward place);  // answers in any case
  // May be asked in every frame. Reported: what keeps one back goes into the statistics, once for all questions.
  bool ShouldShowRV(eAdReward place, bool report = true);
  bool IsRewardUnlock(eAdReward place);
  bool IsRewardCountdMeetCap(eAdReward place) { return GetRewardLastCount(place) <= 0; }
  int32_t GetRewardLastCount(eAdReward place);  // left for today; below 0 when the limit was lowered
  int32_t GetRewardLimitPerDay(eAdReward place);
  int32_t GetRewardWatchedCount(eAdReward place);
  int32_t GetRewardRewardCnt(eAdReward place);  // what one brings, where the row says it
  int64_t AdResetLeftMs();                      // until the limits begin anew
  std::string GetAdResetTimeStr(bool full);

  // --- others
  bool TryShowInterstitial(eAdInterstitial place);  // true: it shows; the game goes on below
  engine::Guard TryShowBanner(eAdBanner place);     // while it is held; empty: not allowed
  engine::Guard HideBanner();                       // for windows above it
  float BannerHeight() const;                       // what the screen leaves free
  engine::Guard TryShowMrec();                      // a square one, while it is held
  // A list of tasks that another service pays for. Placement: for the statistics.
  engine::Task<AdEnd> TryShowOfferWall(std::string placement);

  static int32_t GetBiAdCommondId();  // the player's group
  bool SkipRewardAd = false;          // of developers: videos count as watched at once
  void DebugResetRV();
  void DebugResetInter();
  std::string DebugGetRVInfo();
  std::string DebugGetInterInfo();

  static std::string_view NameOf(AD_Type kind, int32_t place);     // of a placement, for the statistics
  static inline bool (*isRemoveAd)(MixGamePlayType of) = nullptr;  // set by the owner of what removes advertisements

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
