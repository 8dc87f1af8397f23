#pragma once
#include <string>
#include <string_view>

// The address of a server that may receive the player's token.
struct ServerAddress {
  bool secure = false;
  std::string host, port, target = "/";
};
// Accepts http, https, ws and wss. Returns false for anything else, and for unencrypted connections to other machines.
bool ParseServerAddress(std::string_view text, ServerAddress& out);
