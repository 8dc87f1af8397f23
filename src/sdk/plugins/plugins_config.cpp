#include "sdk/plugins/plugins_config.h"

#include <stdexcept>

#include "assets/encrypt_decrypt.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/platform/built_in.h"

using namespace engine;

PluginsInfoManager::PluginsInfoManager() {
  std::string sealed;
  try {
    if (ReadBuiltIn("Settings/PluginsConfig", sealed) && Document::Parse(EncryptDecrypt::Decrypt(sealed), config_))
      return;
  } catch (const std::invalid_argument&) {  // not encrypted with this build's key
  }
  LogFault("Settings/PluginsConfig can't be read: third-party services are off");
}
const Document& PluginsInfoManager::Find(const Document& list, std::string_view key) const {
  auto plain = [](std::string_view name) { return LowerAscii(Replace(name, "_", "")); };
  std::string wanted = plain(key);
  for (auto& entry : list.Items())
    if (plain(entry["key"].Text()) == wanted) return entry;
  return config_["none"];
}
