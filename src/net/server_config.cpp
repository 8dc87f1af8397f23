#include "net/server_config.h"

#include "net/protocol/others.pb.h"

engine::Completion<AskAnswer<wire::SGetConfig>> ServerConfig(const std::string& route) {
  wire::CGetConfig ask;
  ask.set_route(route);
  return APIManager::Instance().Ask(ask);
}
