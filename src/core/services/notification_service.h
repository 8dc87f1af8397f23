#pragma once
#include "core/services/service.h"

// The reminders that the device shows while the game is away.
class NotificationService {
 public:
  virtual ~NotificationService() = default;
  virtual void RegistLocalNotifications() {}  // in place of those that were planned before
  virtual void ClearNotifications() {}        // the shown and the planned ones
};
using Notifications = Service<NotificationService>;
