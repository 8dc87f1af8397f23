#pragma once
#include <string>
#include "core/sub_system.h"

// Starts what the features rely on, before any of them: assets, tables, plug-ins.
class SDKManagerPack : public GlobalSystem<SDKManagerPack>, public IInitable, public IStart {
 public:
  void Init() override;
  void Start() override;
  std::string AdvertisingId;  // empty until the platform has reported it

 private:
  void GetID(std::string advertisingId, bool trackingEnabled);
};
