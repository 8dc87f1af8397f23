#include "launch/notification_manager.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/device/native_bridge.h"
#include "core/services/currency_service.h"
#include "economy/energy_model.h"
#include "engine/platform/platform.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using engine::Platform;

constexpr int32_t kReminders = 4;

NotificationManager& NotificationManager::Instance() {
  static auto* instance = new NotificationManager;
  return *instance;
}
void NotificationManager::InitManager() {
  isInited_ = true;
  ClearNotifications();
}
void NotificationManager::RegistLocalNotifications() {
  auto game = GameConfigManager::Instance();
  auto energy = EnergyModel::Instance();
  if (!isInited_ || !game || !energy || game->PushNotificationList().size() < size_t(kReminders)) return;
  ClearNotifications();
  auto& texts = LocalizationManager::Instance();
  for (int32_t i = 0; i < kReminders; ++i) {
    auto& row = game->PushNotificationList()[size_t(i)];
    const bool lives = i == kReminders - 1;
    const int64_t after = lives ? energy->MilisecondsBeforeEnergyFull() : int64_t(row.TimeInSecond) * 1000;
    if (lives && after < 1) continue;
    // The first reminder promises the daily gift, which opens after a few levels.
    const bool early = i == 0 && Currency::Get().MainLevel() < game->GlobalConfig().DailyBonusUnlcok;
    Platform::Get().ShowLater({.id = i + 1,
                               .title = texts.GetLocalizedString("&key.NAME"),
                               .text = texts.GetLocalizedString(early ? "&key.Noti_Text_" : row.Text),
                               .atMs = Platform::Get().NowMs() + after,
                               .color = engine::Color::Hex(0xff4444)});
  }
}
// Cancels all ids, because the device still holds notifications that were planned before the game was last started, and
// PendingNotices() may not know them.
void NotificationManager::ClearNotifications() {
  for (int32_t id = 1; id <= kReminders; ++id) Platform::Get().CancelNotice(id);
  for (auto& notice : std::vector(Platform::Get().PendingNotices())) Platform::Get().CancelNotice(notice.id);
}
void NotificationManager::SetNotification(bool on) {
  GetStorage<StorageGlobal>().commonData.notifitionOn = on;
  if (!on) ClearNotifications();
}
bool NotificationManager::IsNotificationOn() const { return TavikNativeBridge::IsUserNotificationEnabled(); }
