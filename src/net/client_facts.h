#pragma once
#include <cstdint>
#include <optional>
#include <string>

// What every request says about this device, whichever way it travels.
struct ClientFacts {
  std::string platform, version, version_code, user_agent, device_id;
  std::optional<int32_t> user_group;  // the save's guess at who pays; none without a save
};
ClientFacts GetClientFacts();
