#include "assets/application_events.h"

#include <gtest/gtest.h>

#include "core/services/notification_service.h"
#include "engine/platform/platform.h"
#include "engine/scene/node.h"

using namespace engine;

namespace {

struct Reminders : NotificationService {
  std::string diary;
  Service<NotificationService> service{this};
  void RegistLocalNotifications() override { diary += "plan "; }
  void ClearNotifications() override { diary += "clear "; }
};

}  // namespace

TEST(ApplicationEvents, RemindersArePlannedOnlyWhileTheGameIsAway) {
  Reminders reminders;
  auto root = Node::Make("Main");
  root->Add<ApplicationEventHandler>();
  NotifyPause(true);
  NotifyFocus(false);
  EXPECT_EQ(reminders.diary, "plan ");
  NotifyFocus(true);
  NotifyPause(false);
  EXPECT_EQ(reminders.diary, "plan clear clear ");
  NotifyQuit();
  EXPECT_EQ(reminders.diary, "plan clear clear plan ");
  DestroyNow(root);
}
