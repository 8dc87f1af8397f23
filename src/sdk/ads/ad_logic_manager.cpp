#include "sdk/ads/ad_logic_manager.h"

#include <algorithm>
#include <span>

#include "analytics/bi_manager.h"
#include "analytics/bi_util.h"
#include "analytics/segmentation/user_segmentation.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/ad.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "core/text/enum_name.h"
#include "core/time/time_text.h"
#include "core/utils.h"
#include "engine/object/loop.h"
#include "sdk/ads/ads_manager.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/view_helpers.h"

using namespace engine;
using Reason = BiUtil::CommonMonetizationAdEventFailedReason;
using AdEvent = BiUtil::CommonMonetizationAdEventType;

namespace {

StorageAd& Record() { return GetStorage<StorageGlobal>().ad; }
bool AdsRemoved(MixGamePlayType of = CommonUtils::PresentGame()) {
  return AdLogicManager::isRemoveAd && AdLogicManager::isRemoveAd(of);
}
// Returns the game to which an interstitial belongs. The current page doesn't tell, because the ad for a level is shown
// when the player is home again, maybe on the other game's page.
MixGamePlayType GameOf(int32_t film) {
  return film >= int32_t(eAdInterstitial::Screw_LevelFinish) ? MixGamePlayType::ScrewGame : MixGamePlayType::TMatch;
}

template <class Row, auto group>
RowRef<Row> RowOf(int32_t place) {
  RowRef<Row> found;
  int32_t own = HubGroup<AdConfigManager, Ad::Mapping, group>();
  for (auto& row : AdConfigManager::Instance().GetConfig<Row>())
    if (row.GroupId == own && row.PlaceId == place) found = &row;
  return found;
}
auto RewardRow(eAdReward place) { return RowOf<Ad::AdReward, &Ad::Mapping::AdReward>(int32_t(place)); }

bool LevelsReached(int32_t level, int32_t screwLevel) {
  return Currency::Get().MainLevel() >= level &&
         std::max<int32_t>(1, GetStorage<StorageScrew>().mainLevel) >= screwLevel;
}

// The data that the checks need, in the same form for videos and interstitials.
struct Place {
  AD_Type kind;
  int32_t id;
  StorageDictionary<int32_t, bool>& unlocked;
  StorageDictionary<int32_t, int32_t>& count;
  StorageDictionary<int32_t, int64_t>& last;
  bool known = false;
  int32_t group = 0, level = 0, screwLevel = 0, interval = 0, limit = 0;

  template <class Row>
  Place& Take(RowRef<Row> row) {
    if (!row) return *this;
    known = true, group = row->GroupId, level = row->UnlockLevel, screwLevel = row->ScrewUnlockLevel;
    interval = row->ShowInterval, limit = row->LimitPerDay;
    return *this;
  }
  bool IsUnlocked() const {  // once unlocked, it stays unlocked
    if (!known) return false;
    if (unlocked.Get(id, false)) return true;
    if (!LevelsReached(level, screwLevel)) return false;
    unlocked.Set(id, true);
    return true;
  }
};
Place Find(AD_Type kind, int32_t id) {
  auto& ad = Record();
  if (kind == AD_Type::RewardVideo)
    return Place{kind, id, ad.unlockRewardState, ad.rewardWatchCount, ad.rewardWatchLastTimeStamp}.Take(
        RewardRow(eAdReward(id)));
  return Place{kind, id, ad.unlockInterState, ad.interWatchCount, ad.interWatchLastTimeStamp}.Take(
      RowOf<Ad::AdInterstitial, &Ad::Mapping::AdInterstitial>(id));
}

struct Check {
  Reason reason;
  int32_t reportVideo, reportInterstitial;  // ms after the last call until the refusal is reported
  bool (*refuses)(const Place&);
};
// The first check that refuses is the one reported.
constexpr Check kChecks[] = {
    {Reason::CommonMonetizationEventReasonAdPaid, 0, 1000,
     [](const Place& p) { return p.kind == AD_Type::Interstitial && AdsRemoved(GameOf(p.id)); }},
    {Reason::CommonMonetizationEventReasonAdNewuserlevel, 5100, 1000, [](const Place& p) { return !p.IsUnlocked(); }},
    {Reason::CommonMonetizationEventReasonAdOverdisplay, 5100, 0,
     [](const Place& p) { return p.count.Get(p.id, 0) >= p.limit; }},
    {Reason::CommonMonetizationEventReasonAdSeperateCooldown, 5100, 1000,
     [](const Place& p) {
       const int64_t since = Utils::TotalSeconds() - p.last.Get(p.id, 0);
       return since >= 0 && since < p.interval;  // below 0: the clock was ahead at that time
     }},
    {Reason::CommonMonetizationEventReasonAdNofill, 5200, 1000,
     [](const Place& p) { return !AdsManager::Instance().IsReady(p.kind); }},
};

// Limits and intervals are reset at midnight UTC. If the time for this is after the next midnight, it was set while the
// clock was ahead.
bool IsDue(int64_t reset) { return reset < Utils::TotalSeconds() || reset > Utils::GetTomorrowTimestamp(); }
void ResetIfDue() {
  auto& ad = Record();
  if (!IsDue(ad.resetStateTime)) return;
  ad.resetStateTime = Utils::GetTomorrowTimestamp();
  ad.rewardWatchLastTimeStamp.Clear();
  ad.rewardWatchCount.Clear();
  ad.interWatchLastTimeStamp.Clear();
  ad.interWatchCount.Clear();
  DebugUtil::Log("[AD] ResetState.");
  EventDispatcher::Instance().DispatchEvent(EventName::AdResetState);
}

// Numbers of watched videos that are reported to the external services, each once a day.
struct Milestone {
  int32_t videos, bit;
  const char* name;
};
constexpr Milestone kAtStart[] = {
    {3, 28, "TM_RV_DIDREWARD_STAGE_3"}, {5, 24, "TM_RV_DIDREWARD_STAGE_5"}, {10, 20, "TM_RV_DIDREWARD_STAGE_10"}};
constexpr Milestone kWhenEarned[] = {{15, 0, "RV_DIDREWARD_STAGE_1"},
                                     {20, 4, "RV_DIDREWARD_STAGE_2"},
                                     {30, 8, "RV_DIDREWARD_STAGE_3"},
                                     {50, 12, "RV_DIDREWARD_STAGE_4"}};
void TellMilestones(std::span<const Milestone> milestones) {
  auto& save = GetStorage<StorageCommon>();
  for (auto& m : milestones)
    if (save.adRewardWatchedCount >= m.videos && !(save.adCountStageState & 1 << m.bit)) {
      save.adCountStageState = save.adCountStageState | 1 << m.bit;
      if (auto& social = SDK::GetInstance().social) social->LogEvent(m.name);
      Analytics::Get().OnThirdPartyTracking(m.name);
    }
}
void CountEarned() {
  auto& save = GetStorage<StorageCommon>();
  if (IsDue(save.adCountResetTime)) {
    save.adCountResetTime = Utils::GetTomorrowTimestamp();
    save.adCountStageState = 0;
    save.adRewardWatchedCount = 0;
  }
  ++save.adRewardWatchedCount;
  TellMilestones(kWhenEarned);
}

Guard PauseMusic() {
  if (auto audio = AudioSysManager::Instance()) audio->PauseAllMusic();
  return Guard([] {
    if (auto audio = AudioSysManager::Instance()) audio->ResumeAllMusic();
  });
}

}  // namespace

std::string_view AdLogicManager::NameOf(AD_Type kind, int32_t place) {
  constexpr std::string_view kScrewRewards[] = {"AdScrewSlot", "ScrewLuckySpin", "ScrewBonusAd"};
  constexpr std::string_view kScrewOthers[] = {"Screw_LevelFinish", "Screw_BackgroundBack", "Screw_GameFail",
                                               "Screw_MiniGameToDecoration"};
  if (kind == AD_Type::RewardVideo)
    return place > 1000 ? kScrewRewards[(place - 1001) % 3] : EnumName(eAdReward(place));
  return place > 1000 ? kScrewOthers[(place - 1001) % 4] : EnumName(eAdInterstitial(place));
}

AdLogicManager::AdLogicManager()
    : banner_([this](bool) { ShowBanner(); }),
      hidden_([this](bool) { ShowBanner(); }),
      mrec_([](bool any) { AdsManager::Instance().ShowMrec(any); }) {}
void AdLogicManager::InitImmediately() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(IAPSuccessEvent::kName, this, &AdLogicManager::ShowBanner);
  bus.AddEventListener(EventName::RestorePurchasesSuccess, this, &AdLogicManager::ShowBanner);
  LoadInterstitials().Detach();
}
// Loads nothing as long as the player has the removal of ads.
Task<> AdLogicManager::LoadInterstitials() {
  do co_await Milliseconds(2000);
  while (AdsRemoved());
  AdsManager::Instance().LoadInterstitials();
}

bool AdLogicManager::MayShow(AD_Type kind, int32_t id, bool report) {
  ResetIfDue();
  auto place = Find(kind, id);
  for (auto& check : kChecks) {
    if (!check.refuses(place)) continue;
    auto known = std::ranges::find_if(refusals_, [&](auto& r) { return r.kind == kind && r.place == id; });
    if (known == refusals_.end() || known->reason != check.reason)
      DebugUtil::LogWarning("[AD] {0} {1}", NameOf(kind, id), int32_t(check.reason));
    if (!report) return false;
    int32_t wait = kind == AD_Type::RewardVideo ? check.reportVideo : check.reportInterstitial;
    Refusal refusal{kind, id, check.reason, Time().realNow + wait / 1000.0};
    known == refusals_.end() ? refusals_.push_back(refusal) : void(*known = refusal);
    return false;
  }
  return true;
}
void AdLogicManager::OnFrame(float) {
  std::erase_if(refusals_, [](const Refusal& r) {
    if (r.due > Time().realNow) return false;
    BiUtil::SendCommonMonetizationAdEvent(r.kind == AD_Type::RewardVideo
                                              ? AdEvent::CommonMonetizationEventRewardVideoShouldNotDisplay
                                              : AdEvent::CommonMonetizationEventInterstitialAdShouldNotDisplay,
                                          NameOf(r.kind, r.place), r.reason);
    return true;
  });
}

// Counts the ad when it begins. Otherwise players could get around the daily limit by closing ads early.
Task<AdEnd> AdLogicManager::Play(AD_Type kind, int32_t id) {
  bool video = kind == AD_Type::RewardVideo;
  std::string name(NameOf(kind, id));
  BiUtil::SendCommonMonetizationAdEvent(video ? AdEvent::CommonMonetizationEventRewardVideoDisplay
                                              : AdEvent::CommonMonetizationEventInterstitialAdDisplay,
                                        name);
  auto place = Find(kind, id);
  int32_t count = place.count.Get(id, 0);
  int64_t last = place.last.Get(id, 0);
  place.count.Set(id, count + 1);
  place.last.Set(id, Utils::TotalSeconds());
  if (video) TellMilestones(kAtStart);
  if (auto segments = UserSegmentationController::Instance(); segments && video) segments->AddRvRecord(1);

  BIManager::Instance().LocalBackupImmediately();  // the game may be closed during the ad

  AdEnd end;
  {
    Guard still = PauseMusic(), noBanner = HideBanner();
    end = co_await AdsManager::Instance().Play(kind, name);
  }
  if (end == AdEnd::NotShown) {
    auto now = Find(kind, id);  // the save may have been replaced in the meantime
    now.count.Set(id, count);
    now.last.Set(id, last);
    co_return end;
  }
  BiUtil::SendCommonMonetizationAdEvent(!video ? AdEvent::CommonMonetizationEventInterstitialAdDisplaySuccess
                                        : end == AdEnd::Earned
                                            ? AdEvent::CommonMonetizationEventRewardVideoDisplaySuccess
                                            : AdEvent::CommonMonetizationEventRewardVideoUserCanceled,
                                        name);
  if (end == AdEnd::Earned) CountEarned();
  co_return end;
}

bool AdLogicManager::ShouldShowRV(eAdReward place, bool report) {
  return SkipRewardAd || MayShow(AD_Type::RewardVideo, int32_t(place), report);
}
Task<AdEnd> AdLogicManager::TryShowRewardedVideo(eAdReward place) {
  if (SkipRewardAd) co_return AdEnd::Earned;
  if (!ShouldShowRV(place)) co_return AdEnd::NotShown;
  co_return co_await Play(AD_Type::RewardVideo, int32_t(place));
}
bool AdLogicManager::TryShowInterstitial(eAdInterstitial place) {
  if (!MayShow(AD_Type::Interstitial, int32_t(place), true)) return false;
  Play(AD_Type::Interstitial, int32_t(place)).Detach();
  // The interstitials on the other ways home must wait as if they had just been shown, too.
  for (auto other : {eAdInterstitial::GameFail, eAdInterstitial::LevelFinish, eAdInterstitial::MiniGameToDecoration})
    if (other != place) Record().interWatchLastTimeStamp.Set(int32_t(other), Utils::TotalSeconds());
  return true;
}

bool AdLogicManager::IsRewardUnlock(eAdReward place) { return Find(AD_Type::RewardVideo, int32_t(place)).IsUnlocked(); }
int32_t AdLogicManager::GetRewardLimitPerDay(eAdReward place) {
  auto row = RewardRow(place);
  return row ? row->LimitPerDay : 0;
}
int32_t AdLogicManager::GetRewardWatchedCount(eAdReward place) {
  ResetIfDue();
  return Record().rewardWatchCount.Get(int32_t(place), 0);
}
int32_t AdLogicManager::GetRewardLastCount(eAdReward place) {
  return GetRewardLimitPerDay(place) - GetRewardWatchedCount(place);
}
int32_t AdLogicManager::GetRewardRewardCnt(eAdReward place) {
  auto row = RewardRow(place);
  return row && !row->RewardCnt.empty() ? row->RewardCnt[0] : 0;
}
int64_t AdLogicManager::AdResetLeftMs() {
  ResetIfDue();
  return std::max<int64_t>(0, Record().resetStateTime - Utils::TotalSeconds()) * 1000;
}
std::string AdLogicManager::GetAdResetTimeStr(bool full) {
  return CommonUtils::FormatLongToTimeStr(AdResetLeftMs(), full);
}
int32_t AdLogicManager::GetBiAdCommondId() { return HubGroup<AdConfigManager, Ad::Mapping, &Ad::Mapping::AdReward>(); }

Guard AdLogicManager::TryShowBanner(eAdBanner place) {
  auto row = RowOf<Ad::AdBanner, &Ad::Mapping::AdBanner>(int32_t(place));
  if (!row) DebugUtil::LogError("Banner广告广告位配置错误，未查询到广告位[{0}]", EnumName(place));
  if (!row || AdsRemoved() || !LevelsReached(row->UnlockLevel, row->ScrewUnlockLevel)) return {};
  return banner_.Take();
}
Guard AdLogicManager::HideBanner() { return hidden_.Take(); }
void AdLogicManager::ShowBanner() {
  AdsManager::Instance().ShowBanner(banner_.Any() && !hidden_.Any() && !AdsRemoved());
}
float AdLogicManager::BannerHeight() const { return AdsManager::Instance().BannerHeight(); }
Guard AdLogicManager::TryShowMrec() { return mrec_.Take(); }
Task<AdEnd> AdLogicManager::TryShowOfferWall(std::string placement) {
  if (!AdsManager::Instance().IsReady(AD_Type::OfferWall)) co_return AdEnd::NotShown;
  BiUtil::SendCommonMonetizationAdEvent(AdEvent::CommonMonetizationEventOfferwallAdDisplay, placement);
  BIManager::Instance().LocalBackupImmediately();
  const AdEnd end = co_await AdsManager::Instance().Play(AD_Type::OfferWall, placement);
  if (end != AdEnd::NotShown)
    BiUtil::SendCommonMonetizationAdEvent(AdEvent::CommonMonetizationEventOfferwallAdDisplaySuccess, placement);
  co_return end;
}

void AdLogicManager::DebugResetRV() {
  Record().rewardWatchLastTimeStamp.Clear();
  Record().rewardWatchCount.Clear();
}
void AdLogicManager::DebugResetInter() {
  Record().interWatchLastTimeStamp.Clear();
  Record().interWatchCount.Clear();
}
namespace {
std::string Info(AD_Type kind, int32_t places) {
  std::string text = "\n";
  for (int32_t id = 1; id <= places; ++id)
    if (auto place = Find(kind, id); place.known)
      text += Format("广告位:{0}, groupId:{1}, {2}/{3}\n", id, place.group, place.count.Get(id, 0), place.limit);
  return text;
}
}  // namespace
std::string AdLogicManager::DebugGetRVInfo() { return Info(AD_Type::RewardVideo, 10); }
std::string AdLogicManager::DebugGetInterInfo() { return Info(AD_Type::Interstitial, 4); }
