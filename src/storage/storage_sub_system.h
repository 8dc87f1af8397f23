#pragma once
#include "core/sub_system.h"

// Opens the player's save. The subsystems before it in composition.cpp must not read records in their Init().
class StorageSubSystem : public SubSystem, public IInitable {
 public:
  void Init() override;
};
