#pragma once
#include <functional>
#include <string>

// A benchmark runs the same work twice: as the game does it, and `bare`, with only the library or plain code below it.
// The ratio of the two is about the same on any machine, unlike the times.
struct Bench {
  std::string name;
  std::function<void(int)> ours;        // does the work that many times
  std::function<void(int)> bare = {};   // null: only the time is measured
  double mostRatio = 0;                 // highest ratio to `bare`; 0: unlimited
  double mostMs = 0;                    // highest time for one run on this machine; 0: unlimited
  double phoneMs = 0;                   // the same on an inexpensive phone, for what players see or wait for
  int times = 1000;                     // runs in a round
  std::function<void()> after = {};     // tidies up after a round; its time doesn't count
  std::function<double()> amount = {};  // measures something else than time, instead of running `ours`
  double most = 0;                      // highest result of `amount`
};
bool AddBench(Bench bench);

#define BENCH(id, ...) static const bool bench_##id = AddBench(Bench{.name = #id, __VA_ARGS__})

// Keeps the compiler from dropping work whose result nobody uses.
template <class T>
void UseResult(const T& value) {
  asm volatile("" : : "r"(&value) : "memory");
}
