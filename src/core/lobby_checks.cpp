#include "core/lobby_checks.h"

#include <map>
#include <string>

#include "engine/object/log.h"

namespace {
auto& Checks() {
  static auto* checks = new std::map<std::string, LobbyCheck, std::less<>>;
  return *checks;
}
}  // namespace

bool RegisterLobbyCheck(std::string_view name, LobbyCheck check) {
  if (Checks().emplace(name, check).second) return true;
  engine::LogFault("two checks of the lobby are called " + std::string(name));
  return false;
}
std::vector<std::string_view> LobbyCheckNames() {
  std::vector<std::string_view> names;
  for (auto& [name, check] : Checks()) names.push_back(name);
  return names;
}
LobbyCheck FindLobbyCheck(std::string_view name) {
  auto found = Checks().find(name);
  return found == Checks().end() ? nullptr : found->second;
}
