#pragma once
#include "core/services/notification_service.h"
#include "engine/object/object.h"

// Reminds the player while he is away: three times after a while, and once when his lives are full again.
class NotificationManager : public engine::Object, public NotificationService {
 public:
  static NotificationManager& Instance();
  void InitManager();  // nothing is planned before
  void RegistLocalNotifications() override;
  void ClearNotifications() override;
  void SetNotification(bool on);
  bool IsNotificationOn() const;  // the system allows them

 private:
  bool isInited_ = false;
  Service<NotificationService> service_{this};
};
