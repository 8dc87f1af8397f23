#pragma once
#include "core/sub_system.h"

// Whether the device has a network: as it was at the start, or since it came later.
class NetworkSubSystem : public GlobalSystem<NetworkSubSystem>, public IInitable {
 public:
  void Init() override;
  bool UseNetwork() const { return useNetwork_; }

 private:
  engine::Task<> WaitForNetwork();
  bool useNetwork_ = false;
};
