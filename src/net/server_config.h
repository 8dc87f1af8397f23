#pragma once
#include <string>
#include "net/api_manager.h"

namespace wire {
class SGetConfig;
}

// What the game server has set for all players under this name: `answer->config().json()`.
engine::Completion<AskAnswer<wire::SGetConfig>> ServerConfig(const std::string& route);
