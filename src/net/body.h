#pragma once
#include <string>
#include <string_view>

// Bodies of requests, answers and pushes: packed when that is allowed and pays, then enciphered with the secret that
// the server shares.
struct SealedBody {
  std::string bytes;
  bool packed = false;
};
SealedBody SealBody(std::string_view plain, bool may_pack, std::string_view secret);
// False: not packed as it says, or more than 64 MB when unpacked.
bool OpenBody(std::string_view bytes, bool packed, std::string_view secret, std::string& plain);
