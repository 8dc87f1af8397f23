#pragma once
#include "core/sub_system.h"

// Opens the player's save. Nothing registered before it may read a record.
class StorageSubSystem : public SubSystem, public IInitable {
 public:
  void Init() override;
};
