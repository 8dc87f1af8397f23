#include "core/settings/settings.h"

#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/platform/built_in.h"

using namespace engine;

void ReadSettings(std::string_view name, void* settings, const Fields& fields) {
  std::string json, address = std::string("Settings/").append(name);
  if (!ReadBuiltIn(address, json)) return LogFault("no " + address);
  JsonReader in(std::move(json));
  ReadFields(settings, fields, in);
  if (!in.Error().empty()) LogFault(Format("{0}: {1}", address, in.Error()));
}
