#pragma once
#include <string>
#include "core/manager.h"
#include "engine/object/callback.h"
#include "engine/scene/node.h"

// Leaving the game, and free-form texts in the save. The functions about cooking do nothing, because this game has no
// cooking maps.
class CookingDataUtils : public Manager<CookingDataUtils> {
 public:
  static inline int32_t GetCurrentMapId() { return 1; }
  static inline bool IsCKMapUnlock(int32_t /*mapId*/) { return false; }
  static inline void OpenCookingStart(int32_t /*mapId*/ = -1) {}
  static inline void OpenCookingStart(int32_t /*levelTab*/, int32_t /*levelId*/) {}

  // Returns to the login. Closes all screens except notices and loading screens, and stops a running video.
  void BackToLogin();
  void OpenQuitGame(engine::Callback<void()> cancelAction = nullptr);  // asks the player first

  void SetStorageExtensionData(const std::string& k, std::string v);
  std::string GetStorageExtensionData(const std::string& k) const;  // empty if there is none

  void TransformDelayWork(engine::Ref<engine::Node> transform, float delayTime, engine::Callback<void()> action);

  // Set by the video player. Videos cover all windows.
  static inline void (*StopVideo)() = nullptr;
  static inline bool (*ShowsVideo)() = [] { return false; };
};
