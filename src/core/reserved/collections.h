#pragma once
#include <algorithm>
#include <cstdint>
#include <list>
#include <map>
#include <numeric>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/object/loop.h"

// What the standard algorithms lack. Random choices use the game's shared generator.

namespace IEnumerableExtensions {

// Returns the index of an item, or of the first one that meets a condition; -1 if there is none.
template <class List, class Wanted>
int32_t IndexOfEx(const List& list, const Wanted& wanted) {
  int32_t at = 0;
  for (auto& item : list) {
    if constexpr (std::is_invocable_v<const Wanted&, decltype(item)>) {
      if (wanted(item)) return at;
    } else {
      if (item == wanted) return at;
    }
    ++at;
  }
  return -1;
}
template <class List, class T>
bool CheckContains(const List& list, const T& item) {
  return IndexOfEx(list, item) >= 0;
}
template <class List, class Judge>
auto Select(const List& list, Judge fits) {
  std::vector<std::decay_t<decltype(*std::begin(list))>> chosen;
  std::copy_if(std::begin(list), std::end(list), std::back_inserter(chosen), fits);
  return chosen;
}
template <class List, class Judge, class Selector>
auto Select(const List& list, Judge fits, Selector result) {
  std::vector<std::decay_t<decltype(result(*std::begin(list)))>> results;
  for (auto& item : list)
    if (fits(item)) results.push_back(result(item));
  return results;
}
template <class List>
auto ToListEx(const List& list) {
  return std::vector(std::begin(list), std::end(list));
}
template <class List>
auto ToHashSet(const List& list) {
  return std::set(std::begin(list), std::end(list));
}
template <class List, class ToText>
std::string ToStringEx(const List& list, std::string_view name, ToText text) {  // one item per line, for the log
  std::string all = std::string(name) + " = {\n";
  for (auto& item : list) all += "\t" + std::string(text(item)) + ",\n";
  return all + "}";
}
template <class List>
std::string ToStringEx(const List& list, std::string_view name) {
  return ToStringEx(list, name, [](const auto& item) { return engine::Format("{0}", item); });
}

}  // namespace IEnumerableExtensions

namespace IListExtensions {

template <class T>
const T& Random(const std::vector<T>& list) {
  if (list.empty()) throw std::out_of_range("List needs at least one entry to call Random()");
  return list.size() == 1 ? list[0] : list[size_t(engine::Chance().Range(0, int32_t(list.size())))];
}
// Returns `count` different entries in random order, or the unchanged list if it has no more than that.
template <class T>
std::vector<T> RandomList(const std::vector<T>& list, int32_t count) {
  if (count >= int32_t(list.size())) return list;
  std::vector<size_t> places(list.size());
  std::iota(places.begin(), places.end(), size_t(0));
  std::vector<T> drawn;
  for (int32_t i = 0; i < count; ++i) {
    std::swap(places[size_t(i)], places[size_t(engine::Chance().Range(i, int32_t(places.size())))]);
    drawn.push_back(list[places[size_t(i)]]);
  }
  return drawn;
}
template <class T>
void Shuffle(std::vector<T>& list) {
  engine::Chance().Shuffle(list);
}
template <class T>
void Shuffle(std::vector<T>& list, int32_t start, int32_t end) {  // only indices from `start` to `end` - 1
  for (int32_t i = end - 1; i > start; --i)
    std::swap(list[size_t(i)], list[size_t(engine::Chance().Range(start, i + 1))]);
}
// Returns a random index, chosen by weight. If weightSum is 0 or less, it is calculated. Throws if the list is empty or
// all weights are 0, and maybe if weightSum is too high.
template <class T, class Weight>
size_t WeightedSelectionIndex(const std::vector<T>& list, double weightSum, Weight weight) {
  if (list.empty()) throw std::logic_error("Cannot perform selection on an empty collection");
  if (weightSum <= 0) {
    weightSum = 0;
    for (auto& item : list) weightSum += weight(item);
  }
  double left = engine::Chance().Fraction() * weightSum;
  for (size_t i = 0; i < list.size(); ++i)
    if ((left -= weight(list[i])) < 0) return i;
  throw std::invalid_argument("Weighted selection exceeded indexable range. Is your weightSum correct?");
}
template <class T, class Weight>
const T& WeightedSelection(const std::vector<T>& list, double weightSum, Weight weight) {
  return list[WeightedSelectionIndex(list, weightSum, weight)];
}

}  // namespace IListExtensions

namespace DictionaryExtensions {

template <class Map>
typename Map::key_type FindKeyByValue(const Map& map, const typename Map::mapped_type& value) {  // the last such key
  for (auto at = map.rbegin(); at != map.rend(); ++at)
    if (at->second == value) return at->first;
  return {};
}
template <class Map>
bool RemoveByValue(Map& map, const typename Map::mapped_type& value) {  // removes the last such entry
  for (auto at = map.end(); at != map.begin();)
    if ((--at)->second == value) return map.erase(at), true;
  return false;
}

}  // namespace DictionaryExtensions

namespace Ombrel::DictionaryExtensions {

template <class Map>
typename Map::mapped_type GetDefault(const Map& map, const typename Map::key_type& key,
                                     typename Map::mapped_type otherwise = {}) {
  auto found = map.find(key);
  return found == map.end() ? otherwise : found->second;
}

}  // namespace Ombrel::DictionaryExtensions

namespace Algorithm {

// Seeded with the frame number: in the same frame, lists of the same length are shuffled alike.
template <class T>
void ShuffleInPlace(std::vector<T>& list) {
  engine::Random(engine::Time().frame).Shuffle(list);
}

}  // namespace Algorithm
