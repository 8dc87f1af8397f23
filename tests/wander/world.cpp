#include "tests/wander/world.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>

#include "config/game_config_manager.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {
int64_t Clock() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}
// Returns the server's options. Its clock is set by environment variables, which it inherits.
const char* WithFastClock(int64_t from, int64_t begins, double pace) {
  setenv("GAME_CLOCK_FROM", std::to_string(from).c_str(), 1);
  setenv("GAME_CLOCK", std::to_string(begins).c_str(), 1);
  setenv("GAME_PACE", std::to_string(pace).c_str(), 1);
  const auto script = std::filesystem::absolute("tests/wander/fast_clock.js").string();
  setenv("NODE_OPTIONS", ("--require=\"" + script + '"').c_str(), 1);
  return "--robots 6";  // seconds until a robot takes up a duel
}
}  // namespace

World::World(int64_t nowMs, double pace)
    : from_(Clock()), begins_(nowMs), pace_(pace), server_(WithFastClock(from_, begins_, pace)) {
  unsetenv("NODE_OPTIONS");
  line_ = {.address = server_.Address(),
           .secret = GameServer::kSecret,
           .phone = "phone",
           .pace = pace,
           .sleeps = [this](int64_t ms) { Sleeps(ms); }};
}
int64_t World::NowMs() const { return begins_ + slept_ + int64_t(double(Clock() - from_) * pace_); }
void World::Answers() { server_.Freeze(silent_ = false); }
void World::Sleeps(int64_t ms) {
  Answers();
  slept_ += ms;
  server_.Control(Format("clock?ms={0}", ms));
}

std::string World::Happens(Random& chance) {
  auto& phone = Platform::Get();
  if (phone.reach == Reach::None) return phone.reach = Reach::Local, "(the network is back)";
  if (silent_) return Answers(), "(the server answers again)";
  const auto player = std::to_string(uint64_t(GetStorage<StorageCommon>().playerId));
  const auto& shop = GameConfigManager::Instance()->ShopList();
  switch (chance.Range(0, 10)) {
    case 0:
      return server_.Control("expire"), "(all tokens expire)";
    case 1:
      return server_.Control("elsewhere"), "(the account is used on another device)";
    case 2:
      return server_.Control("profile?player=" + player + "&version=99"), "(another device has saved)";
    case 3:
      return server_.Control(chance.Range(0, 2) ? "drop" : "drop?goodbye"), "(the connections break)";
    case 4:
      return phone.reach = Reach::None, "(no network)";
    case 5:
      return phone.reach = Reach::Carrier, "(another network)";
    case 6:
      server_.Freeze(silent_ = true);
      return "(the server is silent)";
    case 7: {
      const auto& product = shop[size_t(chance.Range(0, int(shop.size())))];
      return server_.Control(Format("buy?player={0}&product={1}", player, product.Id)), "(the player buys on the web)";
    }
    default:
      return server_.Control(
                 Format("mail?player={0}&title=Hello&text=A+present&item={1}&count=5", player, chance.Range(1, 12))),
             "(a letter arrives)";
  }
}
