/*
 * Runs one device against a small simulated server, with random losses and kills, and checks that
 * the device is never told of a conflict with its own progress. Requests wait in the TestWorld
 * until the loop answers them, and Preferences carry the save from one run to the next. The fifth
 * run loses nothing, so the newest level has to reach the server by its end.
 */
#include <gtest/gtest.h>

#include "engine/data/preferences.h"
#include "engine/data/random.h"
#include "storage/common.h"
#include "storage/match.h"
#include "test_world.h"
#include "tests/scripted_platform.h"

using engine::New;
using engine::Platform;
using engine::Preferences;

namespace {

// Holds a single profile. It refuses to create a second one (48), to answer for a missing one
// (49), or to accept a change based on another version than the one held (50, with the held
// profile). A request with empty json only asks and changes nothing.
struct Server {
  std::optional<StorageProfile> held;
  ProfileReply Answer(const TestWorld::Request& request) {
    const bool asks = request.profile.json.empty();
    if (request.creates && held) return {.error = 48};
    if (!request.creates && !held) return {.error = 49};
    if (!request.creates && held->version != request.oldVersion) return {.error = 50, .profile = held};
    if (!asks) held = request.profile;
    return {.profile = held};
  }
};

// Requests and answers get lost on the way, and the game is killed now and then.
TEST(CloudTest, SingleDeviceNeverGetsAConflict) {
  auto* device = new engine::ScriptedPlatform;
  Platform::Use(engine::Own<Platform>(device));
  for (uint64_t seed = 1; seed <= 12; ++seed) {
    SCOPED_TRACE(seed);
    Preferences::Open("");
    engine::Random chance(seed);
    auto happens = [&](double part) { return chance.Fraction() < part; };
    Server server;
    int32_t level = 0;
    for (int run = 0; run < 5; ++run) {
      const double lost = run < 4 ? 0.3 : 0;
      TestWorld world;
      auto& mine = world.store.GetStorage<StorageTMatch>().mainLevel;
      // Each step that raises the level also updates the store by a second or more, so the level
      // must have been saved before the run ended.
      ASSERT_EQ(mine, level);
      world.store.GetStorage<StorageCommon>().playerId = 7;
      world.store.GetOrCreateProfile(world.Asker());
      for (int step = 0; step < 60; ++step) {
        if (happens(0.3)) mine = ++level;
        if (happens(0.05)) world.store.GetOrCreateProfile(world.Asker());
        device->startMs += 1000;
        world.store.Update(happens(0.2) ? 31 : 1);
        if (!world.requests.empty() && happens(0.5)) {
          // A request can be lost before the server sees it, or its answer can be lost afterwards.
          // In the second case the server has changed, though the device hears only error 7.
          const bool arrives = !happens(lost);
          auto answer = arrives ? server.Answer(world.requests.front()) : ProfileReply();
          world.Reply(arrives && !happens(lost) ? answer : ProfileReply{.error = 7});
        }
        for (auto& told : world.Told()) ASSERT_FALSE(told.starts_with("conflict")) << told;
      }
      if (run < 4) {
        // Requests still open at the kill may have arrived, but their answers reach nobody.
        for (auto& request : world.requests)
          if (happens(0.5)) server.Answer(request);
        continue;
      }
      // Further rounds upload what changed while an earlier request was on its way.
      for (int i = 0; i < 3; ++i, world.store.Update(31))
        for (; !world.requests.empty(); world.Told()) world.Reply(server.Answer(world.requests.front()));
      // The comma at the end keeps level 12 from matching 123.
      EXPECT_NE(server.held->json.find("\"mainLevel\":" + std::to_string(level) + ","), std::string::npos);
    }
  }
}

}  // namespace
