#pragma once
#include "net/socket_io.h"

// The options that all our connections to the game server share.
SocketOptions LineOptions(std::string address);
// The values in a server's answer: the error's number and text, and whether the body is compressed. The packet has one
// more value, which is unused. ReadLineAnswer returns false if the packet has another form.
struct LineAnswer {
  int32_t code = 0;
  std::string text;
  bool packed = false;
};
bool ReadLineAnswer(const SocketPacket& packet, LineAnswer& out);
// A connection that lasted less than this isn't reopened immediately, so that the server isn't flooded with attempts.
constexpr double kShortLife = 1;  // seconds
