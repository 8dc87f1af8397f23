#pragma once
// Counts memory allocations, in builds with the address sanitizer.
#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>

namespace detail {
inline thread_local bool counting = false;
inline thread_local int allocations = 0;
}  // namespace detail

// Counts only those of this thread, because letters are drawn on others.
template <class Work>
int CountAllocations(Work work) {
  static const int hooked = __sanitizer_install_malloc_and_free_hooks(
      [](const volatile void*, size_t) { detail::allocations += detail::counting; }, [](const volatile void*) {});
  (void)hooked;
  detail::allocations = 0;
  detail::counting = true;
  work();
  detail::counting = false;
  return detail::allocations;
}
// Returns true once ten frames in a row have allocated nothing. Letters may still arrive in the first frames.
template <class Frame>
bool ComesToRest(Frame frame) {
  for (int rest = 0, i = 0; i < 300; ++i) {
    rest = CountAllocations(frame) ? 0 : rest + 1;
    if (rest == 10) return true;
  }
  return false;
}
#endif
