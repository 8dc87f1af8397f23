#pragma once
#include <cstdint>
#include "core/services/service.h"

// The server's clock, in milliseconds since 1970, UTC. Unsigned like in the protocol, so cast to int64_t before you
// subtract.
class ServerTimeService {
 public:
  virtual ~ServerTimeService() = default;
  virtual uint64_t NowMs() const { return 0; }  // 0: not known yet
};
using ServerTime = Service<ServerTimeService>;
