#pragma once
#include <cstdint>
#include "core/services/service.h"

// The server's clock, in milliseconds since 1970 UTC. Unsigned, as the protocol has it: subtract as int64_t.
class ServerTimeService {
 public:
  virtual ~ServerTimeService() = default;
  virtual uint64_t NowMs() const { return 0; }  // 0: no server has told the time yet
};
using ServerTime = Service<ServerTimeService>;
