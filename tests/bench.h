#pragma once
#include <functional>
#include <string>

// A benchmark runs the same work twice: as the game does it, and bare, with the library or plain code below it. Their
// ratio holds on any machine; times are for those who look.
struct Bench {
  std::string name;
  std::function<void(int)> ours;        // does the work that many times
  std::function<void(int)> bare = {};   // none: only the time counts
  double most_ratio = 0;                // the budget against bare; 0: none
  double most_ms = 0;                   // the budget for one time, here; 0: none
  double phone_ms = 0;                  // or that of what players see or wait for, on a phone of the lower middle class
  int times = 1000;                     // a round
  std::function<void()> after = {};     // tidies up after a round; its time doesn't count
  std::function<double()> amount = {};  // of something else than time, in place of the work
  double most = 0;                      // the budget for that
};
bool AddBench(Bench bench);

#define BENCH(id, ...) static const bool bench_##id = AddBench(Bench{.name = #id, __VA_ARGS__})

// Keeps the compiler from dropping work whose result nobody uses.
template <class T>
void UseResult(const T& value) {
  asm volatile("" : : "r"(&value) : "memory");
}
