#pragma once
#include <string>
#include <string_view>

// An address of a server that may learn the player's token.
struct ServerAddress {
  bool secure = false;
  std::string host, port, target = "/";
};
// Takes http, https, ws and wss. False for anything else, and for a line without encryption that leaves this machine.
bool ParseServerAddress(std::string_view text, ServerAddress& out);
