#include "core/reserved/thread_safe_random.h"

#include <random>

engine::Random& ThreadSafeRandom::ThisThreadsRandom() {
  thread_local engine::Random own{std::random_device{}()};
  return own;
}
