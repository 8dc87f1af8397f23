#pragma once
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "core/manager.h"

// An ad unit of a network.
struct AdsUnitDefine {
  std::string param, network;  // `param`: the unit's id there
  float ecpmFloor = 0;         // minimum revenue for a thousand views, in dollars
  int32_t weight = 0;
};
namespace AdDispatcher {
void SortAdUnits(std::vector<AdsUnitDefine>& units);  // the highest ecpmFloor first, then the highest weight
// Picks the first unit in this order, and removes it if `remove` is set. Returns false if there is none.
bool PickAdsUnitDefine(std::vector<AdsUnitDefine>& units, AdsUnitDefine& picked, bool remove);
}  // namespace AdDispatcher

// The weight of each ad network, and the minimum revenue of their placements. At the first start, they come from the
// build's settings. Later, the weights come from the preferences, and the minimum revenue isn't known (0).
class AdConfig : public Singleton<AdConfig> {
 public:
  enum class Kind : uint8_t { Any, Interstitial, Offerwall };
  using Weights = std::vector<std::pair<std::string, int32_t>>;  // by network, in the order of the settings

  AdConfig();
  const Weights& Of(Kind kind) const { return weights_[size_t(kind)]; }
  int32_t Weight(Kind kind, std::string_view network) const;  // 0: not used
  float GetEcpmFloorByAdPlacementID(const std::string& placement) const;
  void Update(Kind kind, const Weights& weights);  // ignored if no weight is above 0

 private:
  void Load(Kind kind);
  void Keep(Kind kind) const;
  Weights weights_[3];
  std::map<std::string, float> floors_;
};
