#pragma once
#include <cstdint>
#include <random>
#include <utility>
#include <vector>
#include "engine/data/random.h"

// Helpers for all types of lists and maps. There are more in core/reserved/collections.h.
namespace CommonUtils {

template <class T>
T DeepCopy(const T& obj) {  // rows and settings are plain values, so a copy shares nothing
  return obj;
}
template <class Map>
void DicSafeSet(Map& dic, const typename Map::key_type& key, typename Map::mapped_type value) {
  dic.insert_or_assign(key, std::move(value));
}
template <class Map>
void Merge(Map& first, const Map& second) {  // keys that exist in both keep the value of `first`
  for (auto& [key, value] : second) first.emplace(key, value);
}

// Not a fair shuffle: the last index is never drawn, so a list of two is always reversed. Levels use the engine's
// Shuffle, which is fair.
template <class T>
void ListRandom(std::vector<T>& sources) {
  for (size_t i = 0; i < sources.size(); ++i)
    std::swap(sources[i], sources[size_t(engine::Chance().Range(0, int32_t(sources.size()) - 1))]);
}
// Returns a copy in random order. Uses its own random generator, so that the sequence of the game's shared one doesn't
// change.
template <class T>
std::vector<T> RandomSortList(std::vector<T> list) {
  engine::Random(std::random_device{}()).Shuffle(list);
  return list;
}

}  // namespace CommonUtils
