#include "sdk/plugins/adjust_plugin.h"

#include "core/debug_util.h"
#include "core/device/sdk_events.h"
#include "core/services/analytics_service.h"
#include "core/subjects.h"
#include "engine/data/document.h"
#include "sdk/plugins/plugins_config.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {
constexpr const char* kAdjust = "Adjust";
// Returns the token of a tracker link or, if there is none, of an event.
std::string TokenOf(std::string_view name) {
  auto& config = PluginsInfoManager::Instance();
  std::string token = config.Find(config.GetPluginConfig(kAdjust)["trackers"], name)["value"].Text();
  return token.empty() ? config.Find(config.Events(), name)["value"].Text() : token;
}
}  // namespace

AdjustPlugin::AdjustPlugin(Ref<Tracker> tracker) : tracker_(std::move(tracker)) {
  if (!tracker_) return;
  tracker_->changed = {this, &AdjustPlugin::OnChanged};
  tracker_->Start(PluginsInfoManager::Instance().GetPluginConfig(kAdjust)["appToken"].Text());
}
void AdjustPlugin::OnChanged(const AttributionInfo& info) {
  info_ = info;
  if (info.network == "Invite" && !info.clickLabel.empty()) inviteCode_ = info.clickLabel;
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::AdjustIdUpdated, TrackerId());
  EventManager::Instance().Trigger(SDKEvents::AdjustIdUpdatedEvent{});
}
void AdjustPlugin::SetSessionParameter(std::string_view key, std::string_view value) {
  if (tracker_) tracker_->SetSessionParameter(std::string(key), std::string(value));
}
void AdjustPlugin::SetPartnerParameter(std::string_view key, std::string_view value) {
  if (tracker_) tracker_->SetPartnerParameter(std::string(key), std::string(value));
}
void AdjustPlugin::SetPushToken(std::string_view token) {
  if (tracker_ && !token.empty()) tracker_->SetPushToken(std::string(token));
}
std::string AdjustPlugin::TrackerUrl(std::string_view name) const {
  std::string token = TokenOf(name);
  return token.empty() ? "" : PluginsInfoManager::Instance().GetPluginConfig(kAdjust)["trackerLink"].Text() + token;
}

void AdjustPlugin::TrackEvent(std::string_view name, int64_t, std::string_view json) {
  if (!tracker_) return;
  std::string token = TokenOf(name);
  if (token.empty()) return DebugUtil::LogWarning("config not contain the event : {0}", name);
  Document info;
  if (!Document::Parse(std::string(json), info) || info.GetKind() != Document::Kind::Object)
    return DebugUtil::LogWarning("adjust send event invalid json");
  Tracker::Values values, own;
  for (auto& [key, value] : info.Members())
    values.emplace_back(key, value.GetKind() == Document::Kind::Text ? value.Text() : value.ToJson());
  if (StorageManager::Instance().Inited() && GetStorage<StorageCommon>().playerId != 0)
    own.emplace_back("playerId", std::to_string(GetStorage<StorageCommon>().playerId));
  Tracker::Revenue revenue;
  if (name == "purchase" && !info["isTest"].Bool())
    revenue = {info["price"].Number(), info["currency"].Text(), info["transactionId"].Text()};
  tracker_->Track(token, values, own, revenue);
}
void AdjustPlugin::TrackAdRevenue(const AdRevenue& revenue) {
  if (!tracker_ || revenue.dollars < 0) return;
  Tracker::Values told{{"source", "applovin_max_sdk"},
                       {"network", revenue.network},
                       {"adUnit", revenue.unit},
                       {"placement", revenue.placement}};
  std::erase_if(told, [](auto& value) { return value.second.empty(); });
  tracker_->TrackAd(revenue.dollars, told);
}
