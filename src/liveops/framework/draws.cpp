#include "liveops/framework/draws.h"

#include <algorithm>
#include <numeric>

using namespace engine;

void DrawItem(std::vector<ItemData>& to, const std::vector<int32_t>& ids, const std::vector<int32_t>& counts,
              const std::vector<int32_t>& percents, Random& chance) {
  int32_t drawn = ids.empty() ? 100 : chance.Range(0, 100);
  for (size_t i = 0; i < std::min({ids.size(), counts.size(), percents.size()}); ++i) {
    if (drawn < percents[i]) return void(to.push_back({ids[i], counts[i]}));
    drawn -= percents[i];
  }
}
int32_t DrawWeighted(const std::vector<int32_t>& weights) {
  int32_t drawn = Chance().Range(0, std::accumulate(weights.begin(), weights.end(), 0));
  for (size_t i = 0; i < weights.size(); ++i)
    if ((drawn -= weights[i]) < 0) return int32_t(i);
  return weights.empty() ? -1 : 0;
}
int32_t DrawPercent(const std::vector<int32_t>& weights, Random& chance) {
  int32_t drawn = chance.Range(0, 100);
  for (size_t i = 0; i < weights.size(); drawn -= weights[i++])
    if (drawn <= weights[i]) return int32_t(i);
  return int32_t(weights.size()) - 1;
}
std::string ItemsAsText(const std::vector<ItemData>& items) {
  JsonWriter out;
  out.BeginArray();
  for (auto& item : items) WriteFields(&item, FieldsOf<ItemData>(), out);
  out.EndArray();
  return std::string(out.Text());
}
