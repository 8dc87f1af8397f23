#include "net/socket_line.h"

#include "core/services/account_service.h"
#include "engine/data/text.h"
#include "net/client_facts.h"

SocketOptions LineOptions(std::string address) {
  ClientFacts facts = GetClientFacts();
  SocketOptions options{.address = std::move(address)};
  options.query = {{"x-token", Account::Get().Token()},
                   {"x-type", "protobuf"},
                   {"x-encrypted", "true"},
                   {"x-accept-gzip", "1"},
                   {"x-platform", facts.platform},
                   {"x-client-version-name", facts.version},
                   {"x-client-version-code", facts.versionCode},
                   {"x-device-id", facts.deviceId}};
  if (facts.userGroup) options.query.emplace_back("x-user-group", std::to_string(*facts.userGroup));
  options.query.emplace_back("User-Agent", facts.userAgent);
  return options;
}

bool ReadLineAnswer(const SocketPacket& packet, LineAnswer& out) {
  auto& values = packet.arguments;
  auto& code = values.At(0);
  if (values.Size() < 2 || !engine::ParseNumber(code.Text().empty() ? code.ToJson() : code.Text(), out.code))
    return false;
  out.text = values.At(1).Text();
  out.packed = values.At(3).Bool();
  return true;
}
