#pragma once
#include <string>
#include "core/manager.h"
#include "engine/object/callback.h"
#include "engine/scene/node.h"

// Ways out of the game, and free texts of the save. Of the cooking game that it is named after nothing is left here.
class CookingDataUtils : public Manager<CookingDataUtils> {
 public:
  static inline int32_t GetCurrentMapId() { return 1; }
  static inline bool IsCKMapUnlock(int32_t /*mapId*/) { return false; }
  static inline void OpenCookingStart(int32_t /*mapId*/ = -1) {}
  static inline void OpenCookingStart(int32_t /*levelTab*/, int32_t /*levelId*/) {}

  // Closes the screens; notices and loading pictures stay. A story's film ends.
  void BackToLogin();
  void OpenQuitGame(engine::Callback<void()> cancelAction = nullptr);  // asks first

  void SetStorageExtensionData(const std::string& k, std::string v);
  std::string GetStorageExtensionData(const std::string& k) const;  // empty when nobody stored any

  void TransformDelayWork(engine::Ref<engine::Node> transform, float delayTime, engine::Callback<void()> action);

  // Set by whoever shows films, which lie over all windows.
  static inline void (*StopVideo)() = nullptr;
  static inline bool (*ShowsVideo)() = [] { return false; };
};
