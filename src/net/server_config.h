#pragma once
#include <string>
#include "net/api_manager.h"

namespace wire {
class SGetConfig;
}

// Asks the game server for the configuration that is set for all players under this name: `answer->config().json()`.
engine::Completion<AskAnswer<wire::SGetConfig>> ServerConfig(const std::string& route);
