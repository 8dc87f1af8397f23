#include "analytics/changeable_config.h"

#include <algorithm>

#include "core/debug_util.h"
#include "core/services/attribution_service.h"
#include "core/time/units.h"
#include "engine/data/document.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "net/api_manager.h"
#include "net/protocol/account.pb.h"
#include "sdk/plugins/firebase_plugin.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {
constexpr const char *KEY_GROUP = "group", *KEY_GROUPAll = "groupAll";
#ifdef GAME_DEVTOOLS
constexpr double kCacheSeconds = 0;
#else
constexpr double kCacheSeconds = 12 * kHourSeconds;
#endif
}  // namespace

std::string ChangeableConfig::Value(std::string_view name, std::string builtIn) const {
  auto& sink = FirebasePlugin::Instance().Sink();
  std::string value = sink && !name.empty() ? sink->RemoteValue(std::string(name)) : "";
  return value.empty() ? builtIn : value;
}
Task<bool> ChangeableConfig::FetchDataAsync(bool immediately) {
  auto& sink = FirebasePlugin::Instance().Sink();
  if (!sink) co_return false;
  const bool good = co_await sink->Fetch(immediately ? 0 : kCacheSeconds);
  DebugUtil::Log(good ? "remote values loaded" : "the remote values can't be loaded");
  if (!good) co_return false;
  if (Value("marketing_purchase_probability_most_likely", "") == "true")
    FirebasePlugin::Instance().TrackEvent("prediction_payer");
  group_ = GetGroups();
  if (!group_.empty()) AskGroup(group_);
  co_return true;
}
void ChangeableConfig::AskGroup(const std::string& group) {
  wire::CGetTestGroups ask;
  ask.set_group_id(group);
  APIManager::Instance().Send<wire::CGetTestGroups, wire::SGetTestGroups>(
      ask,
      {this,
       [this](const wire::SGetTestGroups& answer) {
         if (answer.group_ids_size() > 0) SetGroupId(answer.group_ids(0));
       }},
      {this, [](auto, const std::string& text, auto*) { DebugUtil::Log("no test group: {0}", text); }});
}

std::string ChangeableConfig::GetGroups() const { return group_.empty() ? Value(KEY_GROUP, "") : group_; }
bool ChangeableConfig::IsTargetPlayer() const { return !Preferences::Get().GetText(KEY_GROUP).empty(); }
void ChangeableConfig::SetGroupId(std::string_view id) {
  group_ = id;
  auto& preferences = Preferences::Get();
  if (id.empty()) return void(preferences.Delete(KEY_GROUP));
  preferences.SetText(KEY_GROUP, id);
  Attribution::Get().SetPartnerParameter("abtests", id);
  std::string all = preferences.GetText(KEY_GROUPAll);
  auto known = Split(all, ',', false);
  if (std::ranges::find(known, id) != known.end()) return;
  DebugUtil::Log("ABTest: Add new group:{0}", group_);
  preferences.SetText(KEY_GROUPAll, all + (all.empty() ? "" : ",") + group_);
}

std::vector<float> ChangeableConfig::GetTaichiAC25Config() const {
  std::vector<float> thresholds{0.97f, 0.64f, 0.46f, 0.35f, 0.26f};
  Document all;
  if (!Document::Parse(Value("taichi_configs", "{}"), all)) return thresholds;
  std::string country = StorageManager::Instance().Inited() ? UpperAscii(*GetStorage<StorageCommon>().country) : "";
  auto& own = country.empty() || !all[country] ? all["OTHERS"] : all[country];
  if (!own["android"]) return thresholds;
  thresholds.clear();
  for (auto& value : own["android"]["thresholds"].Items()) thresholds.push_back(float(value.Number()));
  return thresholds;
}
