#include "core/settings/reserved/packaging_settings.h"

#include "engine/data/fields.h"
#include "engine/files/files.h"
#include "engine/object/log.h"

using namespace engine;

PackagingSettings PackagingSettings::Read(const std::string& path) {
  PackagingSettings settings;
  std::string json;
  if (ReadFile(path, json) != FileResult::Done) return LogFault("can't read " + path), settings;
  JsonReader in(std::move(json));
  ReadFields(&settings, FieldsOf<PackagingSettings>(), in);
  if (!in.Error().empty()) LogFault(path + ": " + in.Error());
  return settings;
}
