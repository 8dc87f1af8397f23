#pragma once
#include <cstdint>
#include <optional>
#include <string>

// What every request tells the server about this device, over HTTP or a socket.
struct ClientFacts {
  std::string platform, version, version_code, user_agent, device_id;
  std::optional<int32_t> user_group;  // how much the player is expected to pay, from the save; nullopt without a save
};
ClientFacts GetClientFacts();
