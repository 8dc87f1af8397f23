#include "core/settings/configuration_controller.h"

#include "core/settings/settings.h"
#include "engine/data/text.h"

ConfigurationController& ConfigurationController::Instance() {
  return SettingsOf<ConfigurationController>("ConfigurationController");
}
std::string ConfigurationController::AddressOf(std::string_view page) const {
  return engine::Replace(page, "{server}", APIServerURL());
}
