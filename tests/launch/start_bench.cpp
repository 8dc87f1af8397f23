#include <chrono>
#include <cstdio>

#include "core/services/currency_service.h"
#include "tests/bench.h"
#include "tests/launch/installed_game.h"

using namespace engine;

namespace {

using Steady = std::chrono::steady_clock;
double Since(Steady::time_point start) {
  return std::chrono::duration<double, std::milli>(Steady::now() - start).count();
}

// The second start of a game that was played before. Frames take as long as on a phone.
class Played {
 public:
  Played() {
    Renderer::ExpectNone();
    game_.Start();
    game_.Waits([] { return bool(InstalledGame::Consent()); });
    game_.Agree();
    game_.Waits(&InstalledGame::AtHome);
    StorageManager::Instance().SaveChanges();
  }
  void StartAgain() {
    const auto start = Steady::now();
    game_.Start();
    const double made = Since(start);
    auto until = [&](auto reached) {
      while (!reached()) {
        const auto next = Steady::now() + std::chrono::microseconds(16667);
        Step(1.0 / 60);
        std::this_thread::sleep_until(next);
      }
      return Since(start);
    };
    const double launched = until([] { return !Main::Game()->IsIn(FsmStateType::Launch); });
    const double home = until(&InstalledGame::AtHome);
    if (!told_)
      std::printf("subsystems %.0f ms, launch %.0f ms, login and home %.0f ms\n", made, launched - made,
                  home - launched);
    told_ = true;
  }

 private:
  InstalledGame game_;
  bool told_ = false;
};

BENCH(
    StartToLobby,
    .ours =
        [](int times) {
          static auto* played = new Played;
          for (int i = 0; i < times; ++i) played->StartAgain();
        },
    .mostMs = 2500, .times = 1);

}  // namespace
