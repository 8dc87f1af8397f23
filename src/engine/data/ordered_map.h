#pragma once
#include <tsl/ordered_map.h>
#include <tsl/ordered_set.h>

namespace engine {

// A hash map that is walked in the order of insertion. Heavy to include: use it in .cpp files and in few headers.
template <class K, class V>
using OrderedMap = tsl::ordered_map<K, V>;
template <class K>
using OrderedSet = tsl::ordered_set<K>;

}  // namespace engine
