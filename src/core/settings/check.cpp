#include "core/settings/check.h"

#include <initializer_list>

#include "core/settings/configuration_controller.h"
#include "engine/data/document.h"
#include "engine/data/text.h"
#include "engine/platform/built_in.h"

using namespace engine;

namespace {

struct KeySetting {
  const char *file, *name;
  std::initializer_list<size_t> lengths;
};
const KeySetting kKeys[] = {
    {"RijndaelManager", "Key", {32}},
    {"RijndaelManager", "IV", {16}},
    {"TextCipher", "Key", {16}},
    {"ConfigurationController", "_AesKey", {16, 24, 32}},
};

std::string FindKeyFault(const KeySetting& key) {
  std::string json, lengths;
  Document settings;
  if (!ReadBuiltIn(std::string("Settings/") + key.file, json) || !Document::Parse(json, settings))
    return Format("Settings/{0} is missing or can't be read", key.file);
  for (size_t length : key.lengths) {
    if (settings[key.name].Text().size() == length) return "";
    lengths += (lengths.empty() ? "" : " or ") + std::to_string(length);
  }
  return Format("Settings/{0}: {1} must have {2} characters", key.file, key.name, lengths);
}

}  // namespace

std::string FindSettingsFault() {
  for (auto& key : kKeys)
    if (auto fault = FindKeyFault(key); !fault.empty()) return fault;
  const auto& settings = ConfigurationController::Instance();
  const char* form = settings.Released() ? "Release" : "Beta";
  if (!settings.APIServerURL().starts_with("http://") && !settings.APIServerURL().starts_with("https://"))
    return Format("Settings/ConfigurationController: API_Server_URL_{0} must be an address", form);
  if (settings.APIServerSecret().empty())
    return Format("Settings/ConfigurationController: API_Server_Secret_{0} is missing", form);
  if (settings.APIServerTimeout() <= 0)
    return Format("Settings/ConfigurationController: API_Server_Timeout_{0} must be more than 0", form);
  return "";
}
