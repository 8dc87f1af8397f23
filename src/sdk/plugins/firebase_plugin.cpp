#include "sdk/plugins/firebase_plugin.h"

#include "analytics/changeable_config.h"
#include "core/device/sdk_events.h"
#include "core/services/account_service.h"
#include "core/services/analytics_service.h"
#include "core/services/attribution_service.h"
#include "core/time/time_utils.h"
#include "engine/data/document.h"
#include "engine/data/preferences.h"
#include "engine/object/completion.h"
#include "engine/platform/platform.h"
#include "net/api_manager.h"
#include "net/protocol/account.pb.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {
constexpr const char *kDayKey = "taichi_ac_25_ad_revenue_per_day", *kDateKey = "taichi_ac_25_ad_revenue_date",
                     *kTotalKey = "taichi_ac_30_ad_revenue", *kTotalEvent = "Total_Ads_Revenue_001_NEW";
constexpr double kTotalWorthTelling = 0.01f;  // dollars
constexpr const char* kDayEvents[] = {"AdLTV_OneDay_Top10Percent", "AdLTV_OneDay_Top20Percent",
                                      "AdLTV_OneDay_Top30Percent", "AdLTV_OneDay_Top40Percent",
                                      "AdLTV_OneDay_Top50Percent"};

void TellTracker(const char* event, const char* kind, double dollars) {
  auto info = Document::NewObject();
  info.Set("fb_content_type", "ad_revenue");
  info.Set("fb_content_id", kind);
  info.Set("_valueToSum", dollars);
  info.Set("fb_currency", "USD");
  Attribution::Get().TrackEvent(event, 0, info.ToJson());
}
}  // namespace

void FirebasePlugin::Initialize(Ref<EventSink> sink) {
  sink_ = std::move(sink);
  if (!sink_) return;
  sink_->pushToken = {this, &FirebasePlugin::OnToken};
  sink_->message = {this, &FirebasePlugin::OnMessage};
  sink_->link = {this, &FirebasePlugin::OnLink};
  if (!sink_->startedBy.empty()) TellFirst().Detach();
  ChangeableConfig::Instance().FetchDataAsync(false).Detach();
}
void FirebasePlugin::OnFrame(float) {
  if (!sink_ || !StorageManager::Instance().Inited()) return;
  uint64_t player = GetStorage<StorageCommon>().playerId;
  if (!userIdSet_ && player != 0) {
    sink_->SetUser(std::to_string(player));
    userIdSet_ = true;
  }
  if (tokenUpdated_ && Account::Get().HasLogin() && APIManager::Exists() && APIManager::Instance().HasNetwork()) {
    tokenUpdated_ = false;
    BindToken().Detach();
  }
}

// --- messages to this device

void FirebasePlugin::OnToken(const std::string& token) {
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::FirebaseIdUpdated, token);
  if (StorageManager::Instance().Inited()) GetStorage<StorageCommon>().firebaseInstanceId = token;
  tokenUpdated_ = true;
  EventManager::Instance().Trigger(SDKEvents::FirebaseInstanceIdReceived{token});
}
Task<> FirebasePlugin::BindToken() {
  wire::CBindFirebase ask;
  ask.set_firebase_instance_id(GetStorage<StorageCommon>().firebaseInstanceId);
  Completion<bool> known;
  APIManager::Instance().Send<wire::CBindFirebase, wire::SBindFirebase>(
      ask, {this, [known](auto&) { known.Set(true); }}, {this, [known](auto, auto&, auto*) { known.Set(false); }});
  if (co_await known) co_return;
  co_await Milliseconds(10000);
  tokenUpdated_ = true;
}
// Waits a frame, because the listeners start after the services.
Task<> FirebasePlugin::TellFirst() {
  co_await NextFrame();
  if (sink_) OnMessage(std::exchange(sink_->startedBy, {}));
}
void FirebasePlugin::OnMessage(const std::map<std::string, std::string>& data) {
  if (auto address = data.find("MarketingURL"); address != data.end()) Platform::Get().OpenAddress(address->second);
}

void FirebasePlugin::OnLink(const std::string& address) { Platform::Get().LinkOpened(address); }

// --- events and reports

void FirebasePlugin::TrackEvent(std::string_view name, const EventSink::Values& values) {
  if (sink_) sink_->Log(std::string(name), values);
}
void FirebasePlugin::Report(std::string_view type, std::string_view message) {
  if (sink_) sink_->Report(std::string(type), std::string(message));
}
void FirebasePlugin::TrackAdRevenue(const AdRevenue& revenue) {
  if (revenue.dollars >= 0) TrackTotal(revenue.dollars), TrackDay(revenue.dollars);
  TrackEvent("ad_impression", {{"ad_platform", "AppLovin"},
                               {"ad_source", revenue.network},
                               {"ad_unit_name", revenue.unit},
                               {"ad_format", revenue.format},
                               {"value", revenue.dollars},
                               {"currency", "USD"}});
}
// Adds up small amounts until they are worth reporting.
void FirebasePlugin::TrackTotal(double dollars) {
  auto& preferences = Preferences::Get();
  double total = preferences.GetFloat(kTotalKey) + dollars;
  if (total >= kTotalWorthTelling && sink_) {
    TrackEvent(kTotalEvent, {{"currency", "USD"}, {"value", total}});
    TellTracker(kTotalEvent, "taichi_3.0", total);
    total = 0;
  }
  preferences.SetFloat(kTotalKey, float(total));
}
// Reports players whose ads earn more in a day than those of most players in their country.
void FirebasePlugin::TrackDay(double dollars) {
  auto& preferences = Preferences::Get();
  std::string today = TimeUtils::FormatTime(TimeUtils::LocalNow(), "yyyyMMdd");
  double before = preferences.GetText(kDateKey, "00000000") == today ? preferences.GetFloat(kDayKey) : 0;
  preferences.SetText(kDateKey, today);
  auto thresholds = ChangeableConfig::Instance().GetTaichiAC25Config();
  for (size_t i = 0; sink_ && i < std::min(thresholds.size(), std::size(kDayEvents)); ++i)
    if (before < thresholds[i] && before + dollars >= thresholds[i]) {
      TrackEvent(kDayEvents[i], {{"currency", "USD"}, {"value", double(thresholds[i])}});
      TellTracker(kDayEvents[i], "taichi_2.5", thresholds[i]);
    }
  preferences.SetFloat(kDayKey, float(before + dollars));
}
