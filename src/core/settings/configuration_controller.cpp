#include "core/settings/configuration_controller.h"

#include "core/settings/settings.h"

ConfigurationController& ConfigurationController::Instance() {
  return SettingsOf<ConfigurationController>("ConfigurationController");
}
