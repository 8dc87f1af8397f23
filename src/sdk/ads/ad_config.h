#pragma once
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "core/manager.h"

// An advertisement that a network holds ready.
struct AdsUnitDefine {
  std::string param, network;  // its unit there
  float ecpmFloor = 0;         // dollars for a thousand views, at least
  int32_t weight = 0;
};
namespace AdDispatcher {
void SortAdUnits(std::vector<AdsUnitDefine>& units);  // the dearest first, then the heaviest
// False: there is none.
bool PickAdsUnitDefine(std::vector<AdsUnitDefine>& units, AdsUnitDefine& picked, bool remove);
}  // namespace AdDispatcher

// How much each network counts among the others, and what their placements must bring. The first start takes it from
// the build's settings, later ones from what was kept.
class AdConfig : public Singleton<AdConfig> {
 public:
  enum class Kind : uint8_t { Any, Interstitial, Offerwall };
  using Weights = std::vector<std::pair<std::string, int32_t>>;  // by network, in their order

  AdConfig();
  const Weights& Of(Kind kind) const { return weights_[size_t(kind)]; }
  int32_t Weight(Kind kind, std::string_view network) const;  // 0: it isn't used
  float GetEcpmFloorByAdPlacementID(const std::string& placement) const;
  void Update(Kind kind, const Weights& weights);  // without any above 0 nothing changes

 private:
  void Load(Kind kind);
  void Keep(Kind kind) const;
  Weights weights_[3];
  std::map<std::string, float> floors_;
};
