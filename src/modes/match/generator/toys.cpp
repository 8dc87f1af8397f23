#include "modes/match/generator/toys.h"

#include <algorithm>
#include <cmath>

#include "engine/data/text.h"
#include "engine/object/log.h"

using namespace engine;

namespace {
int32_t At(const std::vector<int32_t>& list, size_t place) { return place < list.size() ? list[place] : 0; }
void Append(std::vector<int32_t>& to, int32_t id, int32_t count) {
  to.insert(to.end(), size_t(std::max(count, 0)), id);
}
int32_t Sum(const std::vector<int32_t>& counts) {
  int32_t sum = 0;
  for (int32_t count : counts) sum += std::max(count, 0);
  return sum;
}

// Some of the kinds that a level may hold are always there; the others are drawn.
void DrawRandomToys(const TMatch::Layout& layout, Random& chance, std::vector<int32_t>& to) {
  int32_t wanted = chance.Range(layout.RandomItemIdCntMin, layout.RandomItemIdCntMax + 1);
  std::vector<size_t> free, taken;
  for (size_t i = 0; i < layout.RandomItemId.size(); ++i) {
    if (At(layout.RandomItemMustHold, i) == 1) {
      taken.push_back(i);
      --wanted;
    } else {
      free.push_back(i);
    }
  }
  for (; wanted > 0 && !free.empty(); --wanted) {
    auto drawn = free.begin() + chance.Range(0, int32_t(free.size()));
    taken.push_back(*drawn);
    free.erase(drawn);
  }
  std::ranges::sort(taken);
  for (size_t i : taken)
    Append(to, layout.RandomItemId[i],
           At(layout.RandomItemCnt, i) + chance.Range(0, 2) * At(layout.RandomItemCntRange, i));
}
}  // namespace

LevelToys DrawToys(const TMatch::Layout& layout, Random& chance) {
  LevelToys toys;
  if (layout.LevelType == 2) DrawRandomToys(layout, chance, toys.others);
  for (size_t i = 0; i < layout.NormalItemId.size(); ++i)
    Append(toys.others, layout.NormalItemId[i], At(layout.NormalItemCnt, i));
  for (size_t i = 0; i < layout.TargetItemId.size(); ++i)
    Append(toys.targets, layout.TargetItemId[i], At(layout.TargetItemCnt, i));
  return toys;
}

std::vector<int32_t> StackToys(const LevelToys& toys, const TMatchLevelRandomizer::ShuffleData& shuffle,
                               Random& chance) {
  const int32_t targets = int32_t(toys.targets.size()), others = int32_t(toys.others.size()), all = targets + others;
  std::vector<int32_t> stack = toys.others;
  stack.insert(stack.end(), toys.targets.begin(), toys.targets.end());
  const int32_t swaps = shuffle.ShuffleType == TMatchLevelRandomizerEShuffleType::Num
                            ? std::clamp(shuffle.ShuffleNum, 0, 30) * targets / 30
                            : int32_t(std::nearbyint(float(std::clamp(shuffle.ShuffleNum, 0, 100)) / 100 * float(all)));
  if (swaps < 1) return stack;
  if (swaps >= targets) {  // swaps every toy at the top with one below it
    const int32_t stop = std::clamp(all - 1 - swaps, 0, std::max(all - 2, 0));
    for (int32_t i = all - 1; i > stop; --i) std::swap(stack[size_t(i)], stack[size_t(chance.Range(0, i))]);
    return stack;
  }
  std::vector<int32_t> chosen, places;
  for (int32_t i = 0; i < all; ++i) places.push_back(i);
  for (int32_t i = others; i < all; ++i) chosen.push_back(i);
  chance.Shuffle(chosen);
  for (int32_t i = 0; i < swaps && !places.empty(); ++i) {
    std::erase(places, chosen[size_t(i)]);
    if (places.empty()) break;
    auto with = places.begin() + chance.Range(0, int32_t(places.size()));
    std::swap(stack[size_t(chosen[size_t(i)])], stack[size_t(*with)]);
    places.erase(with);
  }
  return stack;
}

std::vector<PlacedToy> PlaceToys(const std::vector<int32_t>& stack, const std::vector<std::vector<Vec3>>& layers) {
  std::vector<std::vector<Vec3>> cells;
  size_t left = stack.size();
  for (size_t i = 0; left > 0 && !layers.empty(); ++i) {
    if (i == layers.size()) Log(Format("格子数量不够，循环使用: {0} toys are left over", left));
    auto layer = layers[i < layers.size() ? i : layers.size() - 1 - i % layers.size()];
    layer.resize(std::min(layer.size(), left));
    left -= layer.size();
    std::ranges::reverse(layer);  // because cells are taken from the end
    cells.push_back(std::move(layer));
  }
  std::vector<PlacedToy> placed;
  for (size_t i = stack.size(); i-- > 0 && !cells.empty();) {
    placed.push_back({stack[i], cells.back().back()});
    cells.back().pop_back();
    if (cells.back().empty()) cells.pop_back();
  }
  return placed;
}

std::vector<ItemData> HideToys(const TMatch::Layout& layout, const UnknownElement& mystery, Random& chance) {
  const int32_t targets = Sum(layout.TargetItemCnt), others = Sum(layout.NormalItemCnt);
  int32_t fromTargets = std::clamp(targets * mystery.TargetRation / 100, 0, targets);
  int32_t fromOthers = std::clamp(others * mystery.NormalRation / 100, 0, others);
  if (int32_t rest = (fromTargets + fromOthers) % 3) fromOthers += 3 - rest;
  while (fromOthers > others) fromOthers -= 3;
  std::vector<ItemData> hidden;
  auto draw = [&](const std::vector<int32_t>& ids, const std::vector<int32_t>& counts, int32_t wanted) {
    std::vector<int32_t> all;
    for (size_t i = 0; i < ids.size(); ++i) Append(all, ids[i], At(counts, i));
    chance.Shuffle(all);
    for (int32_t i = 0; i < wanted; ++i) {
      auto known = std::ranges::find(hidden, all[size_t(i)], &ItemData::id);
      if (known == hidden.end()) known = hidden.insert(known, {all[size_t(i)], 0});
      ++known->cnt;
    }
  };
  draw(layout.TargetItemId, layout.TargetItemCnt, fromTargets);
  draw(layout.NormalItemId, layout.NormalItemCnt, std::max(fromOthers, 0));
  return hidden;
}
