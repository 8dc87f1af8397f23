#pragma once
#include "core/services/notification_service.h"
#include "engine/object/object.h"

// Plans notifications for players who are away: three reminders, and one for when their lives are full again.
class NotificationManager : public engine::Object, public NotificationService {
 public:
  static NotificationManager& Instance();
  void InitManager();  // until this is called, no notifications are planned
  void RegistLocalNotifications() override;
  void ClearNotifications() override;
  void SetNotification(bool on);
  bool IsNotificationOn() const;  // the system allows them

 private:
  bool isInited_ = false;
  Service<NotificationService> service_{this};
};
