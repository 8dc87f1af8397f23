#pragma once
#include <tsl/ordered_map.h>

namespace engine {

// A hash map that keeps the order of insertion. Heavy to include: use it in .cpp files and in few headers.
template <class K, class V>
using OrderedMap = tsl::ordered_map<K, V>;

}  // namespace engine
