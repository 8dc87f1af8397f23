#include <gtest/gtest.h>
#include <level_data_generated.h>

#include "core/services/currency_service.h"
#include "engine/data/text.h"
#include "modes/screw/rules/level.h"
#include "tests/modes/screw/screw_player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
namespace file = ScrewGame::Config;

constexpr int32_t kCoins = 201, kSeconds = 6;
constexpr float kHigh = 2, kLow = -3, kApart = 1.5f;

// A panel hangs on two screws and covers a third one. Below them, others wait for their box, all on one rope. When
// these have been tapped, only the first three are left, whatever holds them.
struct Trap {
  const char* name;
  LevelFailReason reason;
  std::vector<int32_t> held;  // of the three: 1 and 2 hold the panel, 3 is covered
  file::ScrewBlocker by = file::ScrewBlocker::NONE;
  int32_t roped = 0;  // number of the others; 0: tries both 1 and 5
};
constexpr int32_t kFirstOther = 4;

std::string LevelOf(const Trap& trap, int32_t others, bool shutters) {
  using flatbuffers::Offset;
  flatbuffers::FlatBufferBuilder to;
  const file::Vec2Float one(1, 1);
  auto screw = [&](int32_t id, Vec2 at, bool first) {
    std::vector<file::ScrewBlocker> kinds;
    std::vector<Offset<void>> entries;
    auto hold = [&](file::ScrewBlocker kind, auto entry) {
      kinds.push_back(kind);
      entries.push_back(entry.Union());
    };
    std::vector<int32_t> rope;
    for (int32_t other = kFirstOther; other < kFirstOther + others; ++other)
      if (other != id) rope.push_back(other);
    if (!first && others > 1) hold(file::ScrewBlocker::ConnectBlocker, file::CreateConnectBlockerDirect(to, &rope));
    if (first && std::ranges::count(trap.held, id)) {
      const std::vector<int32_t> covered{3}, far = id == 3 ? std::vector{1, 2} : std::vector{3, 3 - id};
      switch (trap.by) {
        case file::ScrewBlocker::ConnectBlocker:
          hold(trap.by, file::CreateConnectBlockerDirect(to, &far));
          break;
        case file::ScrewBlocker::IceBlocker:
          hold(trap.by, file::CreateIceBlocker(to));
          break;
        case file::ScrewBlocker::BombBlocker:
          hold(trap.by, file::CreateBombBlocker(to, 1));
          break;
        case file::ScrewBlocker::LockBlocker:
          hold(trap.by, file::CreateLockBlocker(to, 3));
          break;
        case file::ScrewBlocker::TieBlocker:
          hold(trap.by, file::CreateTieBlockerDirect(to, &covered));
          break;
        default:
          break;
      }
    }
    // The shutter is open until the next tap.
    if (shutters && first && id < 3) hold(file::ScrewBlocker::ShutterBlocker, file::CreateShutterBlocker(to, true));
    const file::Vec3Float place(at.x, at.y, 0);
    return file::CreateScrewDirect(to, id, file::ScrewShape::Phillips, &place,
                                   first ? file::ColorType::Blue : file::ColorType::Red, 0.42f, &kinds, &entries);
  };
  std::vector<Offset<file::Screw>> below{screw(3, {0, kHigh}, true)}, above;
  for (int32_t i = 0; i < others; ++i)
    below.push_back(screw(kFirstOther + i, {kApart * (float(i) - float(others - 1) / 2), kLow}, false));
  std::vector<Offset<file::Hole>> holes;
  for (int32_t i : {1, 2}) {
    const file::Vec3Float hole(i == 1 ? -1.1f : 1.1f, kHigh, 0);
    holes.push_back(file::CreateHole(to, i, &hole));
    above.push_back(screw(i, {hole.X(), kHigh}, true));
  }
  const file::Vec3Float middle(0, kHigh, 0);
  const std::vector panels{
      file::CreatePanelBodyDirect(to, 1, file::ColorType::Green, &one, &middle, 0, &one, 0, 1, &middle, &holes)};
  auto box = [&](file::ColorType color, int32_t slots) {
    const std::vector<file::ScrewShape> shapes(size_t(slots), file::ScrewShape::Phillips);
    return file::CreateSlotModuleDataDirect(to, color, slots, &shapes);
  };
  const std::vector boxes{box(file::ColorType::Blue, 3), box(file::ColorType::Red, others)};
  const std::vector layers{file::CreateLayerDirect(to, nullptr, &below), file::CreateLayerDirect(to, &panels, &above)};
  to.Finish(file::CreateLevelDataDirect(to, 12, nullptr, nullptr, &boxes, &layers));
  return {reinterpret_cast<const char*>(to.GetBufferPointer()), to.GetSize()};
}

// Tries every way to lose: with a free area and a full one, with shutters that close at that moment, and with one
// second left on the clock. A player who pays once must be able to play on and win.
TEST(ScrewLevels, PayingOnceIsEnoughToContinueAndWin) {
  using enum LevelFailReason;
  using enum file::ScrewBlocker;
  const Trap traps[] = {
      {"no room", CollectableArea, {}, NONE, 5},
      {"no room for a rope", ConnectFailed, {}, NONE, 7},
      {"time", Timer, {}, NONE, 1},
      {"bomb", BombFailed, {1}, BombBlocker},
      {"ice", IceFailed, {1, 2, 3}, IceBlocker},
      {"locks", LockFailed, {1, 2}, LockBlocker},
      {"chains", TieFailed, {1, 2}, TieBlocker},
      {"a stuck rope", ConnectFailed, {1, 2, 3}, ConnectBlocker},
      {"shutters", ShutterFailed, {}},
  };
  for (auto& trap : traps)
    for (int32_t others : trap.roped ? std::vector{trap.roped} : std::vector{1, 5})
      for (bool shutters : {false, true}) {
        if (trap.reason == (shutters ? Timer : ShutterFailed)) continue;  // it would be another loss, or none
        SCOPED_TRACE(Format("{0}, {1} others, shutters: {2}", trap.name, others, shutters));
        ScrewPlayer player(1, true,
                           {{"Configs/ScrewGame/screwlevels",
                             Format(R"([{{"Id":1,"LevelId":12,"IsTimeLevel":1,"TimeLimit":{0}}}])", kSeconds)},
                            {"ScrewGame/Config/ss_12", LevelOf(trap, others, shutters)}});
        auto& purse = Currency::Get();
        purse.Add(kCoins, 5000, {});
        auto level = player.Start();
        ASSERT_TRUE(level);
        player.Play(level->SecondsLeft() - 1);
        player.Picture("screws_trap");
        if (trap.reason != Timer) player.TapAt(level->GetBoard().OnScreen(1));
        ASSERT_TRUE(player.Waits([&] { return player.Sees("Root/KeepingButton"); }));
        if (!shutters && others == std::max(trap.roped, 1)) {  // otherwise something else may end it first
          EXPECT_EQ(level->Rules().Reason(), trap.reason);
        }
        player.Play(1.1);
        player.Picture(Format("screws_trap_{0}_{1}_{2}", trap.name, others, shutters));
        const int64_t before = purse.Amount(kCoins);
        const int32_t price = level->ContinuePrice();
        EXPECT_TRUE(player.Tap("Root/KeepingButton"));
        EXPECT_GT(level->SecondsLeft(), 19);
        player.Win(1);
        EXPECT_EQ(purse.Amount(kCoins), before - price) << "the player has paid exactly once";
      }
}

// Otherwise paying to play on might only remove a rope that holds nothing.
TEST(ScrewLevels, RopeWithOnlyOneEndIsRejected) {
  const auto read = [](std::vector<int32_t> first, std::vector<int32_t> second) {
    flatbuffers::FlatBufferBuilder to;
    const file::Vec3Float place(0, 0, 0);
    const std::vector kinds{file::ScrewBlocker::ConnectBlocker};
    std::vector<flatbuffers::Offset<file::Screw>> screws;
    for (auto& others : {first, second}) {
      const std::vector entries{file::CreateConnectBlockerDirect(to, &others).Union()};
      screws.push_back(file::CreateScrewDirect(to, int32_t(screws.size()), {}, &place, {}, 0.42f, &kinds, &entries));
    }
    const std::vector<file::ScrewShape> shapes(2);
    const std::vector boxes{file::CreateSlotModuleDataDirect(to, {}, 2, &shapes)};
    const std::vector layers{file::CreateLayerDirect(to, nullptr, &screws)};
    to.Finish(file::CreateLevelDataDirect(to, 1, nullptr, nullptr, &boxes, &layers));
    ScrewPlan plan;
    return ReadScrewPlan({reinterpret_cast<const char*>(to.GetBufferPointer()), to.GetSize()}, plan);
  };
  EXPECT_EQ(read({1}, {0}), "");
  EXPECT_EQ(read({}, {}), "a rope has one end only");
}

}  // namespace
