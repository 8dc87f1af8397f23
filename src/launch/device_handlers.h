#pragma once
#include <optional>
#include <string_view>
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "engine/platform/platform.h"

// Components of the game's root object that listen to the device.

// Raises an event when the screen is turned, on devices whose notch then changes sides. IsFullScreenIOS isn't set for
// any device yet.
class OrientationHandler : public engine::Component {
 public:
  static inline bool IsFullScreenIOS = false;
  void OnFrame(float) override {
    if (!IsFullScreenIOS || seen_ == engine::Platform::Get().orientation) return;
    seen_ = engine::Platform::Get().orientation;
    EventDispatcher::Instance().DispatchEvent(ScreenOrientationChangedEvent());
  }

 private:
  std::optional<engine::Orientation> seen_;
};

// Receives what players answer in windows of the system. There are no such windows yet.
class NativeMessageHandler : public engine::Component {
 public:
  void OnPrivacyAccepted(std::string_view /*message*/) {
    EventDispatcher::Instance().DispatchEvent(PrivacyAcceptedEvent());
  }
};
