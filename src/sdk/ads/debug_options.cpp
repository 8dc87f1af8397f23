#include "core/debug_options.h"

#include "sdk/ads/ad_logic_manager.h"
#include "sdk/ads/ads_manager.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/developer/overlays.h"
#include "ui/notices/notice.h"

namespace {

AdLogicManager& Rules() { return AdLogicManager::Instance(); }

template <AD_Type kind>
std::string Waiting() {
  return AdsManager::Instance().Waiting(kind);
}
template <AD_Type kind>
std::string Status() {
  const std::string sources = Waiting<kind>();
  return sources.empty() ? "none" : sources;
}
[[maybe_unused]] const bool told = (ShowNetwork::RewardedAds = &Waiting<AD_Type::RewardVideo>,
                                    ShowNetwork::InterstitialAds = &Waiting<AD_Type::Interstitial>, true);

[[maybe_unused]] const bool ads = AddDebugOptions(
    "[常用]广告",
    {{.member = "GetRewardVideoStatus", .label = "视频广告缓存状态", .show = &Status<AD_Type::RewardVideo>},
     {.member = "GetInterstitialStatus", .label = "插屏广告缓存状态", .show = &Status<AD_Type::Interstitial>},
     {.member = "ClearRemoveAdStorage",
      .label = "清除去广告存档",
      .press =
          [] {
            Clear(GetStorage<StorageGlobal>().removeAd);
            QuitApp();
          }},
     {.member = "ClearScrewRemoveAdStorage",
      .label = "清除Screw去广告存档",
      .press =
          [] {
            Clear(GetStorage<StorageScrew>().removeAd);
            QuitApp();
          }},
     {.member = "ResetIntialData", .label = "重置插屏广告", .press = [] { Rules().DebugResetInter(); }},
     {.member = "ResetAdStorage", .label = "重置广告次数", .press = [] { Rules().DebugResetRV(); }},
     {.member = "ShowRVInfo", .label = "RV广告信息", .press = [] { OpenNotice({.text = Rules().DebugGetRVInfo()}); }},
     {.member = "ShowInterInfo",
      .label = "插屏广告信息",
      .press = [] { OpenNotice({.text = Rules().DebugGetInterInfo()}); }},
     {.member = "SkipRewardAd", .label = "跳过激励视频", .press = [] { Rules().SkipRewardAd = true; }},
     {.member = "CancelSkipRewardAd", .label = "恢复正常播放激励视频", .press = [] { Rules().SkipRewardAd = false; }}});

}  // namespace
