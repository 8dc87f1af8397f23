/*
 * Fills a settings struct from its built-in JSON file and records it in a list, which
 * SettingsInUse copies out under the same lock.
 */
#include "core/settings/settings.h"

#include <mutex>

#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/platform/built_in.h"

using namespace engine;

namespace {
std::mutex lock;  // any thread may be the first to read a setting
std::vector<SettingsFile>& InUse() {
  static std::vector<SettingsFile> files;
  return files;
}
}  // namespace

std::vector<SettingsFile> SettingsInUse() {
  std::lock_guard held(lock);
  return InUse();
}

void ReadSettings(std::string_view name, void* settings, const Fields& fields) {
  {
    // Held only while the list changes. The struct is listed before its file is looked for, so one
    // whose file is missing appears there too.
    std::lock_guard held(lock);
    InUse().push_back({std::string(name), settings, &fields});
  }
  std::string json, address = std::string("Settings/").append(name);
  if (!ReadBuiltIn(address, json)) return LogFault("missing settings: " + address);
  JsonReader in(std::move(json));
  ReadFields(settings, fields, in);
  if (!in.Error().empty()) LogFault(Format("{0}: {1}", address, in.Error()));
}
