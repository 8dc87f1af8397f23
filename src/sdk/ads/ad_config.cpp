#include "sdk/ads/ad_config.h"

#include <algorithm>

#include "core/debug_util.h"
#include "core/utils.h"
#include "engine/data/document.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "sdk/plugins/plugins_config.h"

using namespace engine;

void AdDispatcher::SortAdUnits(std::vector<AdsUnitDefine>& units) {
  StableSort(units, [](auto& a, auto& b) {
    return a.ecpmFloor != b.ecpmFloor ? a.ecpmFloor > b.ecpmFloor : a.weight > b.weight;
  });
}
bool AdDispatcher::PickAdsUnitDefine(std::vector<AdsUnitDefine>& units, AdsUnitDefine& picked, bool remove) {
  if (units.empty()) return false;
  SortAdUnits(units);
  picked = units.front();
  if (remove) units.erase(units.begin());
  return true;
}

namespace {

struct Source {
  const char *key, *weight;
  std::vector<std::string_view> networks;
};
const Source& SourceOf(AdConfig::Kind kind) {
  static const std::vector<std::string_view> all{"Admob",    "Chartboost",      "IronSource", "UnityAds",
                                                 "AdColony", "AudienceNetWork", "AppLovin"};
  static const Source sources[] = {{"ad/global", "adsWeight", all},
                                   {"ad/globalinterstitial", "interstitialWeight", all},
                                   {"ad/globalofferwall", "adsWeight", {"Tapjoy", "IronSource"}}};
  return sources[size_t(kind)];
}
AdConfig::Weights Positive(AdConfig::Weights weights) {
  std::erase_if(weights, [](auto& entry) { return entry.second <= 0; });
  return weights;
}

}  // namespace

AdConfig::AdConfig() {
  for (auto kind : {Kind::Any, Kind::Interstitial, Kind::Offerwall}) Load(kind), Keep(kind);
}
void AdConfig::Load(Kind kind) {
  auto& source = SourceOf(kind);
  Document kept;
  const std::string text = Utils::ReadFromLocal(source.key);
  if (!text.empty() && Document::Parse(text, kept) && kept.GetKind() == Document::Kind::Object) {
    for (auto& [network, weight] : kept.Members())
      weights_[size_t(kind)].emplace_back(network, int32_t(weight.Integer()));
    weights_[size_t(kind)] = Positive(weights_[size_t(kind)]);
    return;
  }
  for (auto network : source.networks) {
    auto& config = PluginsInfoManager::Instance().GetPluginConfig(network);
    const auto weight = int32_t(config[source.weight].Integer());
    if (weight <= 0) continue;
    weights_[size_t(kind)].emplace_back(network, weight);
    if (kind == Kind::Offerwall) continue;
    for (auto& pair : config["AndroidInterstitialPlacementsWithEcpmFloor"].Items())
      if (float floor = 0; ParseNumber(pair["value"].Text(), floor))
        floors_[pair["key"].Text()] = floor;
      else
        DebugUtil::LogError("placement {0} ecpm value format error. value is {1}", pair["key"].Text(),
                            pair["value"].Text());
  }
}
void AdConfig::Keep(Kind kind) const {
  auto table = Document::NewObject();
  for (auto& [network, weight] : Of(kind)) table.Set(network, weight);
  Utils::SaveToLocal(SourceOf(kind).key, table.ToJson());
}
void AdConfig::Update(Kind kind, const Weights& weights) {
  auto kept = Positive(weights);
  if (kept.empty()) return;
  weights_[size_t(kind)] = std::move(kept);
  Keep(kind);
}
int32_t AdConfig::Weight(Kind kind, std::string_view network) const {
  auto found = std::ranges::find(Of(kind), network, &Weights::value_type::first);
  return found == Of(kind).end() ? 0 : found->second;
}
float AdConfig::GetEcpmFloorByAdPlacementID(const std::string& placement) const {
  auto found = floors_.find(placement);
  return found == floors_.end() ? 0 : found->second;
}
