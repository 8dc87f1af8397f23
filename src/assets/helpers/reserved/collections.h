#pragma once
#include <cstdint>
#include <random>
#include <utility>
#include <vector>
#include "engine/data/random.h"

// Lists and tables of any kind. More of them stand in core/reserved/collections.h.
namespace CommonUtils {

template <class T>
T DeepCopy(const T& obj) {  // rows and settings are values: their copies share nothing
  return obj;
}
template <class Map>
void DicSafeSet(Map& dic, const typename Map::key_type& key, typename Map::mapped_type value) {
  dic.insert_or_assign(key, std::move(value));
}
template <class Map>
void Merge(Map& first, const Map& second) {  // what both have stays as the first has it
  for (auto& [key, value] : second) first.emplace(key, value);
}

// Not quite fair: the last place is never drawn, so two things always change places. Levels are built by the engine's
// Shuffle, which is fair.
template <class T>
void ListRandom(std::vector<T>& sources) {
  for (size_t i = 0; i < sources.size(); ++i)
    std::swap(sources[i], sources[size_t(engine::Chance().Range(0, int32_t(sources.size()) - 1))]);
}
// Another list in a fair order of its own: the game's generator goes on as if nothing had been drawn.
template <class T>
std::vector<T> RandomSortList(std::vector<T> list) {
  engine::Random(std::random_device{}()).Shuffle(list);
  return list;
}

}  // namespace CommonUtils
