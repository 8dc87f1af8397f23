#pragma once
#include <string>
#include <vector>
#include "core/services/analytics_service.h"

// The common analytics events that the store sends, by their numbers in the protocol.
enum class StorageEvent : int32_t {
  NativeVersionChanged = 22,
  ProfileConflict,
  ProfileConflictResolved,
  ProfileCreateStart,
  ProfileCreateSuccess,
  ProfileCreateFailure,
  ProfileGetStart,
  ProfileGetSucess,
  ProfileGetFailure,
  ProfileReplaced
};
inline void SendStorageEvent(StorageEvent event, const std::vector<std::string>& arguments = {}) {
  Analytics::Get().SendCommonGameEvent(int32_t(event), arguments);
}
