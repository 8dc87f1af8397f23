#pragma once
#include <iterator>
#include <utility>
#include <vector>

namespace engine {

// Sorts a list; equal elements keep their order. Safe with comparisons that contradict themselves, unlike
// std::stable_sort: the order is then arbitrary, but nothing is lost.
template <class It, class Less>
void StableSort(It begin, It end, Less less) {
  auto count = end - begin;
  if (count < 2) return;
  if (count <= 12) {
    for (It i = begin + 1; i != end; ++i)
      for (It k = i; k != begin && less(*k, *(k - 1)); --k) std::iter_swap(k, k - 1);
    return;
  }
  It middle = begin + count / 2;
  StableSort(begin, middle, less);
  StableSort(middle, end, less);
  if (!less(*middle, *(middle - 1))) return;
  std::vector<typename std::iterator_traits<It>::value_type> low(std::make_move_iterator(begin),
                                                                 std::make_move_iterator(middle));
  It to = begin, high = middle;
  size_t i = 0;
  while (i < low.size()) *to++ = high != end && less(*high, low[i]) ? std::move(*high++) : std::move(low[i++]);
}
template <class List, class Less>
void StableSort(List& list, Less less) {
  StableSort(std::begin(list), std::end(list), less);
}

}  // namespace engine
