#pragma once
#include "core/sub_system.h"

// Knows whether the device has had a network, at the start or at any time since then.
class NetworkSubSystem : public GlobalSystem<NetworkSubSystem>, public IInitable {
 public:
  void Init() override;
  bool UseNetwork() const { return useNetwork_; }

 private:
  engine::Task<> WaitForNetwork();
  bool useNetwork_ = false;
};
