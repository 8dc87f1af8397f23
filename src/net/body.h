#pragma once
#include <string>
#include <string_view>

// Message bodies of requests, answers and pushes. They are compressed if that is allowed and worthwhile, then encrypted
// with the secret that is shared with the server.
struct SealedBody {
  std::string bytes;
  bool packed = false;
};
SealedBody SealBody(std::string_view plain, bool mayPack, std::string_view secret);
// Returns false if the body can't be decompressed, or has more than 64 MB when decompressed.
bool OpenBody(std::string_view bytes, bool packed, std::string_view secret, std::string& plain);
