#include "net/server_address.h"

#include "engine/data/text.h"

namespace {
constexpr std::string_view kDigits = "0123456789";

bool IsThisMachine(std::string_view host) {
  return host == "localhost" || host == "::1" ||
         (host.starts_with("127.") && host.find_first_not_of("0123456789.") == host.npos);
}
}  // namespace

bool ParseServerAddress(std::string_view text, ServerAddress& out) {
  size_t scheme = text.find("://");
  if (scheme == text.npos) return false;
  ServerAddress address;
  std::string name = engine::LowerAscii(text.substr(0, scheme));
  address.secure = name == "https" || name == "wss";
  if (!address.secure && name != "http" && name != "ws") return false;

  text.remove_prefix(scheme + 3);
  size_t slash = std::min(text.find('/'), text.size());
  if (slash < text.size()) address.target = text.substr(slash);
  std::string authority = engine::LowerAscii(text.substr(0, slash));
  // Refuse all characters that another parser could interpret in a way that leads to a different host.
  if (authority.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789.-:[]") != authority.npos) return false;
  address.port = address.secure ? "443" : "80";
  size_t bracket = authority.rfind(']'), colon = authority.rfind(':');
  if (colon != authority.npos && (bracket == authority.npos || colon > bracket)) {
    address.port = authority.substr(colon + 1);
    authority.resize(colon);
  }
  if (authority.starts_with('[') && authority.ends_with(']')) authority = authority.substr(1, authority.size() - 2);
  address.host = authority;
  if (address.host.empty() || address.port.empty() || address.port.find_first_not_of(kDigits) != address.port.npos)
    return false;
  if (!address.secure && !IsThisMachine(address.host)) return false;
  out = std::move(address);
  return true;
}
