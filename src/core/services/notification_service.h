#pragma once
#include "core/services/service.h"

// Reminders that the device shows while the game is closed.
class NotificationService {
 public:
  virtual ~NotificationService() = default;
  virtual void RegistLocalNotifications() {}  // replaces those scheduled before
  virtual void ClearNotifications() {}        // both shown and scheduled ones
};
using Notifications = Service<NotificationService>;
