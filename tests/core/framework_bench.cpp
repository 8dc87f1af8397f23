/*
 * Measures the per-frame cost of the framework: updating many systems that do nothing, and
 * queueing and delivering many events. Both benchmarks keep their objects in function statics, so
 * setup happens in the first call and later calls reuse it.
 */
#include "core/event_dispatcher.h"
#include "core/sub_system_manager.h"
#include "engine/object/loop.h"
#include "tests/bench.h"

namespace {

// The parameter makes every Idle a distinct type, since a GlobalSystem has one instance per type.
template <int n>
struct Idle : GlobalSystem<Idle<n>>, IUpdatable {
  void Update(float) override {}
};
template <int... n>
void AddAll(SubSystemManager& to, std::integer_sequence<int, n...>) {
  (to.AddSubSystem<Idle<n>>("Gameplay"), ...);
}

BENCH(
    frame_of_167_idle_subsystems,
    .ours =
        [](int times) {
          static auto* all = [] {
            auto* made = new SubSystemManager;
            AddAll(*made, std::make_integer_sequence<int, 167>());
            return made;
          }();
          for (int i = 0; i < times; ++i) all->Update(0.016f);
        },
    .mostMs = 0.1);

struct Heard : engine::Object {
  int count = 0;
  void On(const BaseEvent&) { ++count; }
};
BENCH(
    ten_thousand_events,
    .ours =
        [](int times) {
          static auto heard = engine::New<Heard>();
          auto& bus = EventDispatcher::Instance();
          // The static initializer registers the listener once. Repeating it in every call would
          // add further registrations and multiply the deliveries.
          static const bool listening = (bus.AddEventListener("Tick", {heard.get(), &Heard::On}), true);
          (void)listening;
          for (int i = 0; i < times; ++i) {
            for (int k = 0; k < 10000; ++k) bus.DispatchEvent("Tick");
            // DispatchEvent just queues. Step delivers the 10000 events, so the queue doesn't grow
            // from one round to the next.
            engine::Step(0.001);
          }
        },
    .mostMs = 2, .times = 10);

}  // namespace
