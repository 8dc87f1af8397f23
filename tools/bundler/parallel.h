#pragma once
#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

// Calls the function with every number below count, on all cores.
template <class F>
void Parallel(size_t count, F&& work) {
  std::atomic<size_t> next = 0;
  std::vector<std::jthread> threads;
  for (size_t i = 0; i < std::min<size_t>(count, std::max(1u, std::thread::hardware_concurrency())); ++i)
    threads.emplace_back([&] {
      for (size_t k; (k = next++) < count;) work(k);
    });
}
