#pragma once
#include <cstdint>
#include "core/services/service.h"

// The server's clock, in milliseconds since 1970, UTC. Until the server has sent its time, the device's clock. Unsigned
// like in the protocol, so cast to int64_t before you subtract.
class ServerTimeService {
 public:
  virtual ~ServerTimeService() = default;
  virtual uint64_t NowMs() const { return 0; }
};
using ServerTime = Service<ServerTimeService>;
