#pragma once
#include "net/socket_io.h"

// What all our lines to the game server have in common.
SocketOptions LineOptions(std::string address);
// The four values with which the server answers: the error's number and text, one that nobody reads, whether the body
// is packed. False: it is no such answer.
struct LineAnswer {
  int32_t code = 0;
  std::string text;
  bool packed = false;
};
bool ReadLineAnswer(const SocketPacket& packet, LineAnswer& out);
// A line that lived shorter than this is not opened again at once: the server would be asked without a pause.
constexpr double kShortLife = 1;  // seconds
