#pragma once
#include <cstdint>
#include <optional>
#include <string>

// What every request tells the server about this device, over HTTP or a socket.
struct ClientFacts {
  std::string platform, version, versionCode, userAgent, deviceId;
  std::optional<int32_t> userGroup;  // how much the player is expected to pay, from the save; nullopt without a save
};
ClientFacts GetClientFacts();
