#include <functional>

#include "engine/object/callback.h"
#include "engine/object/loop.h"
#include "engine/object/task.h"
#include "tests/bench.h"

using namespace engine;

namespace {

struct Counter : Object {
  int count = 0;
  void Add(int by) { count += by; }
  Task<> AddEachFrame(int times) {
    for (int i = 0; i < times; ++i) {
      co_await NextFrame{};
      ++count;
    }
  }
};

BENCH(
    task_resumed,
    .ours =
        [](int times) {
          auto counter = New<Counter>();
          counter->AddEachFrame(times).Detach();
          for (int i = 0; i < times; ++i) Step(0.001);
          UseResult(counter->count);
        },
    .bare =
        [](int times) {
          int count = 0;
          for (int i = 0; i < times; ++i) Step(0.001), ++count;
          UseResult(count);
        },
    .mostMs = 0.001, .times = 10000);

BENCH(
    callback_called,
    .ours =
        [](int times) {
          static auto counter = New<Counter>();
          Callback<void(int)> call{counter.get(), &Counter::Add};
          for (int i = 0; i < times; ++i) call(i);
          UseResult(counter->count);
        },
    .bare =
        [](int times) {
          static auto counter = New<Counter>();
          std::function<void(int)> call = [c = counter.get()](int i) { c->Add(i); };
          for (int i = 0; i < times; ++i) call(i);
          UseResult(counter->count);
        },
    .mostRatio = 8, .times = 100000);

}  // namespace
